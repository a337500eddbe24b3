/** Messages from the page to the effects worker. */
export type ToEffectsWorker =
  /** The video frames of a camera. They replace those of the previous camera. */
  | { kind: 'camera'; pictures: ReadableStream<VideoFrame> }
  /** Where the worker writes the changed frames from now on. */
  | { kind: 'output'; pictures: WritableStream<VideoFrame> }
  /** A single frame, for browsers without streams of frames. The worker returns it changed. */
  | { kind: 'picture'; picture: VideoFrame }
  /**
   * Asks for a `tick` when the next frame is due. Browsers throttle the timers of hidden pages, but not those of
   * workers.
   */
  | { kind: 'tick' }
  | { kind: 'effect'; id: string }
  /** Stop sending frames, and keep the model for the next effect. */
  | { kind: 'rest' };

export type FromEffectsWorker =
  | { kind: 'ready' }
  /** The response to `effect`. */
  | { kind: 'effect'; id: string; failed: boolean }
  /** Sent now and then while frames are written. */
  | { kind: 'alive' }
  | { kind: 'picture'; picture: VideoFrame }
  | { kind: 'tick' }
  | { kind: 'failed'; reason: string };
