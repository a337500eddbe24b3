import { OrvikConfig } from '../config.ts';
import { pause } from '../toolkit/pause.ts';

/** The first row on a phone. More would delay the code that shows them. */
const count = 2;
/** In milliseconds. On a slow connection, covers that load in parallel would all arrive as late as the last one. */
const lead = 100;

/** Preloads the first covers of the home page, after `before` has resolved. */
export async function fetchEarlyCovers(before: Promise<unknown>): Promise<void> {
  const [early] = window.orvikEarly?.values() ?? [];
  if (!early) return;
  const { lives } = await (await early).clone().json();
  await before;
  for (const { coverUrl } of lives.slice(0, count)) {
    new Image().src = URL.parse(coverUrl, OrvikConfig.apiBase)?.href ?? '';
    await pause(lead);
  }
}
