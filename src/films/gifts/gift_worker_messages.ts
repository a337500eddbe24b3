import type { GiftArt, GiftBox, GiftSize } from './gift_placement.ts';
import type { GiftRefusal } from './gift_refusal.ts';

export type GiftFormat = 'svga' | 'webp';

export interface GiftSound {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly mimeType: string;
  /** Milliseconds between the first frame and the start of the sound. */
  readonly delay: number;
  /** Where playback starts in the sound file, in milliseconds. */
  readonly start: number;
}

export interface GiftAnimationInfo extends GiftArt {
  /** Milliseconds. */
  readonly duration: number;
  /** A sound that is contained in the animation file. */
  readonly sound?: GiftSound;
}

export type ToGiftWorker =
  | { kind: 'open'; format: GiftFormat; bytes: Uint8Array<ArrayBuffer> }
  /** Paints into this canvas from now on. */
  | { kind: 'canvas'; canvas: OffscreenCanvas }
  /** The part of the picture that the canvas shows, and the canvas size. */
  | { kind: 'place'; source: GiftBox; pixels: GiftSize }
  | { kind: 'play' };

export type FromGiftWorker =
  | { kind: 'ready'; info: GiftAnimationInfo }
  | { kind: 'refused'; reason: GiftRefusal }
  | { kind: 'started' }
  | { kind: 'ended' }
  /** A frame can't be painted. No further messages follow. */
  | { kind: 'failed' };
