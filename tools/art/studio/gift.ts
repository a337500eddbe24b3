import type { Show, Size } from '../show/show.ts';
import type { Finish } from './develop.ts';
import type { Light } from './lights.ts';
import type { Stage } from './stage.ts';
import type { Star } from './stars.ts';

/** A thing before the camera. */
export interface Subject {
  stage: Stage;
  finish?: Finish;
  /** Sets the scene for a moment, 0 to 1, and gives the stars that flare over the picture then. */
  pose?: (t: number) => readonly Star[] | undefined;
}

export interface Photographed {
  subject: () => Subject;
  /** The moment of a single picture. */
  at?: number;
  /** Takes so many pictures instead, evenly over its time: NAME0, NAME1 … */
  frames?: number;
  /** Samples a pixel along each side, for films that are reduced afterwards. */
  samples?: number;
}

/** What a file in `gifts/` exports. */
export interface Gift {
  pictures: Readonly<Record<string, Photographed | Light>>;
  /** Which picture the catalog shows. */
  still: string;
  format: 'svga' | 'webp';
  /** How many pixels of the file one pixel of the show has: small gifts are shown larger than they are laid out. */
  sharpness?: number;
  /** An ellipse in which nothing may be seen, in pixels of the show: its middle and half axes. */
  free?: readonly [x: number, y: number, halfWide: number, halfTall: number];
  show: (pictures: Readonly<Record<string, Size>>) => Show;
}

export function isLight(gift: Gift, picture: string): boolean {
  const made = gift.pictures[picture];
  return made !== undefined && !('subject' in made);
}

/** The pictures as large as the show takes them; lights are soft, and have no use for more pixels. */
export function sizesInShow(gift: Gift, files: Readonly<Record<string, Size>>): Record<string, Size> {
  const { sharpness = 1 } = gift;
  return Object.fromEntries(
    Object.entries(files).map(([name, { width, height }]) => {
      const scale = isLight(gift, name) ? 1 : 1 / sharpness;
      return [name, { width: width * scale, height: height * scale }];
    }),
  );
}
