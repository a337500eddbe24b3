import { OrvikConfig } from '../config.ts';

/** As many as stand side by side on a phone; more would hold up the interface that shows them. */
const count = 2;

/** Asks for the covers that the home page shows first, once `before` has had the line for itself. */
export async function fetchEarlyCovers(before: Promise<unknown>): Promise<void> {
  const [early] = window.orvikEarly?.values() ?? [];
  if (!early) return;
  const { lives } = await (await early).clone().json();
  await before;
  for (const { coverUrl } of lives.slice(0, count)) new Image().src = URL.parse(coverUrl, OrvikConfig.apiBase)!.href;
}
