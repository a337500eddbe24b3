import type { Finish } from './develop.ts';
import type { Photographed, Subject } from './gift.ts';
import { type Lighting, palaceLight } from './lamps.ts';
import type { Look } from './looks.ts';
import type { Hall } from './near_lights.ts';
import { Stage } from './stage.ts';

/** The position of a picture in its atlas, in pixels. */
export type Region = readonly [left: number, top: number, right: number, bottom: number];

/** The export of a file in `atlases/`: several pictures in one file, each at the position that the app uses. */
export interface Atlas {
  width: number;
  height: number;
  regions: Readonly<Record<string, Region>>;
  /** By the names of their regions. */
  pictures: Readonly<Record<string, Photographed>>;
  /** Pictures that fill their region up to its edges. */
  full?: readonly string[];
  /** Pictures with a dark outline, and its width in pixels. It separates very small emblems from their background. */
  rims?: Readonly<Record<string, { color: string; width: number }>>;
}

interface Setup {
  light?: Lighting | Hall;
  cells?: number;
  instead?: ReadonlyMap<Look, Look>;
  /** The aspect ratio of the view. The app stretches nearly all regions to a square. */
  aspect?: number;
}

/** Without the pink lamp, whose reflection looks like a stain on small golden parts. */
export const smallLight: Lighting = {
  ...palaceLight,
  lamps: palaceLight.lamps.filter(({ color }) => color !== '#ff5fd0'),
};

/**
 * A stage whose picture fills the region. It extends from -1 to 1 vertically, and also horizontally unless `aspect`
 * differs.
 */
export function regionStage([left, top, right, bottom]: Region, { aspect = 1, ...setup }: Setup = {}): Stage {
  return new Stage({
    width: right - left,
    height: bottom - top,
    view: 2,
    distance: 26,
    cells: 190,
    light: smallLight,
    ...setup,
    aspect,
  });
}

/** The free ellipse for the portrait, from its middle and half axes in the atlas. */
export function freeFor(
  [left, top, right]: Region,
  [x, y]: readonly [number, number],
  [wide, tall]: readonly [number, number],
): Finish['hole'] {
  const width = right - left;
  return [(x - left) / width, (y - top) / width, wide / width, tall / width];
}

export const still = (stage: Stage, finish: Finish = {}): Subject => ({ stage, finish });
