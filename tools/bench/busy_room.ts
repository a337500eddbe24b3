import type { CDPSession, Page } from 'playwright-core';
import type { Backend } from './backend.ts';
import { Crowd } from './crowd.ts';
import { verdict } from './figures.ts';
import type { Visitor } from './visitor.ts';

declare global {
  interface Window {
    watchFrames(duration: number): Promise<Smoothness>;
  }
}

interface Smoothness {
  framesPerSecond: number;
  /** Times in which the page answered to nothing, in milliseconds: those longer than 50. */
  longTasks: number[];
}

const slowdown = 4;
const fewestFrames = 50;

/** How smooth a live stays on a slow phone while everybody talks at once. */
export async function measureBusyRoom(visitor: Visitor, backend: Backend): Promise<void> {
  const live = (await backend.lives())[0]!;
  const page = await visitor.open(`/live/${live}`, (page) => page.addInitScript(offerFrameWatch));
  await page.locator('video[data-showing]').waitFor();
  const devTools = await visitor.devTools(page);
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  await page.waitForTimeout(3_000);

  const quiet = await observe(page, devTools, 5_000);
  const crowd = await Crowd.begin(backend, live);
  // Until the chat is full and as many hearts rise as go.
  await page.waitForTimeout(4_000);
  const busy = await observe(page, devTools, 15_000);
  crowd.stop();
  await page.close();

  console.log(`A live with 20 chat lines and 10 likes a second, on a processor slowed down ${slowdown} times`);
  console.log(
    '(frames for which the page was ready in time; a phone with a graphics chip paints them faster than this browser)',
  );
  console.log(`  busy    ${describe(busy)}`);
  console.log(`  quiet   ${describe(quiet)}`);
  console.log(`  ${verdict(busy.framesPerSecond >= fewestFrames, `${fewestFrames} frames a second or more`)}`);
}

/** `load` is the part of the time in which the page's main thread worked: what it leaves is there for gifts. */
async function observe(page: Page, devTools: CDPSession, duration: number): Promise<Smoothness & { load: number }> {
  const before = await workedTime(devTools);
  const smoothness = await page.evaluate((duration) => window.watchFrames(duration), duration);
  return { ...smoothness, load: ((await workedTime(devTools)) - before) / duration };
}

async function workedTime(devTools: CDPSession): Promise<number> {
  const { metrics } = await devTools.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1_000;
}

function describe({ framesPerSecond, longTasks, load }: Smoothness & { load: number }): string {
  const longest = longTasks.length > 0 ? `, the longest ${Math.round(Math.max(...longTasks))} ms` : '';
  const work = `main thread busy ${Math.round(load * 100)} % of the time`;
  return `${framesPerSecond.toFixed(1)} frames a second, ${longTasks.length} long tasks${longest}, ${work}`;
}

/** Runs in the page before anything else. */
function offerFrameWatch(): void {
  window.watchFrames = async (duration) => {
    const longTasks: number[] = [];
    const observer = new PerformanceObserver((list) => {
      longTasks.push(...list.getEntries().map((task) => task.duration));
    });
    observer.observe({ type: 'longtask' });
    const begin = performance.now();
    let frames = 0;
    while (performance.now() - begin < duration) {
      await new Promise(requestAnimationFrame);
      frames += 1;
    }
    observer.disconnect();
    return { framesPerSecond: frames / ((performance.now() - begin) / 1_000), longTasks };
  };
}
