import { deviceChannel } from '../../device/device_channel.ts';
import { logFailure } from '../../toolkit/step_log.ts';
import type { EffectProvider } from './effect_engines.ts';

const channel = deviceChannel('orvik/live_effects');

/** Effects of an engine that only a native app can bring along. It changes the pictures of the camera's own track. */
export class NativeEffects {
  private worn: { readonly trackId: string; readonly provider: string } | undefined;

  /** An effect is on, but on a camera that was exchanged. */
  isLeftBehindBy({ id }: MediaStreamTrack): boolean {
    return this.worn !== undefined && this.worn.trackId !== id;
  }

  async putOn({ provider }: EffectProvider, effect: string, file: Blob, camera: MediaStreamTrack): Promise<void> {
    if (this.isLeftBehindBy(camera)) this.close();
    // Known before the answer: what fails halfway has to be taken off too.
    this.worn = { trackId: camera.id, provider };
    await channel.invoke('set', { ...this.worn, effect, file });
  }

  async takeOff(): Promise<void> {
    const { worn } = this;
    if (!worn) return;
    await channel.invoke('set', { ...worn, effect: 'none', file: null });
    this.worn = undefined;
  }

  /** The camera closes, or nothing else has helped. */
  close(): void {
    const { worn } = this;
    if (!worn) return;
    this.worn = undefined;
    channel.invoke('close', { trackId: worn.trackId }, 2_000).catch(logFailure('effects: not closed'));
  }
}
