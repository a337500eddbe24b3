import type { Backend } from './backend.ts';
import { Crowd } from './crowd.ts';
import { verdict } from './figures.ts';
import { describeFrames, observeFrames, offerFrameWatch, slowDown } from './frame_watch.ts';
import type { Visitor } from './visitor.ts';

const slowdown = 4;
const minFrameRate = 50;

/** How smooth a live is on a slow phone while many viewers write and like. */
export async function measureBusyRoom(visitor: Visitor, backend: Backend): Promise<void> {
  const live = (await backend.lives())[0]!;
  const page = await visitor.open(`/live/${live}`, (page) => page.addInitScript(offerFrameWatch));
  await page.locator('video[data-showing]').waitFor();
  const devTools = await visitor.devTools(page);
  await slowDown(devTools, slowdown);
  // Animated art is prerendered in idle time after the page has opened.
  await page.waitForTimeout(15_000);

  const quiet = await observeFrames(page, devTools, 5_000);
  const crowd = await Crowd.begin(backend, live);
  // Waits until the chat is full and the number of hearts is at its limit.
  await page.waitForTimeout(4_000);
  const busy = await observeFrames(page, devTools, 15_000);
  crowd.stop();
  await page.close();

  console.log(`A live with 20 chat lines and 10 likes a second, on a processor slowed down ${slowdown} times`);
  console.log(
    '(frames for which the page was ready in time; a phone with a graphics chip paints them faster than this browser)',
  );
  console.log(`  busy    ${describeFrames(busy)}`);
  console.log(`  quiet   ${describeFrames(quiet)}`);
  console.log(`  ${verdict(busy.framesPerSecond >= minFrameRate, `${minFrameRate} frames a second or more`)}`);
}
