import type { Painter } from '../../toolkit/painting.tsx';
import {
  type Canvas,
  clearOpening,
  faint,
  fullTurn,
  type Place,
  type Stops,
  shape,
  star,
  stroke,
  svipSteps,
  withStops,
} from './canvas_tools.ts';
import { metalRing } from './metal_ring.ts';
import type { Box, SpriteAtlas } from './sprite_atlas.ts';
import { halo } from './still_layers.ts';

/** The four colours of a level's art. */
export interface TierColors {
  light: string;
  mid: string;
  dark: string;
  accent: string;
}

export const sides = [-1, 1] as const;

/** Pale gold, for the outlines of the dragons of levels 8 and 9. */
export const gilt = '#ecc481';

/** A four-pointed star with a glow. */
export function spark(context: Canvas, colors: TierColors, [x, y]: Place, radius: number, opacity: number): void {
  const { globalAlpha } = context;
  context.globalAlpha = 0.3 * opacity;
  halo(context, x, y, 5 * radius, colors.accent);
  context.globalAlpha = globalAlpha;
  context.fillStyle = faint(colors.light, opacity);
  context.fill(star(x, y, radius, 0.2));
}

const corners = (...points: Place[]): Path2D => shape(points);

/** A cut gem with a highlight that moves down. */
export function facet(context: Canvas, colors: TierColors, { x, y, width, height }: Box, glint: number): void {
  const { light, mid, dark, accent } = colors;
  const [middle, shoulder] = [x + width / 2, y + 0.35 * height];
  const stone = corners([middle, y], [x + width, shoulder], [middle, y + height], [x, shoulder]);
  const cut: Stops = [
    [0, light],
    [0.37, mid],
    [0.6, dark],
    [1, accent],
  ];
  context.fillStyle = withStops(context.createLinearGradient(x, y, x + width, y), cut);
  context.fill(stone);
  // The upper left side is lit, the lower right side is in shadow.
  const [table, foot] = [shoulder + 0.08 * height, y + height];
  context.fillStyle = faint(light, 0.4);
  context.fill(corners([middle, y], [middle, table], [x, shoulder]));
  context.fillStyle = faint(dark, 0.45);
  context.fill(corners([middle, table], [x + width, shoulder], [middle, foot]));
  stroke(context, stone, 0.55, faint(light, 0.8));
  spark(context, colors, [middle, y + height * (0.5 * glint + 0.2)], 0.12 * width, 0.65);
}

/** Calls `draw` with the canvas rotated around a point, and restores the canvas afterwards. */
export function turned(context: Canvas, [x, y]: Place, angle: number, draw: () => void): void {
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  draw();
  context.restore();
}

/** The gem in front of the level in a chip. */
export const gemEmblem = (colors: TierColors, atlas: SpriteAtlas<'gem'>): Painter => ({
  steps: svipSteps,
  onChange: atlas.onChange,
  paint(context, width, height, progress) {
    if (atlas.isThere) atlas.drawPiece(context, 'gem', inset(0.3, width, height));
    else facet(context, colors, inset(1, width, height), progress);
    spark(context, colors, [0.5 * width, height * (0.25 + 0.5 * progress)], 0.11 * Math.min(width, height), 0.75);
  },
});

const inset = (by: number, width: number, height: number): Box => ({
  x: by,
  y: by,
  width: width - 2 * by,
  height: height - 2 * by,
});

type Detail = (context: Canvas, side: number, progress: number) => void;

interface FrameParts {
  colors: TierColors;
  atlas: SpriteAtlas<'frame'>;
  /** The visible part of the frame's picture, unless all of it is. */
  bodyShape?: readonly Place[];
  /** Details of a single level: `beneath` is painted below the gems, `above` on top of everything. */
  beneath?: Detail;
  above?: Detail;
}

/** In radians. */
const lightSweep = 0.38;

/** A ring with six pulsing gems and two lights running around it. */
export const jewelledFrame = ({ colors, atlas, bodyShape, beneath, above }: FrameParts): Painter => ({
  steps: svipSteps,
  onChange: atlas.onChange,
  paint(context, width, height, progress) {
    const { light, mid, dark, accent } = colors;
    const side = Math.min(width, height);
    const [x, y] = [width / 2, height / 2];
    const around = (radius: number, angle: number): Place => [
      x + radius * side * Math.cos(angle),
      y + radius * side * Math.sin(angle),
    ];
    // An inner ring closes the gap to the portrait.
    metalRing(context, x, y, 0.398 * side, 0.022 * side, [dark, mid, dark, mid, dark]);
    metalRing(context, x, y, 0.433 * side, 0.058 * side, [light, accent, dark, mid, light]);
    const box = inset(0.01 * side, width, height);
    context.save();
    if (bodyShape) context.clip(shape(bodyShape.map(([u, v]) => [box.x + u * box.width, box.y + v * box.height])));
    atlas.drawPiece(context, 'frame', box);
    context.restore();
    beneath?.(context, side, progress);

    for (let i = 0; i < 6; i++) {
      const glint = 0.5 + 0.5 * Math.sin(fullTurn * progress - 0.7 * i);
      const [wide, tall] = [0.072 * side, side * (0.08 + 0.018 * glint)];
      const [left, top] = around(0.438, (i * Math.PI) / 3);
      facet(context, colors, { x: left - wide / 2, y: top - tall / 2, width: wide, height: tall }, glint);
    }
    for (const from of [0, 0.5]) {
      const angle = fullTurn * (progress + from);
      const run = new Path2D();
      run.arc(x, y, 0.445 * side, angle, angle + lightSweep);
      // The light fades in and out along the ring.
      const glow = withStops(context.createConicGradient(angle, x, y), [
        [0, faint(light, 0)],
        [(0.5 * lightSweep) / fullTurn, light],
        [lightSweep / fullTurn, faint(light, 0)],
      ]);
      stroke(context, run, 0.035 * side, glow);
      spark(context, colors, around(0.45, angle), 0.035 * side, 0.8);
    }
    above?.(context, side, progress);
    clearOpening(context, x, y, side);
  },
});

/** Paints a part of an ornament beside a name. The dark outline separates pale parts from a light background. */
export function plate(
  context: Canvas,
  { dark }: TierColors,
  piece: Path2D,
  fill: string,
  edge: string,
  width: number,
): void {
  stroke(context, piece, width + 0.9, faint(dark, 0.6));
  context.fillStyle = fill;
  context.fill(piece);
  stroke(context, piece, width, edge);
}

/** The wings beside a name. They open and close, and each has a feather that moves up and down. */
export function curvedWings(context: Canvas, colors: TierColors, side: number, progress: number): void {
  const swing = Math.sin(fullTurn * progress);
  for (const direction of sides) {
    turned(context, [0.5 * side, 0.52 * side], direction * (0.13 * swing + 0.28), () => {
      context.scale(direction, 1);
      const wing = new Path2D();
      wing.moveTo(0, 0.28 * side);
      wing.quadraticCurveTo(0.4 * side, 0.02 * side, 0.42 * side, -0.35 * side);
      wing.quadraticCurveTo(0.16 * side, -0.22 * side, 0, 0.28 * side);
      wing.closePath();
      plate(context, colors, wing, colors.mid, gilt, 0.55);
      context.fillStyle = colors.light;
      const feather = shape([
        [0, 0.3 * side],
        [0.38 * side, side * (0.02 + 0.05 * swing)],
        [0.23 * side, 0.3 * side],
      ]);
      context.fill(feather);
    });
  }
}
