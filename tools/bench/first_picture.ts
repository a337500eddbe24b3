import type { ConsoleMessage } from 'playwright-core';
import type { Backend } from './backend.ts';
import { median, range } from './figures.ts';
import { type Visitor, visitorEmail } from './visitor.ts';

/** Chromium caches compiled scripts only after several visits that last a while. */
const visitsBefore = 3;
const stay = 2_000;
const visits = 15;

/** How long a live takes to show its first video frame, compared with a page that does nothing else. */
export async function measureFirstPicture(visitor: Visitor, backend: Backend): Promise<void> {
  const [live] = await backend.lives();
  const token = await backend.tokenOf(visitorEmail);
  const pages = {
    app: `/live/${live}`,
    bare: `/media/bench/exchange.html#${encodeURIComponent(`${live} ${token}`)}`,
  };
  const times = { app: [] as number[], bare: [] as number[] };
  for (let visit = 0; visit < visitsBefore; visit += 1) {
    const page = await visitor.open(pages.app);
    await page.waitForTimeout(stay);
    await page.close();
  }
  for (let visit = 0; visit < visits; visit += 1) {
    // In turns, so that other work on the machine affects both.
    for (const kind of ['bare', 'app'] as const) times[kind].push(await timeToPicture(visitor, pages[kind]));
  }
  const overhead = median(times.app) / median(times.bare);
  console.log('First picture of a live, from the begin of the navigation to the first drawn frame');
  console.log(`(signed in, app in the cache, median of ${visits} visits in turns)`);
  console.log(`  the app                 ${Math.round(median(times.app))} ms (${range(times.app)})`);
  console.log(`  media exchange only     ${Math.round(median(times.bare))} ms (${range(times.bare)})`);
  console.log(`  ${overhead.toFixed(2)} times as long`);
}

async function timeToPicture(visitor: Visitor, path: string): Promise<number> {
  let shown: Promise<ConsoleMessage> | undefined;
  const page = await visitor.open(path, async (page) => {
    await page.addInitScript(tellFirstPicture);
    shown = page.waitForEvent('console', (message) => message.text().startsWith('First picture'));
  });
  const time = Number((await shown!).text().split(' ').at(-1));
  await page.close();
  return time;
}

/**
 * Runs in the page before its own scripts. Logs the time since the start of the navigation. Polling from outside would
 * cost the page time.
 */
function tellFirstPicture(): void {
  addEventListener(
    'loadstart',
    ({ target }) => {
      const video = target as HTMLVideoElement;
      if (video.srcObject) video.requestVideoFrameCallback((time) => console.debug(`First picture ${time}`));
    },
    { capture: true },
  );
}
