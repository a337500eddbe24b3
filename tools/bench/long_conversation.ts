import type { Page } from 'playwright-core';
import { median, verdict } from './figures.ts';
import { describeFrames, observeFrames, offerFrameWatch, slowDown } from './frame_watch.ts';
import type { Visitor } from './visitor.ts';

const slowdown = 4;
const minFrameRate = 50;
const openings = 5;
/** A sample user with 2,000 messages. */
const oldFriend = 'Isabela Rocha';

/** How fast a long conversation opens, and how smooth it is to scroll back. */
export async function measureLongConversation(visitor: Visitor): Promise<void> {
  const page = await visitor.open('/mensagens', (page) => page.addInitScript(offerFrameWatch));
  const devTools = await visitor.devTools(page);
  const friend = page.getByRole('button', { name: oldFriend });
  await friend.waitFor();
  await slowDown(devTools, slowdown);

  const times: number[] = [];
  for (let i = 0; i < openings; i++) {
    times.push(await openingTime(page, oldFriend));
    if (i < openings - 1) await page.getByRole('button', { name: 'Voltar' }).last().click();
    await page.waitForTimeout(1_000);
  }
  const scrolling = scrollBack(page);
  const frames = await observeFrames(page, devTools, 20_000);
  const messages = await scrolling;
  await page.close();

  console.log(`A conversation of 2,000 messages, on a processor slowed down ${slowdown} times`);
  console.log(`  newest messages after ${Math.round(median(times))} ms`);
  console.log(`  scrolling back    ${describeFrames(frames)}; ${messages} messages were loaded`);
  console.log(`  ${verdict(frames.framesPerSecond >= minFrameRate, `${minFrameRate} frames a second or more`)}`);
}

/** The time from the tap until the newest message is visible. */
function openingTime(page: Page, name: string): Promise<number> {
  return page.evaluate(async (name) => {
    const button = [...document.querySelectorAll('button')].find((one) => one.textContent?.includes(name))!;
    const begin = performance.now();
    button.click();
    for (;;) {
      const list = document.querySelector('[data-message]')?.closest('[role="log"]')?.parentElement;
      if (list && list.scrollHeight - list.scrollTop - list.clientHeight < 12) break;
      await new Promise(requestAnimationFrame);
    }
    return performance.now() - begin;
  }, name);
}

/** Scrolls with repeated flings, as a thumb does, while the frames are counted. */
function scrollBack(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const list = document.querySelector('[role="log"]')!.parentElement!;
    const end = performance.now() + 20_000;
    let speed = 0;
    while (performance.now() < end) {
      speed = speed < 4 ? 90 : speed * 0.97;
      list.scrollTop -= speed;
      await new Promise(requestAnimationFrame);
    }
    return list.querySelectorAll('[data-message]').length;
  });
}
