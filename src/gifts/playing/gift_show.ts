import type { OrvikApi } from '../../data/api.ts';
import type { GiftAnimation } from '../../films/gifts/gift_animation.ts';
import { GiftAssetLoader } from '../../films/gifts/gift_files.ts';
import type { GiftSound } from '../../films/gifts/gift_worker_messages.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { LiveGift } from '../live_gift.ts';
import type { GiftPlaybackQueue } from './gift_queue.ts';
import { GiftAudioSession } from './gift_sound.ts';

/** How long the banner of a gift without animation is shown. */
const stillTime = 3_000;

export interface ShownGift {
  readonly message: LiveMessage;
  readonly gift: LiveGift;
  /** Undefined if only the banner is shown. */
  readonly animation: GiftAnimation | undefined;
}

/** The live or conversation in which gifts are played. */
export interface GiftPlace {
  readonly api: OrvikApi;
  readonly queue: GiftPlaybackQueue;
  /** Notifies when `showsGifts()` or `hearsGifts()` may have changed. */
  readonly source: Notifier;
  showsGifts(): boolean;
  hearsGifts(): boolean;
}

/** Plays the gifts of a queue: loads each one, shows it with its sound, and tells the queue when it has ended. */
export class GiftShow extends Notifier {
  shown: ShownGift | undefined;

  private readonly loader: GiftAssetLoader;
  private readonly audio = new GiftAudioSession();
  private currentId: string | undefined;
  /** The current gift has an animation, which may still be loading. */
  private isAnimated = false;
  private loading = new AbortController();
  private sound: GiftSound | undefined;
  private endTimer: ReturnType<typeof setTimeout> | undefined;
  private soundTimer: ReturnType<typeof setTimeout> | undefined;
  private isVisible = true;
  private isStill = false;
  private disposed = false;
  private readonly cleanups: Array<() => void>;

  constructor(readonly place: GiftPlace) {
    super();
    this.loader = new GiftAssetLoader(place.api.base);
    const follow = () => this.follow();
    this.cleanups = [place.queue, place.source, appLifecycle].map((notifier) => notifier.subscribe(follow));
    this.follow();
  }

  /** `isVisible`: no other page covers this one. `isStill`: the user prefers reduced motion. */
  adapt({ isVisible, isStill }: { isVisible: boolean; isStill: boolean }): void {
    this.isVisible = isVisible;
    this.isStill = isStill;
    this.follow();
  }

  /** Starts the animation. Called once its canvas is on the page. */
  begin(animation: GiftAnimation): void {
    if (this.shown?.animation !== animation) return;
    const end = () => this.end();
    animation.play({ onEnd: end, onFailure: end });
    clearTimeout(this.endTimer);
    this.endTimer = setTimeout(end, animation.maxDuration);
    if (!this.sound) return;
    this.soundTimer = setTimeout(() => {
      if (this.place.hearsGifts()) void this.audio.start();
    }, this.sound.delay);
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.cleanups) end();
    this.end();
    this.loader.dispose();
    this.audio.dispose();
    this.clearListeners();
  }

  private follow(): void {
    const { place } = this;
    const { queue } = place;
    queue.setEnabled(this.isVisible && place.showsGifts() && appLifecycle.state === 'resumed');
    if (!place.hearsGifts()) this.silence();
    const message = queue.current;
    const stops = this.isStill && this.isAnimated;
    if (message?.id === this.currentId && !stops) return;
    this.clear();
    if (message) void this.prepare(message);
  }

  private async prepare(message: LiveMessage): Promise<void> {
    const gift = new LiveGift(message.gift);
    const { signal } = this.loading;
    this.currentId = message.id;
    this.isAnimated = gift.animated && !this.isStill;
    let animation: GiftAnimation | undefined;
    if (this.isAnimated) {
      try {
        animation = await this.load(gift, signal);
      } catch (error) {
        if (!signal.aborted) logStep('gift: shown without its animation', error);
      }
    }
    if (signal.aborted) {
      animation?.dispose();
      return;
    }
    this.isAnimated = animation !== undefined;
    this.shown = { message, gift, animation };
    // Animations start in `begin()`, with a time limit of their own. This timer is for gifts without one, and for
    // animations that no component renders.
    this.endTimer = setTimeout(() => this.end(), stillTime + (animation?.maxDuration ?? 0));
    this.notify();
  }

  private async load(gift: LiveGift, signal: AbortSignal): Promise<GiftAnimation> {
    const ownSound = this.place.hearsGifts() ? this.loader.loadSound(gift, signal) : undefined;
    const animation = await this.loader.load(gift, signal);
    const sound = (await ownSound) ?? animation.info.sound;
    const isReady = sound && !signal.aborted && this.place.hearsGifts() && (await this.audio.prepare(sound));
    if (isReady && !signal.aborted) this.sound = sound;
    return animation;
  }

  private end(): void {
    const id = this.currentId;
    if (id === undefined) return;
    this.clear();
    // Keep the id, so that `follow()` doesn't start this gift again before the queue has moved on.
    this.currentId = id;
    queueMicrotask(() => this.place.queue.complete(id));
  }

  private clear(): void {
    this.loading.abort();
    this.loading = new AbortController();
    clearTimeout(this.endTimer);
    clearTimeout(this.soundTimer);
    this.audio.stop();
    this.sound = undefined;
    this.isAnimated = false;
    this.currentId = undefined;
    const { shown } = this;
    this.shown = undefined;
    shown?.animation?.dispose();
    if (shown && !this.disposed) this.notify();
  }

  private silence(): void {
    clearTimeout(this.soundTimer);
    this.sound = undefined;
    if (this.audio.state !== 'muted') this.audio.stop({ muted: true });
  }
}
