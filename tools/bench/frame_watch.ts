import { cpus } from 'node:os';
import type { CDPSession, Page } from 'playwright-core';

declare global {
  interface Window {
    watchFrames(duration: number): Promise<Smoothness>;
  }
}

interface Smoothness {
  framesPerSecond: number;
  /** The durations of tasks that blocked the main thread for more than 50 ms. */
  longTasks: number[];
}

interface ObservedFrames extends Smoothness {
  /** The share of the time in which the page's main thread was busy. */
  load: number;
  /** The share of all processors in use, by any program on the machine. */
  taken: number;
}

/** Slows down the page's processor to that of a phone. */
export async function slowDown(devTools: CDPSession, rate: number): Promise<void> {
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' });
  await devTools.send('Emulation.setCPUThrottlingRate', { rate });
}

/**
 * Measures the load in the first half and the frames in the second, because counting frames forces the page to render
 * each one.
 */
export async function observeFrames(page: Page, devTools: CDPSession, duration: number): Promise<ObservedFrames> {
  const machine = machineTime();
  const worked = await workedTime(devTools);
  await page.waitForTimeout(duration / 2);
  const load = ((await workedTime(devTools)) - worked) / (duration / 2);
  const smoothness = await page.evaluate((duration) => window.watchFrames(duration), duration / 2);
  const { idle, all } = machineTime();
  return {
    ...smoothness,
    load,
    taken: 1 - (idle - machine.idle) / (all - machine.all),
  };
}

function machineTime(): { idle: number; all: number } {
  const times = cpus().map(({ times }) => times);
  const sum = (values: number[]) => values.reduce((sum, value) => sum + value, 0);
  return { idle: sum(times.map(({ idle }) => idle)), all: sum(times.flatMap((time) => Object.values(time))) };
}

async function workedTime(devTools: CDPSession): Promise<number> {
  const { metrics } = await devTools.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1_000;
}

export function describeFrames({ framesPerSecond, longTasks, load, taken }: ObservedFrames): string {
  const longest = longTasks.length > 0 ? `, the longest ${Math.round(Math.max(...longTasks))} ms` : '';
  const work = `main thread busy ${Math.round(load * 100)} % of the time`;
  // Printed because frames are late on a busy machine, whatever the page does.
  const machine = `${Math.round(taken * 100)} % of all processors taken`;
  return `${work}, ${framesPerSecond.toFixed(1)} frames a second, ${longTasks.length} long tasks${longest}, ${machine}`;
}

/** Runs in the page before its own scripts. */
export function offerFrameWatch(): void {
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
