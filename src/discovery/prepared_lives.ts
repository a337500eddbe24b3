import type { OrvikApi } from '../data/api.ts';
import { withTimeLimit } from '../device/time_limit.ts';
import { LiveDiscoveryController } from './list_of_lives.ts';

let prepared: LiveDiscoveryController | undefined;

/** Loads the running lives ahead of the home page, which is then drawn once, with them. */
export async function prepareLives(api: OrvikApi, patience: number): Promise<void> {
  prepared = new LiveDiscoveryController(api, false);
  await withTimeLimit(prepared.prepare(), patience).catch(() => {});
}

/** For the first who lists them; the others load their own. */
export function takePreparedLives(): LiveDiscoveryController | undefined {
  const lives = prepared;
  prepared = undefined;
  return lives;
}
