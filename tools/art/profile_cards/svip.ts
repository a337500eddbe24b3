import { lightUp } from '../studio/backdrops.ts';
import type { Subject } from '../studio/gift.ts';
import { palaceLight } from '../studio/lamps.ts';
import type { Canvas, Pictures, Scene } from '../studio/scene.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { edge, paleGolds } from '../subjects/portrait.ts';
import { drawCloser } from './closer.ts';
import { height, type Level, middle, unit, width } from './level.ts';
import { bronzeLeaves } from './levels/level_1_bronze_leaves.ts';
import { sapphireWreath } from './levels/level_2_sapphire_wreath.ts';

import { emeraldBuds } from './levels/level_3_emerald_buds.ts';
import { swanWings } from './levels/level_4_swan_wings.ts';
import { amethysts } from './levels/level_5_amethysts.ts';
import { phoenix } from './levels/level_6_phoenix.ts';
import { lionGate } from './levels/level_7_lion_gate.ts';
import { roseDragons } from './levels/level_8_rose_dragons.ts';
import { heavens } from './levels/level_9_heavens.ts';
import { throne } from './levels/level_10_throne.ts';

const levels: readonly Level[] = [
  bronzeLeaves,
  sapphireWreath,
  emeraldBuds,
  swanWings,
  amethysts,
  phoenix,
  lionGate,
  roseDragons,
  heavens,
  throne,
];

/** Pixels per unit in corners and borders. */
const small = 180;

/**
 * The layout of a card. For long cards, the app repeats the rows from `head` to `head + tall`, so nothing in them may
 * depend on the height.
 */
interface Layout {
  width: number;
  height: number;
  middle: { x: number; y: number };
  head: number;
  tall: number;
  /** The scale of the corners. */
  scale: number;
  /** The number of border pieces along the upper edge, and the height of one on the sides in pixels. */
  across: number;
  piece: number;
  /** Pixels per unit of the crest. */
  unit: number;
}

/** How far above and below the middle of the user's picture the crest is rendered. */
const [above, below] = [1.1, 0.95];

const wide: Layout = {
  width,
  height,
  middle,
  head: 1116,
  tall: 124,
  scale: 0.86,
  across: 10,
  piece: 124,
  unit,
};

/** On phones the user's picture has the same size, with less space at the sides. */
const narrow: Layout = {
  width: 840,
  height: 1512,
  middle: { x: 420, y: 280 },
  head: 840,
  tall: 168,
  scale: 0.5,
  across: 10,
  piece: 84,
  unit: 252,
};

interface Part {
  build: (stage: Stage) => void;
  wide: number;
  tall: number;
  /** The height of the lower edge. */
  foot?: number;
  scale: number;
  /** Leaves the user's picture free. */
  open?: boolean;
}

const part =
  ({ lighting = palaceLight, exposure = 1 }: Level, { build, wide, tall, foot = 0, scale, open }: Part) =>
  (): Subject => {
    const stage = new Stage({
      width: Math.round(wide * scale),
      height: Math.round(tall * scale),
      view: tall,
      at: [wide / 2, foot + tall / 2, 0],
      distance: 40,
      light: lighting,
      cells: 230,
      instead: paleGolds,
    });
    build(stage);
    stage.build();
    const spots = onStones(stage, 44, 7);
    return {
      stage,
      finish: {
        exposure,
        glow: 1.1,
        hole: open ? [0, (tall + foot) / wide, edge / wide, edge / wide] : undefined,
      },
      pose: (t) => twinkle(stage, spots, t),
    };
  };

function subjectsOf(level: Level): (layout: Layout) => Scene['subjects'] {
  const { crest, closer, corner, border } = level;
  // Both layouts use the same parts.
  const frame = {
    ...(corner && { corner: part(level, { build: corner, wide: 2, tall: 2, scale: small }) }),
    ...(border && { border: part(level, { build: border, wide: 0.4, tall: 1, scale: small }) }),
  };
  return (layout) => {
    const build = (stage: Stage) => {
      crest(stage, layout === narrow);
      if (layout === narrow) drawCloser(stage, closer);
    };
    const { middle, unit: scale } = layout;
    const size = { wide: middle.x / scale, tall: above + below, foot: -below, scale };
    return { crest: part(level, { build, ...size, open: true }), ...frame };
  };
}

function card({ light, night, cloth, calm, lights, open }: Level, subjects: Scene['subjects'], layout: Layout): Scene {
  const { width: across, height: down, middle, head, tall } = layout;
  return {
    width: across,
    height: down,
    subjects,
    paint: (canvas, pictures) => {
      const sky = canvas.createLinearGradient(0, head + tall, 0, down);
      sky.addColorStop(0, night);
      sky.addColorStop(1, `color-mix(in srgb, ${night} 50%, #08070c)`);
      canvas.fillStyle = sky;
      canvas.fillRect(0, 0, across, down);
      const woven = new OffscreenCanvas(across, down).getContext('2d')!;
      cloth(woven, tall);
      if (calm && layout === narrow) weaken(woven, middle.y + 0.65 * layout.unit, middle.y + 0.9 * layout.unit);
      canvas.drawImage(woven.canvas, 0, 0);
      const glow = new OffscreenCanvas(across, down).getContext('2d')!;
      lights?.(glow, middle);
      lightUp(glow, { ...middle, radius: across / 2, color: light, power: 0.4 });
      canvas.globalCompositeOperation = 'lighter';
      canvas.drawImage(besidesTheMiddle(glow, layout), 0, 0);
      canvas.globalCompositeOperation = 'source-over';
      // A single colour behind the portrait, because a gradient would make the file larger and show steps.
      canvas.fillStyle = `color-mix(in srgb, ${light} 36%, ${night})`;
      canvas.beginPath();
      canvas.arc(middle.x, middle.y, 0.66 * layout.unit, 0, 2 * Math.PI);
      canvas.fill();
      frame(canvas, pictures, layout, open);
      // Draws both halves first, so that the shadow of one doesn't fall on the other.
      const both = new OffscreenCanvas(across, down).getContext('2d')!;
      for (const side of [1, -1]) {
        both.setTransform(side, 0, 0, 1, middle.x, middle.y - above * layout.unit);
        // They overlap by a pixel, because a line would be visible between them.
        both.drawImage(pictures.crest!, -0.5, 0);
      }
      canvas.filter = 'drop-shadow(0 14px 26px #000b)';
      canvas.drawImage(both.canvas, 0, 0);
      canvas.filter = 'none';
    },
  };
}

/** Fades the lights out before the repeated rows, and in again below them. */
function besidesTheMiddle(glow: Canvas, { height, head, tall }: Layout): OffscreenCanvas {
  const { width } = glow.canvas;
  const mask = glow.createLinearGradient(0, 0, 0, height);
  for (const [y, part] of [
    [head * 0.45, 1],
    [head - 40, 0],
    [head + tall + 20, 0],
    [head + tall + 240, 1],
  ] as const)
    mask.addColorStop(y / height, `rgb(0 0 0 / ${part})`);
  glow.globalCompositeOperation = 'destination-in';
  glow.fillStyle = mask;
  glow.fillRect(0, 0, width, height);
  return glow.canvas;
}

/** Makes a layer gradually weaker between two heights, by up to a third. */
function weaken(layer: Canvas, from: number, to: number): void {
  const { width, height } = layer.canvas;
  const part = layer.createLinearGradient(0, from, 0, to);
  part.addColorStop(0, '#0000');
  part.addColorStop(1, 'rgb(0 0 0 / 0.34)');
  layer.globalCompositeOperation = 'destination-out';
  layer.fillStyle = part;
  layer.fillRect(0, from, width, height - from);
}

/** Draws the border and the corner ornaments. */
function frame(canvas: Canvas, { corner, border }: Pictures, layout: Layout, open = false): void {
  const { width, height, scale, head, tall, across, piece } = layout;
  const layer = new OffscreenCanvas(width, height).getContext('2d')!;
  // The rest below the repeated rows is divided into whole pieces.
  const upper = (head + tall) / piece;
  const lower = Math.round((height - head - tall) / piece);
  const thick = border ? (border.width / border.height) * piece : 0;
  for (const side of [1, -1]) {
    if (!border) break;
    layer.setTransform(side, 0, 0, 1, side > 0 ? 0 : width, 0);
    // They overlap by a pixel, because lines would be visible between them.
    for (let i = 0; i < upper; i++) layer.drawImage(border, 0, i * piece, thick, piece + 1);
    const last = (height - head - tall) / lower;
    for (let i = 0; i < lower; i++) layer.drawImage(border, 0, head + tall + i * last, thick, last + 1);
    if (open && side > 0) continue;
    layer.setTransform(1, 0, 0, 1, side > 0 ? width : 0, side > 0 ? 0 : height);
    layer.rotate((side * Math.PI) / 2);
    for (let i = 0; i < across; i++) layer.drawImage(border, 0, (i * width) / across, thick, width / across + 1);
  }
  layer.setTransform(1, 0, 0, 1, 0, 0);
  for (const [x, y] of [
    [1, 1],
    [-1, 1],
    [1, -1],
    [-1, -1],
  ] as const) {
    if (!corner) break;
    layer.setTransform(x * scale, 0, 0, y * scale, x > 0 ? 0 : width, y > 0 ? height : 0);
    layer.drawImage(corner, 0, -corner.height);
  }
  layer.setTransform(1, 0, 0, 1, 0, 0);
  dim(layer, height - 480 * scale, height - 290 * scale);
  canvas.filter = 'drop-shadow(0 6px 14px #000c)';
  canvas.drawImage(layer.canvas, 0, 0);
  canvas.filter = 'none';
}

/** Darkens the lower ornaments a little, without changing their colours. */
function dim(layer: Canvas, from: number, to: number): void {
  const { width, height } = layer.canvas;
  const shape = new OffscreenCanvas(width, height);
  shape.getContext('2d')!.drawImage(layer.canvas, 0, 0);
  const dusk = layer.createLinearGradient(0, from, 0, to);
  dusk.addColorStop(0, '#ffffff');
  dusk.addColorStop(1, '#c8c8c8');
  layer.globalCompositeOperation = 'multiply';
  layer.fillStyle = dusk;
  layer.fillRect(0, from, width, height - from);
  // Limits the colour to what was already drawn.
  layer.globalCompositeOperation = 'destination-in';
  layer.drawImage(shape, 0, 0);
}

export const pieces = Object.fromEntries(
  levels.flatMap((level, i) => {
    const subjects = subjectsOf(level);
    return [
      [`svip-${i + 1}`, card(level, subjects(wide), wide)],
      [`svip-${i + 1}-narrow`, card(level, subjects(narrow), narrow)],
    ];
  }),
);
