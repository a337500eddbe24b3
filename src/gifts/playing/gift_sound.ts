import { deviceChannel } from '../../device/device_channel.ts';
import { runningCall } from '../../device/running_call.ts';
import { soundPlayer } from '../../device/sound_player.ts';
import { withTimeout } from '../../device/timeout.ts';
import type { GiftSound } from '../../films/gifts/gift_worker_messages.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import { logStep } from '../../toolkit/step_log.ts';

/**
 * `ready`: loaded, but not started. `blocked`: the browser refused to play it. `unavailable`: it couldn't be loaded.
 * `muted`: sound isn't wanted at the moment.
 */
export type GiftAudioState = 'idle' | 'ready' | 'playing' | 'blocked' | 'muted' | 'unavailable';

const timeouts = { default: 2_000, loading: 5_000 };

/** Plays the sound of one gift at a time. Never rejects: gifts are also shown without sound. */
export class GiftAudioSession {
  state: GiftAudioState = 'idle';

  private readonly player = soundPlayer();
  private readonly steps = new StaleGuard();
  private disposed = false;
  private readonly unsubscribe = runningCall.subscribe(() => {
    if (runningCall.value) this.stop({ muted: true });
  });

  /** Preloads a sound, so that it can start in time with the animation. Resolves with true when it is ready. */
  async prepare(sound: GiftSound): Promise<boolean> {
    if (this.disposed) return false;
    this.stop({ muted: runningCall.value });
    if (runningCall.value) return false;
    const isCurrent = this.steps.watch();
    try {
      checkAudioContext(await deviceChannel('orvik/live_screen').invoke('getAudioContext', {}, timeouts.default));
      if (!isCurrent()) return false;
      await this.load(this.player, sound);
      if (!isCurrent()) return false;
      this.state = 'ready';
      return true;
    } catch (error) {
      if (isCurrent()) {
        logStep('gift: sound not ready', error);
        this.unload();
        this.state = 'unavailable';
      }
      return false;
    }
  }

  async start(): Promise<void> {
    if (this.state !== 'ready') return;
    const isCurrent = this.steps.watch();
    try {
      await withTimeout(this.player.play(), timeouts.default);
      if (isCurrent()) this.state = 'playing';
    } catch (error) {
      if (!isCurrent()) return;
      logStep('gift: sound not started', error);
      this.unload();
      this.state = 'blocked';
    }
  }

  stop({ muted = false } = {}): void {
    this.steps.end();
    this.state = muted ? 'muted' : 'idle';
    this.unload();
  }

  dispose(): void {
    if (this.disposed) return;
    this.disposed = true;
    this.stop();
    this.unsubscribe();
  }

  private async load(player: HTMLAudioElement, { bytes, mimeType, start }: GiftSound): Promise<void> {
    player.src = URL.createObjectURL(new Blob([bytes], { type: mimeType }));
    // iPhones load no more than this before playing, so `canplay` and `seeked` wouldn't come.
    await happens(player, 'loadedmetadata', timeouts.loading);
    if (start > 0) player.currentTime = start / 1_000;
  }

  /** Frees the file and the decoder, which the player would keep until its source is removed. */
  private unload(): void {
    const { player } = this;
    if (!player.src) return;
    player.pause();
    URL.revokeObjectURL(player.src);
    player.removeAttribute('src');
    player.load();
  }
}

/** Throws unless the device reports a valid audio output. */
function checkAudioContext(response: unknown): void {
  const { audioMode, isSpeakerphoneOn }: Record<string, unknown> = Object(response);
  const isKnown = [0, 1, 2, 3, 4].includes(audioMode as number) && typeof isSpeakerphoneOn === 'boolean';
  if (!isKnown) throw new Error('No usable audio context');
}

function happens(player: HTMLAudioElement, event: string, milliseconds: number): Promise<void> {
  const done = new AbortController();
  const hasHappened = new Promise<void>((resolve, reject) => {
    player.addEventListener(event, () => resolve(), { signal: done.signal });
    player.addEventListener('error', () => reject(player.error), { signal: done.signal });
  });
  return withTimeout(hasHappened, milliseconds).finally(() => done.abort());
}
