import type { Page } from 'playwright-core';
import type { Backend } from './backend.ts';
import { Crowd } from './crowd.ts';
import { verdict } from './figures.ts';
import { describeFrames, observeFrames, offerFrameWatch, slowDown } from './frame_watch.ts';
import { Ledger } from './holdings.ts';
import type { Visitor } from './visitor.ts';

const slowdown = 4;
const minFrameRate = 50;
const gifts = 100;
const counted = 20;
/** The time in milliseconds that the crowd needs to fill the chat. */
const chatFills = 4_000;

/** How smooth a busy live is during a full-screen gift, and whether memory grows with the number of gifts. */
export async function measureGifts(visitor: Visitor, backend: Backend): Promise<void> {
  const live = (await backend.lives())[0]!;
  const give = await giver(backend, live);
  const page = await visitor.open(`/live/${live}`, (page) => page.addInitScript(offerFrameWatch));
  await page.locator('video[data-showing]').waitFor();
  const devTools = await visitor.devTools(page);

  const crowd = await Crowd.begin(backend, live);
  // This message arrives over the socket, which is then ready for gifts too.
  await page.getByText('Manda um beijo pra Recife!').first().waitFor();
  await page.waitForTimeout(chatFills);
  await slowDown(devTools, slowdown);
  const without = await observeFrames(page, devTools, 4_000);
  await give('phoenix');
  await isPlaying(page, true);
  const under = await observeFrames(page, devTools, 4_000);
  crowd.stop();
  await slowDown(devTools, 1);
  await isPlaying(page, false);
  console.log(`A busy live under a gift that fills the screen, on a processor slowed down ${slowdown} times`);
  console.log(
    '(frames for which the page was ready in time; the gift is painted beside it, at full speed and without a graphics chip)',
  );
  console.log(`  with the gift    ${describeFrames(under)}`);
  console.log(`  just before it   ${describeFrames(without)}`);
  console.log(`  ${verdict(under.framesPerSecond >= minFrameRate, `${minFrameRate} frames a second or more`)}`);

  console.log(`What the page holds after ${gifts} gifts, garbage collected`);
  const ledger = new Ledger(devTools, 'gifts');
  for (let played = 0; played <= gifts; played += 1) {
    if (played % counted === 0) {
      // Chat messages about gifts have more elements than others, so the chat is filled with ordinary ones before each
      // count.
      const crowd = await Crowd.begin(backend, live);
      await page.waitForTimeout(chatFills);
      crowd.stop();
      await ledger.write(played);
    }
    if (played === gifts) break;
    await give('clover');
    await isPlaying(page, true);
    await isPlaying(page, false);
  }
  await page.close();
  console.log(`  ${ledger.verdict(`no growth after the first ${counted}`)}`);
}

/** Returns a function that sends a gift from a rich user in the live. */
export async function giver(backend: Backend, live: string): Promise<(giftId: string) => Promise<unknown>> {
  const person = 'rafael@orvik.test';
  const token = await backend.tokenOf(person);
  await backend.request('POST', '/dev/diamonds', { person, amount: 1_000_000 });
  await backend.request('POST', `/api/v1/lives/${live}/join`, {}, token);
  return (giftId) => {
    const gift = { giftId, giftRevision: 1, quantity: 1, source: 'wallet', targetRoomId: live };
    const body = { ...gift, idempotencyKey: crypto.randomUUID() };
    return backend.request('POST', `/api/v1/lives/${live}/gifts`, body, token);
  };
}

function isPlaying(page: Page, plays: boolean): Promise<void> {
  return page.locator('canvas[data-gift]').waitFor({ state: plays ? 'attached' : 'detached' });
}
