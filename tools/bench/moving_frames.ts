import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import type { Backend } from './backend.ts';
import { verdict } from './figures.ts';
import { describeFrames, observeFrames, offerFrameWatch, slowDown } from './frame_watch.ts';
import { type Visitor, visitorEmail } from './visitor.ts';

const lines = 24;
const minMovingFrames = 20;
const slowdown = 4;
const rounds = 2;
/** The share of the main thread that all frames together may use: a millisecond per frame at 50 frames per second. */
const maxCost = 0.05;
const offers = [
  ['sakura', '1200'],
  ['aurora', '1800'],
] as const;

/** What a chat costs a slow phone in which every user wears an animated frame. */
export async function measureMovingFrames(visitor: Visitor, backend: Backend): Promise<void> {
  const live = (await backend.lives())[0]!;
  const page = await visitor.open(`/live/${live}`, async (page) => {
    await page.addInitScript(offerFrameWatch);
    await page.setViewportSize({ width: 1000, height: 1300 });
  });
  await page.locator('video[data-showing]').waitFor();
  // Higher than on any real screen, to measure the worst case.
  await page.addStyleTag({ content: '[aria-label="Na conversa"] { height: 1150px !important; }' });
  await talk(backend, live);
  const moving = await settled(page);
  const devTools = await visitor.devTools(page);
  await slowDown(devTools, slowdown);

  console.log(`A chat with ${moving} frames that move, on a processor slowed down ${slowdown} times`);
  let cost = 0;
  // In turns, because other work on the machine varies.
  for (let round = 0; round < rounds; round++) {
    for (const isMoving of [true, false]) {
      await page.evaluate(moveFrames, isMoving);
      await page.waitForTimeout(2_000);
      const seen = await observeFrames(page, devTools, 5_000);
      cost += (isMoving ? seen.load : -seen.load) / rounds;
      console.log(`  ${isMoving ? 'moving' : 'still '}  ${describeFrames(seen)}`);
    }
  }
  await page.close();
  console.log(`  ${verdict(moving >= minMovingFrames, `${minMovingFrames} frames move`)}`);
  console.log(`  ${verdict(cost <= maxCost, `${maxCost * 100} % of the main thread for them, or less`)}`);
}

/** Every viewer buys a frame, wears it and writes a message. */
async function talk(backend: Backend, live: string): Promise<void> {
  const watcher = await backend.tokenOf(visitorEmail);
  const { participants } = await backend.request('GET', `/api/v1/lives/${live}/events?after=0`, undefined, watcher);
  // Excludes SVIP members, whose bubbles have animated art of their own.
  const people = (participants as { id: string; frame?: { svip?: unknown } }[]).filter(({ frame }) => !frame?.svip);
  for (const [index, { id: person }] of people.entries()) {
    const [id, expectedPrice] = offers[index % offers.length]!;
    const token = await backend.tokenOf(person);
    const { items } = await backend.request('GET', '/api/v1/frames', undefined, token);
    const isOwned = (items as { id: string; owned: boolean }[]).some((frame) => frame.id === id && frame.owned);
    const order = { requestKey: randomUUID(), expectedPrice, expectedDurationDays: 30 };
    if (!isOwned) await backend.request('POST', `/api/v1/frames/${id}/purchase`, order, token);
    await backend.request('POST', `/api/v1/frames/${id}/equip`, {}, token);
  }
  const createdAt = new Date().toISOString();
  const messages = Array.from({ length: lines }, (_, index) => ({
    id: `${Date.now() + index}`,
    type: 'chat',
    text: 'Oi, gente!',
    user: people[index % people.length],
    createdAt,
  }));
  const frame = { type: 'messages', serverTime: createdAt, messages };
  await backend.request('POST', '/dev/frame', { to: { kind: 'live', live }, frame });
}

/** Waits until the animations are ready. Resolves with the number of animated frames. */
async function settled(page: Page): Promise<number> {
  const count = () => page.evaluate(() => [...document.images].filter(({ src }) => src.startsWith('blob:')).length);
  for (let tries = 0; tries < 30 && (await count()) < minMovingFrames; tries++) await page.waitForTimeout(1_000);
  return count();
}

/** Runs in the page. Switches only the animations of the frames, not of other art. */
function moveFrames(isMoving: boolean): void {
  for (const image of document.images) {
    if (image.src.startsWith('blob:')) image.dataset.film = image.src;
    if (image.dataset.film) image.src = isMoving ? image.dataset.film : '/assets/frames/sakura.png';
  }
}
