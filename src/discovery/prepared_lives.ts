import type { OrvikApi } from '../data/api.ts';
import { withTimeout } from '../device/timeout.ts';
import { LiveDiscoveryController } from './live_discovery_controller.ts';

let prepared: LiveDiscoveryController | undefined;

/** Loads the running lives ahead of the home page, which is then drawn once, with them. */
export async function prepareLives(api: OrvikApi, patience: number): Promise<void> {
  prepared = new LiveDiscoveryController(api, false);
  await withTimeout(prepared.prepare(), patience).catch(() => {});
}

/** For the first who lists them; the others load their own. */
export function takePreparedLives(): LiveDiscoveryController | undefined {
  const lives = prepared;
  prepared = undefined;
  return lives;
}
