declare global {
  interface Window {
    /** The launch film, where index.html has begun one. It gets its source when the connection has brought it. */
    orvikFilm?: HTMLVideoElement;
  }
}

/** What the launch needs of a film. */
export interface LaunchFilm {
  readonly element: HTMLElement;
  /** The connection has brought it. */
  readonly isHere: boolean;
  readonly position: number;
  readonly duration: number;
  /** Done when there is a picture. */
  load(): Promise<void>;
  play(): Promise<void>;
  pause(): void;
  /** Its last picture stands in for it from now on. */
  showPoster(): void;
  /** Gives back memory and decoder. */
  release(): void;
  onEnd: () => void;
  onError: () => void;
}

/** Also shown by index.html, where no film comes. */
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
      // Browsers allow sound only after a touch; the picture may play all the same.
      if (!(error instanceof DOMException) || error.name !== 'NotAllowedError' || this.element.muted) throw error;
      this.element.muted = true;
      await this.element.play();
    }
  }

  pause(): void {
    this.element.pause();
  }

  showPoster(): void {
    this.element.poster = poster;
  }

  release(): void {
    this.element.pause();
    URL.revokeObjectURL(this.element.src);
    this.element.removeAttribute('src');
    this.element.load();
    removeFirstCover();
  }
}

/** Takes away what index.html has laid over the page. */
export function removeFirstCover(): void {
  document.getElementById('launch')?.remove();
}
