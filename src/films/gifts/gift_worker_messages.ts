import type { GiftBox, GiftSize } from './gift_placement.ts';
import type { GiftRefusal } from './gift_refusal.ts';

export type GiftFormat = 'svga' | 'webp';

export interface GiftSound {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly mimeType: string;
  /** Milliseconds from the first frame until it begins. */
  readonly delay: number;
  /** Milliseconds of the file that are left out. */
  readonly start: number;
}

/** What is known of an animation once it is ready to be played. */
export interface GiftAnimationInfo extends GiftSize {
  /** The part of the picture in which something is ever seen. */
  readonly bounds: GiftBox;
  /** Milliseconds. */
  readonly duration: number;
  /** A sound that the file brings along. */
  readonly sound?: GiftSound;
}

export type ToGiftWorker =
  | { kind: 'open'; format: GiftFormat; bytes: Uint8Array<ArrayBuffer> }
  /** From now on it is drawn into this canvas. */
  | { kind: 'canvas'; canvas: OffscreenCanvas }
  /** The canvas shows this part of the picture with so many pixels. */
  | { kind: 'place'; source: GiftBox; pixels: GiftSize }
  | { kind: 'play'; loops: boolean };

export type FromGiftWorker =
  | { kind: 'ready'; info: GiftAnimationInfo }
  | { kind: 'refused'; reason: GiftRefusal }
  | { kind: 'started' }
  | { kind: 'ended' }
  /** A frame can't be drawn: there is no more to come. */
  | { kind: 'failed' };
