import { deviceChannel } from '../device/device_channel.ts';
import { withTimeout } from '../device/timeout.ts';
import { type AppState, appLifecycle } from '../toolkit/app_lifecycle.ts';
import { Notifier } from '../toolkit/notifier.ts';
import type { LaunchFilm } from './film_player.ts';

/** In milliseconds, as all here. How long the film itself is, tools/launch_film_scene.ts says. */
const loadLimit = 5000;
/** A film that is here when the app is ready needs a moment for its first picture. */
const pictureLimit = 500;
const playLimit = 2000;
const hostLimit = 2000;
const stallChecks = 4;
const splashFade = 420;

/** What the launch reads from outside. */
interface LaunchSources {
  /** Resolves when the app's first frame is on the screen and the native app has taken its own launch screen away. */
  firstSight(): Promise<void>;
  appState(): AppState;
  onAppState(listener: () => void): () => void;
}

const deviceSources: LaunchSources = {
  async firstSight() {
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    await deviceChannel('dev.orvik.live/launch').invoke('waitUntilVisible', {}, hostLimit);
  },
  appState: () => appLifecycle.state,
  onAppState: (listener) => appLifecycle.addListener(listener),
};

/**
 * Plays the launch film once and tells when the app may be seen: when the session is known and the film has ended,
 * failed or is not wanted. Whatever goes wrong with the film only brings the end nearer.
 */
export class LaunchSequence extends Notifier {
  /** The film, once it can be shown; after its end it stands at its last picture. */
  film: LaunchFilm | undefined;
  /** The film has ended, failed or is not wanted. */
  isComplete = false;
  /** The splash goes. */
  isFinished = false;
  /** The splash is gone. */
  isGone = false;

  private player: LaunchFilm | undefined;
  private isReady = false;
  private isInSight = false;
  private isPlaying = false;
  private stallTimer: ReturnType<typeof setInterval> | undefined;
  private patienceTimer: ReturnType<typeof setTimeout> | undefined;
  private goneTimer: ReturnType<typeof setTimeout> | undefined;
  private stopListening = () => {};

  constructor(private readonly sources: LaunchSources = deviceSources) {
    super();
  }

  begin(film: LaunchFilm | undefined): void {
    if (!film) {
      this.complete(true);
      return;
    }
    this.stopListening = this.sources.onAppState(() => this.followApp());
    void this.prepare(film);
    this.sources
      .firstSight()
      .catch(() => undefined)
      .then(() => {
        this.isInSight = true;
        void this.play();
      });
  }

  /** The session is known, or is being asked for again. */
  set ready(ready: boolean) {
    this.isReady = ready;
    this.finish();
    clearTimeout(this.patienceTimer);
    if (!ready || this.isComplete || this.film) return;
    // An app that is ready doesn't wait for the connection.
    const patience = this.player?.isHere ? pictureLimit : 0;
    this.patienceTimer = setTimeout(() => {
      if (!this.film) this.complete(true);
    }, patience);
  }

  /** Somebody wants to go on: the film ends, but not before there is something behind it. */
  skip(): void {
    if (this.isReady) this.complete(false);
  }

  dispose(): void {
    this.stopListening();
    clearTimeout(this.patienceTimer);
    clearTimeout(this.goneTimer);
    this.isComplete = true;
    this.release();
  }

  private async prepare(film: LaunchFilm): Promise<void> {
    this.player = film;
    film.onEnd = () => this.complete(false);
    film.onError = () => this.complete(true);
    try {
      await withTimeout(film.load(), loadLimit);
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
    // It began before the interface was there, and may have ended before too.
    if (film.position >= film.duration) this.complete(false);
    else void this.play();
  }

  private async play(): Promise<void> {
    const { film } = this;
    if (!film || !this.isInSight || this.isComplete || this.isPlaying || !this.isInForeground) return;
    this.isPlaying = true;
    try {
      await withTimeout(film.play(), playLimit);
    } catch {
      // Going to the background ends a request to play too; the return makes a new one.
      if (this.isInForeground) this.complete(true);
    }
    if (this.isComplete) return;
    if (this.isInForeground) this.watch(film);
    else film.pause();
  }

  private get isInForeground(): boolean {
    return this.sources.appState() === 'resumed';
  }

  /** Gives up a film that stands still. */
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
      // Before an app that is ready, it would only flash up.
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
