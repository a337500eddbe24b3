import type { OrvikApi } from '../data/api.ts';
import type { JsonMap } from '../data/json.ts';
import { isFinalRefusal } from '../data/refusal.ts';
import { pause } from '../toolkit/pause.ts';
import { RecentIds } from '../toolkit/recent_ids.ts';

/** After this many milliseconds without heartbeats, the back-end has ended the call itself. */
const maxSilence = 40_000;
const retryDelay = 1_500;
const maxEndedCalls = 32;

/** Requests about calls. All of them are idempotent, so they can be retried. */
export class CallRequests {
  private readonly ended = new RecentIds(maxEndedCalls);

  constructor(private readonly api: OrvikApi) {}

  act(id: string, action: string, more?: JsonMap): Promise<JsonMap> {
    const path = `/chat/calls/${encodeURIComponent(id)}/action`;
    // `keepalive` lets the request finish when the page is closed.
    return this.api.request('POST', path, { body: { action, ...more }, keepalive: true });
  }

  /**
   * Ends a call, retrying while the network is down, so that the other user isn't left in a silent call. Resolves to
   * `undefined` if the back-end refuses or doesn't respond in time.
   */
  async finish(id: string, action: 'end' | 'cancel' | 'reject', more?: JsonMap): Promise<JsonMap | undefined> {
    this.ended.add(id);
    const isSameSession = this.api.watchSession();
    const giveUpAt = Date.now() + maxSilence;
    while (true) {
      try {
        return await this.act(id, action, more);
      } catch (error) {
        if (isFinalRefusal(error) || Date.now() >= giveUpAt) return undefined;
      }
      await pause(retryDelay);
      if (!isSameSession()) return undefined;
    }
  }

  /** Whether the user has ended this call here. The back-end may not know it yet. */
  hasEnded(id: string): boolean {
    return this.ended.has(id);
  }
}
