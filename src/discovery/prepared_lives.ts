import type { OrvikApi } from '../data/api.ts';
import { withTimeout } from '../device/timeout.ts';
import { LiveDiscoveryController } from './live_discovery_controller.ts';

let prepared: LiveDiscoveryController | undefined;

/**
 * Loads the running lives before the home page is rendered, so that it renders only once. Waits no longer than
 * `patience` milliseconds.
 */
export async function prepareLives(api: OrvikApi, patience: number): Promise<void> {
  prepared = new LiveDiscoveryController(api, false);
  await withTimeout(prepared.prepare(), patience).catch(() => {});
}

/** Returns the preloaded lives to the first caller. Later callers get undefined and load their own. */
export function takePreparedLives(): LiveDiscoveryController | undefined {
  const lives = prepared;
  prepared = undefined;
  return lives;
}
