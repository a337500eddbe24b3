import type { Page } from 'playwright-core';
import { median, range, verdict } from './figures.ts';
import { slowDown } from './frame_watch.ts';
import { Ledger } from './holdings.ts';
import type { Visitor } from './visitor.ts';

const few = 8;
const many = 300;
const taps = 16;
const slowdown = 4;
const maxRatio = 1.2;

/** Whether a tap on a tab stays as fast after hours of use, when hundreds of pages are on the stack. */
export async function measureEvening(visitor: Visitor): Promise<void> {
  const fresh = await openHome(visitor);
  const used = await openHome(visitor);
  await changeTabs(fresh, few);
  await changeTabs(used, few);
  console.log('What the page holds after changes of tab, garbage collected');
  const ledger = new Ledger(await visitor.devTools(used), 'changes');
  await ledger.write(few);
  await changeTabs(used, many - few);
  await ledger.write(many);

  for (const page of [fresh, used]) await slowDown(await visitor.devTools(page), slowdown);
  const times = { fresh: [] as number[], used: [] as number[] };
  // In turns, so that other work on the machine affects both.
  for (let tap = 0; tap < taps; tap += 1) {
    times.fresh.push(...(await changeTabs(fresh, 1)));
    times.used.push(...(await changeTabs(used, 1)));
  }
  const ratio = median(times.used) / median(times.fresh);
  console.log('From a tap on a tab to the second frame after it');
  console.log(`(signed in, on a slow phone, median of ${taps} taps in turns)`);
  console.log(`  after ${few} changes      ${Math.round(median(times.fresh))} ms (${range(times.fresh)})`);
  console.log(`  after ${many} changes    ${Math.round(median(times.used))} ms (${range(times.used)})`);
  console.log(`  ${verdict(ratio <= maxRatio, `at most ${maxRatio} times as long, here ${ratio.toFixed(2)}`)}`);
  await Promise.all([fresh.close(), used.close()]);
}

async function openHome(visitor: Visitor): Promise<Page> {
  const page = await visitor.open('/');
  await page
    .getByRole('main')
    .getByRole('button', { name: /^Live de / })
    .first()
    .waitFor();
  return page;
}

/** Opens one tab after the other. Resolves with the milliseconds that each took. */
async function changeTabs(page: Page, count: number): Promise<number[]> {
  // A tab in the background gets no animation frames.
  await page.bringToFront();
  return page.evaluate(async (count) => {
    const times: number[] = [];
    for (let change = 0; change < count; change += 1) {
      const tabs = [
        ...document.querySelectorAll<HTMLElement>(
          '[data-kind=page]:not([inert]) [data-testid=orvik-mobile-navigation] button',
        ),
      ];
      const current = tabs.findIndex((tab) => tab.ariaCurrent === 'page');
      const begin = performance.now();
      tabs[(current + 1) % tabs.length]!.click();
      await new Promise(requestAnimationFrame);
      await new Promise(requestAnimationFrame);
      times.push(performance.now() - begin);
      // Lets the new page load its content.
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
    return times;
  }, count);
}
