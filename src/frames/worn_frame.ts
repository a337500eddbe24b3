import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { isJsonMap, requiredMap } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { ServerState } from '../data/server_state.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { callAt } from '../toolkit/call_at.ts';

/** The frame that other users see on the signed-in user. Null when none is worn, or after it has expired. */
export class WornFrame extends ServerState<AvatarFrame | null> {
  protected override readonly hidesQuietFailures = true;
  private stopAwaitingExpiry = () => {};

  constructor(
    api: OrvikApi,
    private readonly userId: string,
    private readonly onExpired: () => void,
  ) {
    super(api, connectionFailure('Não foi possível carregar as molduras.'));
  }

  override accept(frame: AvatarFrame | null): void {
    const shown = frame?.enabled && !frame.expired ? frame : null;
    // Keeps the old object if nothing has changed, so that the portrait isn't rendered again.
    super.accept(shown && this.value && shown.isSame(this.value) ? this.value : shown);
    this.waitForExpiry();
  }

  override dispose(): void {
    this.stopAwaitingExpiry();
    super.dispose();
  }

  protected async read(): Promise<AvatarFrame | null> {
    const { frames } = await this.api.request('GET', `/users/frames?ids=${encodeURIComponent(this.userId)}`);
    const worn = isJsonMap(frames) ? lookUp(frames, this.userId) : undefined;
    if (worn === null) return null;
    const frame = new AvatarFrame({ ...requiredMap(worn, 'worn frame') });
    if (frame.source === 'svip' && frame.expiresAt === undefined) throw new TypeError('No membership lasts for ever');
    return frame;
  }

  private waitForExpiry(): void {
    this.stopAwaitingExpiry();
    this.stopAwaitingExpiry = callAt(this.value?.expiresAt ?? Infinity, () => {
      this.accept(null);
      this.onExpired();
    });
  }
}
