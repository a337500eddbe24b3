import { OrvikConfig } from '../config.ts';

/** As many as stand side by side on a phone; more would hold up the interface that shows them. */
const count = 2;
/** Milliseconds. Side by side on a slow line, all of them would come as late as the last. */
const lead = 100;

/** Asks for the covers that the home page shows first, once `before` has had the line for itself. */
export async function fetchEarlyCovers(before: Promise<unknown>): Promise<void> {
  const [early] = window.orvikEarly?.values() ?? [];
  if (!early) return;
  const { lives } = await (await early).clone().json();
  await before;
  for (const { coverUrl } of lives.slice(0, count)) {
    new Image().src = URL.parse(coverUrl, OrvikConfig.apiBase)?.href ?? '';
    await new Promise((resolve) => setTimeout(resolve, lead));
  }
}
