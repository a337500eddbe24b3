/** What the page tells the worker that puts effects on. */
export type ToEffectsWorker =
  /** The pictures of a camera; they take the place of an earlier one's. */
  | { kind: 'camera'; pictures: ReadableStream<VideoFrame> }
  /** Where the changed pictures go from now on. */
  | { kind: 'output'; pictures: WritableStream<VideoFrame> }
  /** One picture, where the browser has no streams of them: it comes back changed. */
  | { kind: 'picture'; picture: VideoFrame }
  /** Tell when it is time for the next picture: a hidden page's own clocks are slow. */
  | { kind: 'tick' }
  | { kind: 'effect'; id: string }
  /** No more pictures: the model stays for the next effect. */
  | { kind: 'rest' };

export type FromEffectsWorker =
  | { kind: 'ready' }
  /** The effect is on, or can't be put on. */
  | { kind: 'effect'; id: string; failed: boolean }
  /** Pictures go out. */
  | { kind: 'alive' }
  | { kind: 'picture'; picture: VideoFrame }
  | { kind: 'tick' }
  | { kind: 'failed'; reason: string };
