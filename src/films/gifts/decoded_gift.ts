import type { GiftAnimationInfo } from './gift_worker_messages.ts';

/** A decoded file of either format, for the worker to play. */
export interface DecodedGift {
  readonly info: GiftAnimationInfo;
  /** Plays from the first to the end of the last frame. Calls back whenever there is a new picture to paint. */
  play(onPicture: () => void): Promise<void>;
  /** Paints the current picture in the art's own pixels. */
  paint(context: OffscreenCanvasRenderingContext2D): void;
}
