import type { Painter } from '../../toolkit/painting.tsx';
import { artMeasures } from './art_measures.ts';
import { bubbleCorner, type LaidWords, paintEdgeLights, plainEdge, type Trim } from './bubble_trims.ts';
import { type Canvas, faint, fullTurn, withStops } from './canvas_tools.ts';
import { FilmSheet } from './film_sheet.ts';
import { RoundedOutline } from './rounded_outline.ts';
import { stillGround } from './still_layers.ts';

interface Size {
  width: number;
  height: number;
}

type BubbleSize = 'compact' | 'regular';

interface Box extends Size {
  x: number;
  y: number;
}

/** Creates the sprite sheet of a level from 7 to 10. */
export const approvedFilm = (id: string, count: number, width: number, height: number): FilmSheet =>
  new FilmSheet({
    frames: `/assets/orvik/svip/approved-${id}-atlas.png`,
    poster: `/assets/orvik/svip/approved-${id}-poster.png`,
    count,
    width,
    height,
    gutter: 2,
  });

const accents: Readonly<Record<number, string>> = { 7: '#ffcf68', 8: '#ff86d4', 9: '#83cfff', 10: '#e4b663' };

/**
 * The creature at the right end of the bubble: width, distance that it extends beyond the border, and maximum height.
 */
const { over } = artMeasures.bubble;
const ornaments = {
  compact: { short: [56, 21, 44], long: [64, over.compact, 58] },
  regular: { short: [76, 28, 64], long: [86, over.regular, 76] },
} as const;

/**
 * Returns the position of the creature. With two or more lines it moves closer to the text if they leave enough space.
 */
export function svipApprovedOrnamentRect(bubble: Size, size: BubbleSize, { lines, free }: LaidWords): Box {
  const [width, over, highest] = ornaments[size][lines > 1 ? 'long' : 'short'];
  const shift = lines === 2 ? Math.min(8, Math.max(0, free - 4)) : 0;
  const height = Math.min(highest, bubble.height + 2);
  return { x: bubble.width + over - width - shift, y: (bubble.height - height) / 2, width, height };
}

/** The trims of levels 7 to 10: lights inside the bubble, and a creature that extends beyond its border. */
export function approvedTrim(level: number): Trim {
  const color = accents[level]!;
  const isTall = level === 9;
  const creature = approvedFilm(`bubble-${level}`, artMeasures.bubble.frames, 160, isTall ? 101 : 90);
  const around = (size: BubbleSize, words: () => LaidWords): Painter => {
    let known: (Size & { place: Box }) | undefined;
    const placeIn = (bubble: Size) => {
      if (known?.width !== bubble.width || known.height !== bubble.height) {
        known = { ...bubble, place: svipApprovedOrnamentRect(bubble, size, words()) };
      }
      return known.place;
    };
    return {
      onChange: creature.onChange,
      paint(context, width, height, progress) {
        const outline = new RoundedOutline(width, height, 0.7, bubbleCorner[size]);
        stillGround(context, `${level}`, (ground) => paintGround(ground, outline, color));
        paintMotes(context, outline, color, progress, size === 'compact' ? 5.5 : 7);
        paintEdgeLights(context, outline, color, progress);
        creature.draw(context, progress, placeIn({ width, height }), 'right');
      },
    };
  };
  const oneLine = () => ({ lines: 1, free: 0 });
  return { compact: around('compact', oneLine), regular: around('regular', oneLine), around };
}

/** Paints the border and a glow in the corner. */
function paintGround(context: Canvas, outline: RoundedOutline, color: string): void {
  const { path, width, height } = outline;
  const glow = context.createRadialGradient(width, height, 0, width, height, 0.9 * Math.min(width, height));
  context.fillStyle = withStops(glow, [faint(color, 0.08), faint(color, 0)]);
  context.fill(path);
  plainEdge(context, outline, color);
}

/** Paints particles that rise from that corner with a distance of `apart` pixels. */
function paintMotes(
  context: Canvas,
  { width, height }: RoundedOutline,
  color: string,
  progress: number,
  apart: number,
): void {
  for (let i = 0; i < 4; i++) {
    const age = (progress + 0.23 * i) % 1;
    context.fillStyle = faint(color, 0.55 * Math.sin(Math.PI * age));
    context.beginPath();
    const y = height - 3 - age * Math.min(32, height - 5);
    context.arc(width - 7 - apart * i, y, i % 2 ? 0.55 : 0.8, 0, fullTurn);
    context.fill();
  }
}
