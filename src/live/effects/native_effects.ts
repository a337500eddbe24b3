import { deviceChannel } from '../../device/device_channel.ts';
import { logFailure } from '../../toolkit/step_log.ts';
import type { EffectProvider } from './effect_engines.ts';

const channel = deviceChannel('orvik/live_effects');

/** Effects of an engine that only native apps have. It changes the frames of the camera's own track. */
export class NativeEffects {
  private worn: { readonly trackId: string; readonly provider: string } | undefined;

  /** Whether the effect is still on a previous camera. */
  isLeftBehindBy({ id }: MediaStreamTrack): boolean {
    return this.worn !== undefined && this.worn.trackId !== id;
  }

  async putOn({ provider }: EffectProvider, effect: string, file: Blob, camera: MediaStreamTrack): Promise<void> {
    if (this.isLeftBehindBy(camera)) this.close();
    // Stored before the response, because a failed request may have applied the effect partly, and it must be removed
    // then.
    this.worn = { trackId: camera.id, provider };
    await channel.invoke('set', { ...this.worn, effect, file });
  }

  async takeOff(): Promise<void> {
    const { worn } = this;
    if (!worn) return;
    await channel.invoke('set', { ...worn, effect: 'none', file: null });
    this.worn = undefined;
  }

  /** Releases the engine when the camera closes, or when removing the effect has failed. */
  close(): void {
    const { worn } = this;
    if (!worn) return;
    this.worn = undefined;
    channel.invoke('close', { trackId: worn.trackId }, 2_000).catch(logFailure('effects: not closed'));
  }
}
