import type { Lighting } from '../studio/lamps.ts';
import type { Canvas } from '../studio/scene.ts';
import type { Stage } from '../studio/stage.ts';

export const [width, height] = [1240, 1840];
/** The middle of the user's picture, and the pixels per unit of the crest. */
export const middle = { x: width / 2, y: 280 };
export const unit = 262;

/** The artwork of one level's card. */
export interface Level {
  /** The card's accent colour. */
  accent: string;
  /** The colour of the light behind the user. */
  light: string;
  /** The dark colour around it. Chosen by hand, because darkened gold would look olive. */
  night: string;
  lighting?: Lighting;
  exposure?: number;
  /**
   * The artwork around the user's picture, whose middle is the origin. Only the right half, because the left one is
   * mirrored. There is space for 2.3 units to the side, 1.04 above and 0.88 below, where the panel with the name
   * begins. The badge with the level is below the ring, 0.35 to each side. `near` is set if there is only space for 1.5
   * units to the side, for parts that are better rebuilt than moved closer.
   */
  crest: (stage: Stage, near: boolean) => void;
  /** How far the crest is moved closer if there is only space for 1.63 units. 1 leaves it unchanged. */
  closer: number;
  /** The ornament of the corners. It starts at the origin and extends two units to the right and up. */
  corner?: (stage: Stage) => void;
  /** A repeatable piece of the border, one unit tall and 0.4 wide. */
  border?: (stage: Stage) => void;
  /** Whether to omit the upper border, to leave space for the crest. */
  open?: boolean;
  /**
   * The pattern of the dark background. It must repeat every `tall` pixels vertically, so that a card can have any
   * height.
   */
  cloth: (canvas: Canvas, tall: number) => void;
  /** Whether the background is weaker by a third on phones below the name, where texts fill the whole width. */
  calm?: boolean;
  /** Lights and other parts outside of the repeated rows. `middle` is the middle of the user's picture. */
  lights?: (canvas: Canvas, middle: { x: number; y: number }) => void;
}
