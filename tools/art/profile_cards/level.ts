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
   * There is room for 2.3 units to the side, 1.04 above and 0.88 below, where the panel with the name begins. Below the ring,
   * 0.35 to each side, stands the badge with the level. `near` is set where there is only room for 1.5 units to the side, for
   * what looks better built anew than drawn closer.
   */
  crest: (stage: Stage, near: boolean) => void;
  /** How far the crest is drawn towards the person where there is only room for 1.63 units: 1 leaves it as it is. */
  closer: number;
  /** The ornament of the corners: it grows from the origin, two units to the right and up. */
  corner?: (stage: Stage) => void;
  /** A piece of the border, one unit tall and 0.4 wide, that continues itself. */
  border?: (stage: Stage) => void;
  /** Whether there is no border above, so that the crest stands free. */
  open?: boolean;
  /** What the dark is woven of. It repeats itself downwards every `tall` pixels, so that a card can be of any height. */
  cloth: (canvas: Canvas, tall: number) => void;
  /** Whether it is a third weaker on phones from the name on, where texts fill the whole width. */
  calm?: boolean;
  /** Lights and things above and below the part that is repeated; `middle` is the person's. */
  lights?: (canvas: Canvas, middle: { x: number; y: number }) => void;
}
