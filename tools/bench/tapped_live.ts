import { Backend } from './backend.ts';
import { median, range, verdict } from './figures.ts';
import { Visitor } from './visitor.ts';

const roundTrip = 100;
/** Joining, the offer, checking the network path, and two for the encryption keys. */
const roundTrips = 5;
const maxTime = 1.5 * roundTrips * roundTrip;
const taps = 10;
/** The home page preloads the code of lives in idle time, so the tap comes after that. */
const stay = 4_000;

/** How long the first video frame takes after a tap on a live, on a network with high latency. */
export async function measureTappedLive({ app }: Backend): Promise<void> {
  const backend = await Backend.start(app, { roundTrip });
  try {
    await using visitor = await Visitor.arrive(backend);
    const times: number[] = [];
    for (let tap = 0; tap < taps; tap += 1) times.push(await timeToPicture(visitor, tap % 4));
    console.log(`From the tap on a live to its first picture, with ${roundTrip} ms there and back`);
    console.log(`(signed in, the home page at rest, median of ${taps} taps)`);
    console.log(`  ${Math.round(median(times))} ms (${range(times)}), for ${roundTrips} round trips`);
    console.log(`  ${verdict(median(times) <= maxTime, `at most ${maxTime}`)}`);
  } finally {
    backend.stop();
  }
}

async function timeToPicture(visitor: Visitor, card: number): Promise<number> {
  const page = await visitor.open('/', (page) => page.addInitScript(tellTapped));
  const cards = page.getByRole('main').getByRole('button', { name: /^Live de / });
  await cards.nth(card).waitFor();
  await page.waitForTimeout(stay);
  const shown = page.waitForEvent('console', (message) => message.text().startsWith('Picture after'));
  await cards.nth(card).tap();
  const time = Number((await shown).text().split(' ').at(-1));
  await page.close();
  return time;
}

/** Runs in the page before its own scripts, and logs the time. */
function tellTapped(): void {
  let tapped = 0;
  addEventListener(
    'click',
    ({ timeStamp }) => {
      tapped = timeStamp;
    },
    { capture: true },
  );
  addEventListener(
    'loadstart',
    ({ target }) => {
      const video = target as HTMLVideoElement;
      if (video.srcObject) video.requestVideoFrameCallback((time) => console.debug(`Picture after ${time - tapped}`));
    },
    { capture: true },
  );
}
