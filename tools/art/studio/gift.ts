import type { Show, Size } from '../show/show.ts';
import type { Finish } from './develop.ts';
import type { Light } from './lights.ts';
import type { Stage } from './stage.ts';
import type { Star } from './stars.ts';

/** A scene to render. */
export interface Subject {
  stage: Stage;
  finish?: Finish;
  /** Prepares the scene for a moment from 0 to 1, and returns the stars to draw over the picture. */
  pose?: (t: number) => readonly Star[] | undefined;
}

export interface Photographed {
  subject: () => Subject;
  /** The moment for a single picture. */
  at?: number;
  /** Renders this many pictures instead, evenly distributed over time: NAME0, NAME1 … */
  frames?: number;
  /** Samples per pixel in each direction. Lower for films, which are scaled down afterwards. */
  samples?: number;
}

/** The export of a file in `gifts/`. */
export interface Gift {
  pictures: Readonly<Record<string, Photographed | Light>>;
  /** The picture for the catalog. */
  still: string;
  format: 'svga' | 'webp';
  /**
   * File pixels per pixel of the animation's layout. Above 1 for small gifts, which are displayed larger than their
   * layout.
   */
  sharpness?: number;
  /** An ellipse that must stay empty, in pixels of the layout: its middle and half axes. */
  free?: readonly [x: number, y: number, halfWide: number, halfTall: number];
  show: (pictures: Readonly<Record<string, Size>>) => Show;
}

export function isLight(gift: Gift, picture: string): boolean {
  const made = gift.pictures[picture];
  return made !== undefined && !('subject' in made);
}

/**
 * The sizes of the pictures in the animation's layout. Lights aren't scaled, because they are soft and need no higher
 * resolution.
 */
export function sizesInShow(gift: Gift, files: Readonly<Record<string, Size>>): Record<string, Size> {
  const { sharpness = 1 } = gift;
  return Object.fromEntries(
    Object.entries(files).map(([name, { width, height }]) => {
      const scale = isLight(gift, name) ? 1 : 1 / sharpness;
      return [name, { width: width * scale, height: height * scale }];
    }),
  );
}
