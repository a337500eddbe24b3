declare global {
  interface Window {
    /** The video element of the launch film, created by index.html. Its `src` is set when the file is loaded. */
    orvikFilm?: HTMLVideoElement;
  }
}

/** The part of the film player that the launch needs. */
export interface LaunchFilm {
  readonly element: HTMLElement;
  /** The file is loaded. */
  readonly isHere: boolean;
  readonly position: number;
  readonly duration: number;
  /** Resolves when the first frame can be shown. */
  load(): Promise<void>;
  play(): Promise<void>;
  pause(): void;
  /** Shows the film's last frame instead of the film. */
  showPoster(): void;
  /** Frees memory and decoder. */
  release(): void;
  onEnd: () => void;
  onError: () => void;
}

/** The last frame of the film. */
export const poster = '/assets/orvik/launch-orbit-poster.jpg';

export class VideoFilm implements LaunchFilm {
  onEnd = () => {};
  onError = () => {};

  constructor(readonly element: HTMLVideoElement) {}

  get isHere(): boolean {
    return this.element.src !== '';
  }

  get position(): number {
    return this.element.currentTime;
  }

  get duration(): number {
    return Number.isFinite(this.element.duration) ? this.element.duration : 0;
  }

  load(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.element.addEventListener('loadeddata', () => resolve(), { once: true });
      this.element.addEventListener('ended', () => this.onEnd());
      const fail = () => {
        reject(new Error('The film could not be loaded'));
        this.onError();
      };
      this.element.addEventListener('error', fail);
      if (this.element.error) fail();
      else if (this.element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) resolve();
    });
  }

  async play(): Promise<void> {
    try {
      await this.element.play();
    } catch (error) {
      // Browsers allow sound only after a tap, but a muted film may play.
      if (!(error instanceof DOMException) || error.name !== 'NotAllowedError' || this.element.muted) throw error;
      this.element.muted = true;
      await this.element.play();
    }
  }

  pause(): void {
    this.element.pause();
  }

  showPoster(): void {
    // index.html may show it already, from a smaller file.
    this.element.poster ||= poster;
  }

  release(): void {
    this.element.pause();
    URL.revokeObjectURL(this.element.src);
    this.element.removeAttribute('src');
    this.element.load();
    removeFirstCover();
  }
}

/** Removes the launch cover that index.html has added. */
export function removeFirstCover(): void {
  document.getElementById('launch')?.remove();
}
