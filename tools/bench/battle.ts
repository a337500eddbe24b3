import { randomUUID } from 'node:crypto';
import type { Backend } from './backend.ts';
import { Crowd } from './crowd.ts';
import { verdict } from './figures.ts';
import { describeFrames, observeFrames, offerFrameWatch, slowDown } from './frame_watch.ts';
import { giver } from './gifts.ts';
import type { Visitor } from './visitor.ts';

const slowdown = 4;
/**
 * The share of the browser's frame rate that counts as smooth. With two videos on the page, the browser may itself
 * limit the rate to their 30 frames per second.
 */
const minFrameRateRatio = 0.9;
const giftEvery = 2_000;

/** How smooth a battle is on a slow phone, with two videos, points, gifts, chat messages and likes. */
export async function measureBattle(visitor: Visitor, backend: Backend): Promise<void> {
  const live = await beginBattle(backend);
  const give = await giver(backend, live);
  const page = await visitor.open(`/live/${live}`, (page) => page.addInitScript(offerFrameWatch));
  await page.locator('video[data-showing]').nth(1).waitFor();
  const devTools = await visitor.devTools(page);
  await slowDown(devTools, slowdown);
  // Animated art is prerendered in idle time after the page has opened.
  await page.waitForTimeout(15_000);

  const quiet = await observeFrames(page, devTools, 10_000);
  const crowd = await Crowd.begin(backend, live);
  let failure: unknown;
  const gifts = setInterval(() => {
    give('clover').catch((error) => {
      failure ??= error;
    });
  }, giftEvery);
  await page.waitForTimeout(4_000);
  const busy = await observeFrames(page, devTools, 15_000);
  clearInterval(gifts);
  crowd.stop();
  await page.close();
  if (failure) throw failure;

  console.log(
    `A battle with 20 chat lines, 10 likes and half a gift a second, on a processor slowed down ${slowdown} times`,
  );
  console.log(`  busy    ${describeFrames(busy)}`);
  console.log(`  quiet   ${describeFrames(quiet)}`);
  const isSmooth = busy.framesPerSecond >= quiet.framesPerSecond * minFrameRateRatio;
  console.log(`  ${verdict(isSmooth, 'hardly fewer frames than in a quiet battle')}`);
}

/** Starts a battle of the longest duration. Resolves with the live of the host who invited. */
async function beginBattle(backend: Backend): Promise<string> {
  const { lives } = await backend.request('GET', '/api/v1/lives?limit=50');
  const [own, rival] = (lives as { id: string; source: string; host: { id: string } }[]).filter(
    ({ source }) => source === 'camera',
  );
  const invitation = { targetRoomId: rival!.id, durationSeconds: 600, idempotencyKey: randomUUID() };
  const path = (room: string) => `/api/v1/lives/${room}/pk`;
  const host = await backend.tokenOf(own!.host.id);
  const { pk } = await backend.request('POST', `${path(own!.id)}/invite`, invitation, host);
  const respondPath = `${path(rival!.id)}/${(pk as { id: string }).id}/respond`;
  await backend.request('POST', respondPath, { accept: true }, await backend.tokenOf(rival!.host.id));
  return own!.id;
}
