/** What the launch needs of a film. */
export interface LaunchFilm {
  readonly element: HTMLElement;
  readonly position: number;
  readonly duration: number;
  load(): Promise<void>;
  play(): Promise<void>;
  pause(): void;
  /** Gives back memory and decoder. */
  release(): void;
  onEnd: () => void;
  onError: () => void;
}

const volume = 0.3;

export class VideoFilm implements LaunchFilm {
  readonly element = document.createElement('video');
  onEnd = () => {};
  onError = () => {};

  constructor(private readonly address: string) {
    this.element.playsInline = true;
    this.element.preload = 'auto';
    this.element.disablePictureInPicture = true;
    this.element.volume = volume;
  }

  get position(): number {
    return this.element.currentTime;
  }

  /**
   * The element reports NaN before its metadata is known and Infinity for an unbounded stream;
   * both become 0.
   */
  get duration(): number {
    return Number.isFinite(this.element.duration) ? this.element.duration : 0;
  }

  load(): Promise<void> {
    // The listeners are attached before `src` starts the download, so no event is missed. `onEnd`
    // and `onError` are looked up when an event fires, so they can be replaced later. An error
    // after `loadeddata` can't reject the settled promise, but still reaches `onError`.
    return new Promise((resolve, reject) => {
      this.element.addEventListener('loadeddata', () => resolve(), { once: true });
      this.element.addEventListener('ended', () => this.onEnd());
      this.element.addEventListener('error', () => {
        reject(new Error('The film could not be loaded'));
        this.onError();
      });
      this.element.src = this.address;
    });
  }

  async play(): Promise<void> {
    try {
      await this.element.play();
    } catch (error) {
      // Browsers allow sound only after a touch; the picture may play all the same.
      if (!(error instanceof DOMException) || error.name !== 'NotAllowedError' || this.element.muted) throw error;
      // The element stays muted after this, and a second refusal goes to the caller.
      this.element.muted = true;
      await this.element.play();
    }
  }

  pause(): void {
    this.element.pause();
  }

  release(): void {
    this.element.pause();
    // Removing the attribute doesn't unload the media by itself; `load()` makes the element drop
    // it.
    this.element.removeAttribute('src');
    this.element.load();
  }
}
