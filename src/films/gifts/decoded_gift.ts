import type { GiftAnimationInfo } from './gift_worker_messages.ts';

/** A decoded file of either format, as the worker plays it. */
export interface DecodedGift {
  readonly info: GiftAnimationInfo;
  /** Plays from the first frame to the end of the last one, and calls back whenever there is another picture to paint. */
  play(onPicture: () => void): Promise<void>;
  /** Paints the picture of the moment, in the art's own pixels. */
  paint(context: OffscreenCanvasRenderingContext2D): void;
}
