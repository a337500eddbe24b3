import type { Page } from 'playwright-core';
import type { Backend } from './backend.ts';
import { verdict } from './figures.ts';
import { describeFrames, observeFrames, offerFrameWatch, slowDown } from './frame_watch.ts';
import { type Visitor, visitorEmail } from './visitor.ts';

const lines = 20;
/** Members of each of these levels send this many of the last messages. */
const linesOfEach = 2;
const levels = [5, 6, 7, 8, 9, 10];
const memberLines = linesOfEach * levels.length;
/** A phone shows only the last messages. The animations of the others must pause. */
const minVisibleBubbles = 3;
const slowdown = 4;
const minFrameRate = 50;

/** How smooth a live is on a slow phone while members of the highest levels write. */
export async function measureMovingBubbles(visitor: Visitor, backend: Backend): Promise<void> {
  const live = (await backend.lives())[0]!;
  const page = await visitor.open(`/live/${live}`, (page) => page.addInitScript(offerFrameWatch));
  await page.locator('video[data-showing]').waitFor();
  const devTools = await visitor.devTools(page);
  await slowDown(devTools, slowdown);
  await page.waitForTimeout(3_000);
  const before = await observeFrames(page, devTools, 5_000);
  await talk(backend, live);
  // The bubbles' art is loaded when no more messages arrive, and animated after that.
  await page.waitForTimeout(15_000);
  const bubbles = await countBubbles(page);
  const moving = await observeFrames(page, devTools, 10_000);
  await page.close();

  console.log(
    `A chat of ${lines} lines, ${memberLines} of them in bubbles that move, on a processor slowed down ${slowdown} times`,
  );
  console.log(`  before  ${describeFrames(before)}`);
  console.log(`  moving  ${describeFrames(moving)}`);
  console.log(`  ${verdict(bubbles >= minVisibleBubbles, `${minVisibleBubbles} bubbles in sight`)}`);
  console.log(`  ${verdict(moving.framesPerSecond >= minFrameRate, `${minFrameRate} frames a second or more`)}`);
}

async function talk(backend: Backend, live: string): Promise<void> {
  const watcher = await backend.tokenOf(visitorEmail);
  const people = async () => {
    const { participants } = await backend.request('GET', `/api/v1/lives/${live}/events?after=0`, undefined, watcher);
    return participants as { id: string }[];
  };
  const somebody = await people();
  for (const [index, { id: person }] of somebody.entries()) {
    await backend.request('POST', '/dev/svip', { person, level: levels[index] ?? 0 });
  }
  const dressed = await people();
  const createdAt = new Date().toISOString();
  const messages = Array.from({ length: lines }, (_, index) => ({
    id: `${Date.now() + index}`,
    type: 'chat',
    text: index % 2 ? 'Oi, gente!' : 'Primeira vez aqui, já gostei muito do papo de vocês',
    user: dressed[index < lines - memberLines ? levels.length : index % levels.length],
    createdAt,
  }));
  const frame = { type: 'messages', serverTime: createdAt, messages };
  await backend.request('POST', '/dev/frame', { to: { kind: 'live', live }, frame });
}

/** Counts the visible bubbles with animated art. */
function countBubbles(page: Page): Promise<number> {
  return page.evaluate(
    () =>
      [...document.querySelectorAll('[aria-label="Mensagens"] canvas')].filter((canvas) => {
        const { width, top, bottom } = canvas.getBoundingClientRect();
        return width > 100 && bottom > 0 && top < window.innerHeight;
      }).length,
  );
}
