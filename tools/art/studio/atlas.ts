import type { Finish } from './develop.ts';
import type { Photographed, Subject } from './gift.ts';
import { type Lighting, palaceLight } from './lamps.ts';
import type { Look } from './looks.ts';
import type { Hall } from './near_lights.ts';
import { Stage } from './stage.ts';

/** Where a picture lies in its atlas, in pixels. */
export type Region = readonly [left: number, top: number, right: number, bottom: number];

/** What a file in `atlases/` exports: several pictures in one file, each at the place where the app cuts it out. */
export interface Atlas {
  width: number;
  height: number;
  regions: Readonly<Record<string, Region>>;
  /** By the names of their regions. */
  pictures: Readonly<Record<string, Photographed>>;
  /** Pictures that fill their place to its edges. */
  full?: readonly string[];
  /** Pictures with a dark rim of so many pixels, which keeps an emblem of a dozen pixels apart from its chip. */
  rims?: Readonly<Record<string, { color: string; width: number }>>;
}

interface Setup {
  light?: Lighting | Hall;
  cells?: number;
  instead?: ReadonlyMap<Look, Look>;
  /** Width by height of what is seen; the app stretches nearly all regions to a square. */
  aspect?: number;
}

/** Without the pink lamp, which small gold would show as a stain. */
export const smallLight: Lighting = {
  ...palaceLight,
  lamps: palaceLight.lamps.filter(({ color }) => color !== '#ff5fd0'),
};

/** A stage whose picture fills the region. It reaches from -1 to 1 upwards, and to the side as well unless `aspect` differs. */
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
