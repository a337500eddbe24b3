import { lightUp } from '../studio/backdrops.ts';
import type { Subject } from '../studio/gift.ts';
import { palaceLight } from '../studio/lamps.ts';
import type { Canvas, Pictures, Scene } from '../studio/scene.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { edge, paleGolds } from '../subjects/portrait.ts';
import { drawnCloser, type Room } from './closer.ts';
import { height, type Level, middle, unit, width } from './level.ts';
import { amethysts } from './levels/amethysts.ts';
import { bronzeLeaves } from './levels/bronze_leaves.ts';
import { coralFan } from './levels/coral_fan.ts';
import { emeraldBuds } from './levels/emerald_buds.ts';
import { heavens } from './levels/heavens.ts';
import { lionGate } from './levels/lion_gate.ts';
import { roseDragons } from './levels/rose_dragons.ts';
import { sapphireWreath } from './levels/sapphire_wreath.ts';
import { swanWings } from './levels/swan_wings.ts';
import { throne } from './levels/throne.ts';

const levels: readonly Level[] = [
  bronzeLeaves,
  sapphireWreath,
  emeraldBuds,
  swanWings,
  amethysts,
  coralFan,
  lionGate,
  roseDragons,
  heavens,
  throne,
];

/** Pixels of a unit in corners and borders. */
const small = 180;

/** How a card is laid out. The app cuts the picture between pieces of the border, so that it fits any height. */
interface Layout {
  width: number;
  height: number;
  middle: { x: number; y: number };
  /** How large border and corners are drawn. */
  scale: number;
  /** How many pieces the border has across and down. */
  pieces: [across: number, down: number];
  draw: (crest: ImageBitmap) => CanvasImageSource;
  /** How far below the upper edge of what was drawn the person's middle lies. */
  up: number;
}

/** How much of the crest is photographed, for both layouts. */
const whole: Room = { beside: 2.5, above: 1.6, below: 1.5 };

const wide: Layout = {
  width,
  height,
  middle,
  scale: 1,
  pieces: [8, 10],
  draw: (crest) => crest,
  up: whole.above * unit,
};

/** Phones show the person just as large, with less room beside them. */
const narrow: Layout = {
  width: 840,
  height: 1900,
  middle: { x: 420, y: 280 },
  scale: 5 / 9,
  pieces: [8, 19],
  draw: (crest) => drawnCloser(crest, { from: whole, width: 420, height: 700, up: 280, unit: 252 }),
  up: 280,
};

interface Part {
  build: (stage: Stage) => void;
  wide: number;
  tall: number;
  /** The height of its lower edge. */
  foot?: number;
  scale: number;
  /** Leaves the person's picture free. */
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

function subjectsOf(level: Level): Scene['subjects'] {
  const { crest, corner, border } = level;
  const { beside, above, below } = whole;
  return {
    crest: part(level, { build: crest, wide: beside, tall: above + below, foot: -below, scale: unit, open: true }),
    ...(corner && { corner: part(level, { build: corner, wide: 2, tall: 2, scale: small }) }),
    ...(border && { border: part(level, { build: border, wide: 0.4, tall: 1, scale: small }) }),
  };
}

function card({ light, night, scene }: Level, subjects: Scene['subjects'], layout: Layout): Scene {
  const { width: across, height: down, middle } = layout;
  return {
    width: across,
    height: down,
    subjects,
    paint: (canvas, pictures) => {
      const sky = canvas.createLinearGradient(0, 0, 0, down);
      sky.addColorStop(0, night);
      sky.addColorStop(0.7, night);
      sky.addColorStop(1, `color-mix(in srgb, ${night} 50%, #08070c)`);
      canvas.fillStyle = sky;
      canvas.fillRect(0, 0, across, down);
      scene(canvas, middle);
      lightUp(canvas, { ...middle, radius: across / 2, color: light, power: 0.4 });
      // Behind the portrait there is one even colour: a ramp there would cost much and show its steps.
      canvas.fillStyle = `color-mix(in srgb, ${light} 36%, ${night})`;
      canvas.beginPath();
      canvas.arc(middle.x, middle.y, 0.66 * unit, 0, 2 * Math.PI);
      canvas.fill();
      frame(canvas, pictures, layout, light);
      // Both halves first: the shadow of one would else fall on the other.
      const both = new OffscreenCanvas(across, down).getContext('2d')!;
      const half = layout.draw(pictures.crest!);
      for (const side of [1, -1]) {
        both.setTransform(side, 0, 0, 1, middle.x, middle.y - layout.up);
        // They overlap by a pixel, or a line would show between them.
        both.drawImage(half, -0.5, 0);
      }
      canvas.filter = 'drop-shadow(0 14px 26px #000b)';
      canvas.drawImage(both.canvas, 0, 0);
      canvas.filter = 'none';
    },
  };
}

/** The border and the ornaments in the corners. */
function frame(canvas: Canvas, { corner, border }: Pictures, layout: Layout, light: string): void {
  const { width, height, scale, pieces } = layout;
  const layer = new OffscreenCanvas(width, height).getContext('2d')!;
  for (const [x, y, turn, long, count] of [
    [0, 0, 0, height, pieces[1]],
    [width, height, Math.PI, height, pieces[1]],
    [width, 0, Math.PI / 2, width, pieces[0]],
    [0, height, -Math.PI / 2, width, pieces[0]],
  ] as const) {
    if (!border) break;
    layer.setTransform(1, 0, 0, 1, x, y);
    layer.rotate(turn);
    // Whole pixels, so that all pieces come out the same; they overlap by one, or lines would show between them.
    for (let i = 0; i < count; i++)
      layer.drawImage(border, 0, (i * long) / count, border.width * scale, long / count + 1);
  }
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
  dim(layer, light, height - 480 * scale, height - 290 * scale);
  canvas.filter = 'drop-shadow(0 6px 14px #000c)';
  canvas.drawImage(layer.canvas, 0, 0);
  canvas.filter = 'none';
}

/** Texts may lie on the lower ornaments without a panel: there they sink into the card's own colour. */
function dim(layer: Canvas, light: string, from: number, to: number): void {
  const { width, height } = layer.canvas;
  const shape = new OffscreenCanvas(width, height);
  shape.getContext('2d')!.drawImage(layer.canvas, 0, 0);
  const dusk = layer.createLinearGradient(0, from, 0, to);
  dusk.addColorStop(0, '#ffffff');
  dusk.addColorStop(1, `color-mix(in srgb, ${light} 45%, #6c6470)`);
  layer.globalCompositeOperation = 'multiply';
  layer.fillStyle = dusk;
  layer.fillRect(0, from, width, height - from);
  // Only what was drawn keeps the colour.
  layer.globalCompositeOperation = 'destination-in';
  layer.drawImage(shape, 0, 0);
}

export const pieces = Object.fromEntries(
  levels.flatMap((level, i) => {
    const subjects = subjectsOf(level);
    return [
      [`svip-${i + 1}`, card(level, subjects, wide)],
      [`svip-${i + 1}-narrow`, card(level, subjects, narrow)],
    ];
  }),
);
