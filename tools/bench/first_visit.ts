import type { Backend } from './backend.ts';
import { median, range, verdict } from './figures.ts';
import { PlainBrowser } from './plain_browser.ts';

const visits = 10;
const maxTime = 1500;
/** A cheap phone on a slow network: a quarter of the processor, 1.6 Mbit/s down, 150 ms latency. */
const slowdown = 4;
const line = { offline: false, latency: 150, downloadThroughput: 1_600_000 / 8, uploadThroughput: 750_000 / 8 };

/** How long a new visitor waits for the first live on the home page. */
export async function measureFirstVisit(backend: Backend): Promise<void> {
  await using browser = await PlainBrowser.start();
  const times = { still: [] as number[], moving: [] as number[] };
  await timeToCard(browser, backend, 'still');
  for (let visit = 0; visit < visits; visit += 1) {
    for (const kind of ['still', 'moving'] as const) times[kind].push(await timeToCard(browser, backend, kind));
  }
  const worst = Math.max(median(times.still), median(times.moving));
  console.log('First live on the home page with its picture, from the begin of the navigation');
  console.log(`(guest on a slow phone, nothing cached, median of ${visits} visits in turns)`);
  console.log(`  little motion wanted    ${Math.round(median(times.still))} ms (${range(times.still)})`);
  console.log(`  with the launch film    ${Math.round(median(times.moving))} ms (${range(times.moving)})`);
  console.log(`  ${verdict(worst <= maxTime, `at most ${maxTime} ms`)}`);
}

async function timeToCard(browser: PlainBrowser, { address }: Backend, kind: 'still' | 'moving'): Promise<number> {
  const page = await browser.openFresh();
  const { send } = page;
  await send('Page.enable');
  await send('Runtime.enable');
  await send('Network.enable');
  await send('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: 2, mobile: true });
  const reduced = { name: 'prefers-reduced-motion', value: kind === 'still' ? 'reduce' : 'no-preference' };
  await send('Emulation.setEmulatedMedia', { features: [reduced] });
  await send('Emulation.setLocaleOverride', { locale: 'pt-BR' });
  await send('Page.addScriptToEvaluateOnNewDocument', { source: `(${tellFirstCard})()` });
  await send('Network.emulateNetworkConditions', line);
  await send('Emulation.setCPUThrottlingRate', { rate: slowdown });
  const told = page.event('Runtime.consoleAPICalled', ({ args }) => args[0]?.value === 'First card');
  await send('Page.navigate', { url: `${address}/` });
  const { args } = await told;
  await page.close();
  return args[1].value;
}

/**
 * Runs in the page before its own scripts. Logs the time when the first card with its picture is visible and can be
 * tapped.
 */
function tellFirstCard(): void {
  document.addEventListener(
    'load',
    ({ target: picture }) => {
      // Ignores the small round pictures above the cards.
      if (!(picture instanceof HTMLImageElement) || picture.width < 100 || !picture.closest('main li')) return;
      const { left, top, width, height } = picture.getBoundingClientRect();
      const timer = setInterval(() => {
        const onTop = document.elementFromPoint(left + width / 2, top + height / 2);
        if (!onTop?.closest('main li button')?.contains(picture) || getComputedStyle(picture).opacity === '0') return;
        clearInterval(timer);
        requestAnimationFrame((time) => console.debug('First card', time));
      }, 10);
    },
    { capture: true },
  );
}
