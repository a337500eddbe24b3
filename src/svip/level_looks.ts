import { loadWithRetry } from '../toolkit/load_with_retry.ts';
import type { Painter } from '../toolkit/painting.tsx';
import { artMeasures } from './art/art_measures.ts';
import { plainTrim, type Trim } from './art/bubble_trims.ts';
import { svipRound } from './art/canvas_tools.ts';
import { plainEmblem, plainOrnament } from './art/emblems.ts';
import { goldArt } from './art/level_1_gold.ts';
import { sapphireArt } from './art/level_2_sapphire.ts';
import { type Frame, type LevelArt, lateArt, latePainter } from './art/load_level_art.ts';
import { OnDemand } from './art/on_demand.ts';
import { levelRing } from './art/portrait_rings.ts';
import { levelColors } from './level_colors.ts';

interface ChipColors {
  /** Its surface, from left to right. */
  from: string;
  to: string;
  border: string;
  text: string;
}

/** How one level of the membership looks wherever it is seen. */
export interface LevelLook {
  /** The colour of its frames, surfaces and entrances. */
  color: string;
  /** A name over something dark. */
  name: string;
  /** The chip with the level beside a name. */
  chip: ChipColors;
  /** In that chip: drawn art, or a picture of which the middle shows. */
  emblem: Painter | { picture: string; zoom: number };
  /** Stands beside the name. */
  ornament?: Painter;
  /** Lies over a portrait, whose middle shows through. */
  portrait: Painter;
  /** Milliseconds in which that turns once. */
  portraitRound: number;
  /** Drawn around the car in which somebody enters a live. */
  entrance?: Painter;
  bubble: BubbleLook;
}

/** The bubble around what members say in a live. */
export interface BubbleLook {
  /** From left to right. */
  surface: readonly [string, string, string];
  text: string;
  /** Lies around the bubble. */
  trim: Trim;
  /** What the trim needs free, in a small bubble and in a larger one. */
  room: BubbleRoom;
  /** Milliseconds in which the trim turns once. */
  round: number;
}

type BothSizes = readonly [compact: number, regular: number];

interface BubbleRoom {
  /** Inside, at the end of the words. */
  end: BothSizes;
  /** Outside of the bubble. */
  above?: BothSizes;
  beside?: BothSizes;
  /** Of all that together with the bubble. */
  widest?: BothSizes;
}

function roomOf(level: number): BubbleRoom {
  const { over } = artMeasures.bubble;
  if (level < 5) return { end: [15, 21] };
  if (level === 5) return { end: [24, 30] };
  if (level === 6) return { end: [24, 30], above: [7, 9] };
  return { end: [37, 49], beside: [over.compact, over.regular], widest: [280, 346] };
}

/** What a level has until its own art is there. */
const plainArt = (color: string, level: number): LevelArt => ({
  emblem: plainEmblem(color),
  ornament: plainOrnament(color),
  portrait: levelRing(color, level),
  trim: plainTrim(color),
});

/** The first levels are everywhere: their art is there from the start. */
const firstArt: Readonly<Record<number, Partial<LevelLook> & { trim: Trim }>> = { 1: goldArt, 2: sapphireArt };

interface RareArt {
  load: () => Promise<Partial<LevelArt>>;
  /** Where a piece overhangs its box, or has its own number of pictures in a round. */
  frames?: { portrait?: Frame; trim?: { compact: Frame; regular: Frame } };
}

const petalsOverhang = { top: 2, right: 1, bottom: 3, left: 2 };
const { portrait: movingPortrait, bubble: movingBubble } = artMeasures;
/** The lights in the bubble run more smoothly than the creature moves. */
const creatureFrame = (right: number): Frame => ({
  overhang: { top: 1, right, bottom: 1 },
  steps: 2 * movingBubble.frames,
});
const creatureFrames = {
  compact: creatureFrame(movingBubble.over.compact),
  regular: creatureFrame(movingBubble.over.regular),
};

/** That of the others is loaded when somebody of such a level is first seen. */
const rareArt: Readonly<Record<number, RareArt>> = {
  3: { load: () => import('./art/level_3_emerald.ts').then(({ emeraldArt }) => emeraldArt) },
  4: { load: () => import('./art/level_4_crystal.ts').then(({ crystalArt }) => crystalArt) },
  5: {
    load: () => import('./art/level_5_amethyst.ts').then(({ amethystArt }) => amethystArt),
    frames: { trim: { compact: { overhang: petalsOverhang }, regular: { overhang: petalsOverhang } } },
  },
  6: {
    load: () => import('./art/level_6_coral.ts').then(({ coralArt }) => coralArt),
    frames: {
      trim: {
        compact: { overhang: { ...petalsOverhang, top: 7.5 } },
        regular: { overhang: { ...petalsOverhang, top: 9.5 } },
      },
    },
  },
  7: {
    load: () => import('./art/level_7_feathers.ts').then(({ auricArt }) => auricArt),
    frames: { trim: creatureFrames },
  },
  8: {
    load: () => import('./art/level_8_rose_dragon.ts').then(({ roseDragonArt }) => roseDragonArt),
    frames: { trim: creatureFrames },
  },
  9: {
    load: () => import('./art/level_9_celestial_dragon.ts').then(({ celestialDragonArt }) => celestialDragonArt),
    frames: { trim: creatureFrames },
  },
  10: {
    load: () => import('./art/level_10_imperial_dragon.ts').then(({ imperialDragonArt }) => imperialDragonArt),
    frames: { trim: creatureFrames, portrait: { steps: movingPortrait.frames } },
  },
};

const entrance = (load: () => Promise<Painter>) =>
  latePainter(new OnDemand(() => loadWithRetry(load)), (painter) => painter, { paint() {} });
const entrances: Readonly<Record<number, Painter>> = {
  8: entrance(() => import('./art/level_8_rose_dragon.ts').then(({ rosePetals }) => rosePetals)),
  9: entrance(() => import('./art/level_9_celestial_dragon.ts').then(({ celestialWings }) => celestialWings)),
  10: entrance(() => import('./art/level_10_imperial_dragon.ts').then(({ celestialPortal }) => celestialPortal)),
};

const looks = levelColors.map(
  ([color, name, [from, to, border, text], surface, said = '#faf6ff'], index): LevelLook => {
    const level = index + 1;
    const plain = plainArt(color, level);
    const rare = rareArt[level];
    const { trim, ...art } =
      firstArt[level] ?? (rare ? lateArt(() => loadWithRetry(rare.load), plain, rare.frames) : plain);
    return {
      color,
      name,
      chip: { from, to, border, text } as ChipColors,
      ...plain,
      ...art,
      // Rendered art has its own time.
      portraitRound: level === 10 ? artMeasures.portrait.round : svipRound,
      entrance: entrances[level],
      bubble: {
        surface,
        text: said,
        trim,
        room: roomOf(level),
        round: level < 7 ? svipRound : artMeasures.bubble.round,
      },
    };
  },
);

/** Levels that only a newer service knows have a plain frame. */
const beyond: LevelLook = { ...looks.at(-1)!, portrait: levelRing(levelColors.at(-1)![0], looks.length + 1) };

/** A level beyond the ten looks like the nearest one. */
export function levelLook(level: number): LevelLook {
  return level > looks.length ? beyond : looks[Math.max(level, 1) - 1]!;
}
