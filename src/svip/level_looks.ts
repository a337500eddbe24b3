import { loadWithRetry } from '../toolkit/load_with_retry.ts';
import type { Painter } from '../toolkit/painting.tsx';
import { artMeasures } from './art/art_measures.ts';
import { plainTrim, type Trim } from './art/bubble_trims.ts';
import { svipLoopDuration } from './art/canvas_tools.ts';
import { plainEmblem, plainOrnament } from './art/emblems.ts';
import { goldArt } from './art/level_1_gold.ts';
import { sapphireArt } from './art/level_2_sapphire.ts';
import { type ArtSettings, type LevelArt, lateArt, latePainter, type PainterSettings } from './art/load_level_art.ts';
import { OnDemand } from './art/on_demand.ts';
import { levelRing } from './art/portrait_rings.ts';
import { levelColors } from './level_colors.ts';

interface ChipColors {
  /** The ends of the background gradient, from left to right. */
  from: string;
  to: string;
  border: string;
  text: string;
}

/** How a level of the membership looks everywhere in the app. */
export interface LevelLook {
  /** The colour of frames, surfaces and entrances. */
  color: string;
  /** The colour of a name on a dark background. */
  name: string;
  /** The colours of the chip with the level beside a name. */
  chip: ChipColors;
  /** In the chip: a painter, or a picture of which the middle is shown. */
  emblem: Painter | { picture: string; zoom: number };
  /** Beside the name. */
  ornament?: Painter;
  /** The frame over a portrait, with an opening for the picture. */
  portrait: Painter;
  /** The duration of the frame's loop in milliseconds. */
  portraitLoopDuration: number;
  /** Painted around the car of an entrance. */
  entrance?: Painter;
  bubble: BubbleLook;
}

/** The chat bubble of members in a live. */
export interface BubbleLook {
  /** The background from left to right. */
  surface: readonly [string, string, string];
  text: string;
  /** The border around the bubble. */
  trim: Trim;
  /** The space that the trim needs in the compact and the regular bubble. */
  room: BubbleRoom;
  /** The duration of the trim's loop in milliseconds. */
  loopDuration: number;
}

type BothSizes = readonly [compact: number, regular: number];

interface BubbleRoom {
  /** Inside the bubble, after the text. */
  end: BothSizes;
  /** Outside of the bubble. */
  above?: BothSizes;
  beside?: BothSizes;
  /** The maximum width, including what extends beyond the bubble. */
  maxWidth?: BothSizes;
}

function roomOf(level: number): BubbleRoom {
  const { over } = artMeasures.bubble;
  if (level < 5) return { end: [15, 21] };
  if (level === 5) return { end: [24, 30] };
  if (level === 6) return { end: [24, 30], above: [7, 9] };
  return { end: [37, 49], beside: [over.compact, over.regular], maxWidth: [280, 346] };
}

/** The art of a level until its own is loaded. */
const plainArt = (color: string, level: number): LevelArt => ({
  emblem: plainEmblem(color),
  ornament: plainOrnament(color),
  portrait: levelRing(color, level),
  trim: plainTrim(color),
});

/** The first levels are the most common, so their art is part of the first bundle. */
const firstArt: Readonly<Record<number, Partial<LevelLook> & { trim: Trim }>> = { 1: goldArt, 2: sapphireArt };

interface RareArt {
  load: () => Promise<Partial<LevelArt>>;
  settings?: ArtSettings;
}

const petalsOverhang = { top: 2, right: 1, bottom: 3, left: 2 };
const { portrait: movingPortrait, bubble: movingBubble } = artMeasures;
/** Twice as many steps as the creature has frames, because the lights in the bubble need to move more smoothly. */
const trimWithCreature = (right: number): PainterSettings => ({
  overhang: { top: 1, right, bottom: 1 },
  steps: 2 * movingBubble.frames,
});
const creatureTrim = {
  compact: trimWithCreature(movingBubble.over.compact),
  regular: trimWithCreature(movingBubble.over.regular),
};

/** Art that is loaded when a user of this level is first shown. */
const rareArt: Readonly<Record<number, RareArt>> = {
  3: { load: () => import('./art/level_3_emerald.ts').then(({ emeraldArt }) => emeraldArt) },
  4: { load: () => import('./art/level_4_crystal.ts').then(({ crystalArt }) => crystalArt) },
  5: {
    load: () => import('./art/level_5_amethyst.ts').then(({ amethystArt }) => amethystArt),
    settings: { trim: { compact: { overhang: petalsOverhang }, regular: { overhang: petalsOverhang } } },
  },
  6: {
    load: () => import('./art/level_6_coral.ts').then(({ coralArt }) => coralArt),
    settings: {
      trim: {
        compact: { overhang: { ...petalsOverhang, top: 7.5 } },
        regular: { overhang: { ...petalsOverhang, top: 9.5 } },
      },
    },
  },
  7: {
    load: () => import('./art/level_7_feathers.ts').then(({ auricArt }) => auricArt),
    settings: { trim: creatureTrim },
  },
  8: {
    load: () => import('./art/level_8_rose_dragon.ts').then(({ roseDragonArt }) => roseDragonArt),
    settings: { trim: creatureTrim },
  },
  9: {
    load: () => import('./art/level_9_celestial_dragon.ts').then(({ celestialDragonArt }) => celestialDragonArt),
    settings: { trim: creatureTrim },
  },
  10: {
    load: () => import('./art/level_10_imperial_dragon.ts').then(({ imperialDragonArt }) => imperialDragonArt),
    settings: { trim: creatureTrim, portrait: { steps: movingPortrait.frames } },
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
      firstArt[level] ?? (rare ? lateArt(() => loadWithRetry(rare.load), plain, rare.settings) : plain);
    return {
      color,
      name,
      chip: { from, to, border, text } as ChipColors,
      ...plain,
      ...art,
      // Rendered art has its own duration.
      portraitLoopDuration: level === 10 ? artMeasures.portrait.loopDuration : svipLoopDuration,
      entrance: entrances[level],
      bubble: {
        surface,
        text: said,
        trim,
        room: roomOf(level),
        loopDuration: level < 7 ? svipLoopDuration : artMeasures.bubble.loopDuration,
      },
    };
  },
);

/** Newer back-ends may have more levels. They get a plain frame. */
const beyond: LevelLook = { ...looks.at(-1)!, portrait: levelRing(levelColors.at(-1)![0], looks.length + 1) };

/** Levels outside of the range look like the nearest one. */
export function levelLook(level: number): LevelLook {
  return level > looks.length ? beyond : looks[Math.max(level, 1) - 1]!;
}
