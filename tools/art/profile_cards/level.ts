import type { Lighting } from '../studio/lamps.ts';
import type { Canvas } from '../studio/scene.ts';
import type { Stage } from '../studio/stage.ts';

export const [width, height] = [1240, 1840];
/** The middle of the person's picture, and how many pixels one unit of the crest has. */
export const middle = { x: width / 2, y: 280 };
export const unit = 262;

/** The art of one level's card. */
export interface Level {
  /** The card's own colour. */
  accent: string;
  /** The light behind the person. */
  light: string;
  /** The dark around it; chosen by hand, since a darkened gold would be olive. */
  night: string;
  lighting?: Lighting;
  exposure?: number;
  /**
   * What surrounds the person's picture, whose middle is the origin: only its right half, since the left one mirrors it.
   * There is room for 2.3 units to the side, 1 above and 1.3 below.
   */
  crest: (stage: Stage) => void;
  /** The ornament of the corners: it grows from the origin, two units to the right and up. */
  corner?: (stage: Stage) => void;
  /** A piece of the border, one unit tall and 0.4 wide, that continues itself. */
  border?: (stage: Stage) => void;
  /** What the dark has in it, on a canvas of any size; `middle` is the person's. */
  scene: (canvas: Canvas, middle: { x: number; y: number }) => void;
}
