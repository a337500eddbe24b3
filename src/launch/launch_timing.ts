import { deviceChannel } from '../device/device_channel.ts';
import { withTimeout } from '../device/timeout.ts';
import { type AppState, appLifecycle } from '../toolkit/app_lifecycle.ts';
import { Notifier } from '../toolkit/notifier.ts';
import type { LaunchFilm } from './film_player.ts';

/** Timeouts in milliseconds. The length of the film is set in tools/launch_film_scene.ts. */
const loadTimeout = 5000;
/** How long a ready app waits for the first frame of a film that is already loaded. */
const firstFrameTimeout = 500;
const playTimeout = 2000;
const hostTimeout = 2000;
const stallChecks = 4;
const splashFade = 420;

/** The device's state; tests replace it. */
interface LaunchSources {
  /** Resolves when the first frame of the app is painted and the native app has removed its own launch screen. */
  firstSight(): Promise<void>;
  appState(): AppState;
  onAppState(listener: () => void): () => void;
}

const deviceSources: LaunchSources = {
  async firstSight() {
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    await deviceChannel('dev.orvik.live/launch').invoke('waitUntilVisible', {}, hostTimeout);
  },
  appState: () => appLifecycle.state,
  onAppState: (listener) => appLifecycle.subscribe(listener),
};

/**
 * Plays the launch film once, and decides when the app appears: when the session is restored and the film has ended,
 * failed or been skipped. Problems with the film never delay the app beyond the timeouts above.
 */
export class LaunchSequence extends Notifier {
  /** The film, once its first frame can be shown. After its end, it shows the last frame. */
  film: LaunchFilm | undefined;
  /** The film has ended, failed or been skipped. */
  isComplete = false;
  /** The splash starts to fade out. */
  isFinished = false;
  /** The splash has faded out. */
  isGone = false;

  private player: LaunchFilm | undefined;
  private isReady = false;
  private isVisible = false;
  private isPlaying = false;
  private stallTimer: ReturnType<typeof setInterval> | undefined;
  private timeoutTimer: ReturnType<typeof setTimeout> | undefined;
  private goneTimer: ReturnType<typeof setTimeout> | undefined;
  private unsubscribe = () => {};

  constructor(private readonly sources: LaunchSources = deviceSources) {
    super();
  }

  begin(film: LaunchFilm | undefined): void {
    if (!film) {
      this.complete(true);
      return;
    }
    this.unsubscribe = this.sources.onAppState(() => this.followApp());
    void this.prepare(film);
    this.sources
      .firstSight()
      .catch(() => undefined)
      .then(() => {
        this.isVisible = true;
        void this.play();
      });
  }

  /** Whether the session is restored. Becomes false again during a retry. */
  set ready(ready: boolean) {
    this.isReady = ready;
    this.finish();
    clearTimeout(this.timeoutTimer);
    if (!ready || this.isComplete || this.film) return;
    // When the app is ready, it doesn't wait for a film that is still loading.
    const patience = this.player?.isHere ? firstFrameTimeout : 0;
    this.timeoutTimer = setTimeout(() => {
      if (!this.film) this.complete(true);
    }, patience);
  }

  /** Ends the film after a tap or key, but only if the app is ready behind it. */
  skip(): void {
    if (this.isReady) this.complete(false);
  }

  dispose(): void {
    this.unsubscribe();
    clearTimeout(this.timeoutTimer);
    clearTimeout(this.goneTimer);
    this.isComplete = true;
    this.release();
  }

  private async prepare(film: LaunchFilm): Promise<void> {
    this.player = film;
    film.onEnd = () => this.complete(false);
    film.onError = () => this.complete(true);
    try {
      await withTimeout(film.load(), loadTimeout);
    } catch {
      this.complete(true);
    }
    if (this.isComplete) return;
    if (film.duration <= 0) {
      this.complete(true);
      return;
    }
    this.film = film;
    this.notify();
    // index.html started the film, so it may have ended already.
    if (film.position >= film.duration) this.complete(false);
    else void this.play();
  }

  private async play(): Promise<void> {
    const { film } = this;
    if (!film || !this.isVisible || this.isComplete || this.isPlaying || !this.isInForeground) return;
    this.isPlaying = true;
    try {
      await withTimeout(film.play(), playTimeout);
    } catch {
      // `play()` also rejects when the app goes to the background. The film is then started again on return.
      if (this.isInForeground) this.complete(true);
    }
    if (this.isComplete) return;
    if (this.isInForeground) this.watch(film);
    else film.pause();
  }

  private get isInForeground(): boolean {
    return this.sources.appState() === 'resumed';
  }

  /** Ends the film if it stalls. */
  private watch(film: LaunchFilm): void {
    clearInterval(this.stallTimer);
    let { position } = film;
    let checks = 0;
    this.stallTimer = setInterval(() => {
      checks = film.position > position ? 0 : checks + 1;
      position = film.position;
      if (checks === stallChecks) this.complete(true);
    }, 1000);
  }

  private followApp(): void {
    if (this.isComplete) return;
    if (this.isInForeground) {
      void this.play();
      return;
    }
    clearInterval(this.stallTimer);
    this.isPlaying = false;
    this.player?.pause();
  }

  private complete(isPosterWanted: boolean): void {
    if (this.isComplete) return;
    this.isComplete = true;
    clearInterval(this.stallTimer);
    if (isPosterWanted) {
      // When the app is ready, the poster would only flash up.
      if (!this.isReady) this.player?.showPoster();
      this.release();
    }
    this.notify();
    this.finish();
  }

  private finish(): void {
    if (this.isFinished || !this.isReady || !this.isComplete) return;
    this.isFinished = true;
    this.notify();
    this.goneTimer = setTimeout(() => {
      this.isGone = true;
      this.release();
      this.notify();
    }, splashFade);
  }

  private release(): void {
    clearInterval(this.stallTimer);
    this.player?.release();
    this.player = undefined;
    this.film = undefined;
  }
}
