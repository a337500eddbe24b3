import { lightUp } from '../studio/backdrops.ts';
import type { Subject } from '../studio/gift.ts';
import { palaceLight } from '../studio/lamps.ts';
import type { Canvas, Pictures, Scene } from '../studio/scene.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { edge, paleGolds } from '../subjects/portrait.ts';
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

/** How much room the crest has: from the middle to the card's side, above the person's middle and below it. */
const [beside, above, below] = [width / 2 / unit, middle.y / unit, 1.36];
/** Pixels of a unit in corners and borders. */
const small = 180;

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
        hole: open ? [0, above / beside, edge / beside, edge / beside] : undefined,
      },
      pose: (t) => twinkle(stage, spots, t),
    };
  };

function card(level: Level): Scene {
  const { crest, corner, border, light, night, scene } = level;
  return {
    width,
    height,
    subjects: {
      crest: part(level, { build: crest, wide: beside, tall: above + below, foot: -below, scale: unit, open: true }),
      ...(corner && { corner: part(level, { build: corner, wide: 2, tall: 2, scale: small }) }),
      ...(border && { border: part(level, { build: border, wide: 0.4, tall: 1, scale: small }) }),
    },
    paint: (canvas, pictures) => {
      const sky = canvas.createLinearGradient(0, 0, 0, height);
      sky.addColorStop(0, night);
      sky.addColorStop(0.7, night);
      // The card goes on below its art in this colour.
      sky.addColorStop(1, '#0d0d16');
      canvas.fillStyle = sky;
      canvas.fillRect(0, 0, width, height);
      scene(canvas);
      lightUp(canvas, { ...middle, radius: 620, color: light, power: 0.4 });
      frame(canvas, pictures);
      // Both halves first: the shadow of one would else fall on the other.
      const whole = new OffscreenCanvas(width, height).getContext('2d')!;
      for (const side of [1, -1]) {
        whole.setTransform(side, 0, 0, 1, middle.x, 0);
        // They overlap by a pixel, or a line would show between them.
        whole.drawImage(pictures.crest!, -0.5, 0);
      }
      canvas.filter = 'drop-shadow(0 14px 26px #000b)';
      canvas.drawImage(whole.canvas, 0, 0);
      canvas.filter = 'none';
    },
  };
}

/** The border and the ornaments in the corners. */
function frame(canvas: Canvas, { corner, border }: Pictures): void {
  const layer = new OffscreenCanvas(width, height).getContext('2d')!;
  for (const [x, y, turn, long] of [
    [0, 0, 0, height],
    [width, height, Math.PI, height],
    [width, 0, Math.PI / 2, width],
    [0, height, -Math.PI / 2, width],
  ] as const) {
    if (!border) break;
    layer.setTransform(1, 0, 0, 1, x, y);
    layer.rotate(turn);
    // Whole pixels, so that all pieces come out the same.
    const count = long === height ? 10 : 8;
    for (let i = 0; i < count; i++) layer.drawImage(border, 0, (i * long) / count, border.width, long / count);
  }
  for (const [x, y] of [
    [1, 1],
    [-1, 1],
    [1, -1],
    [-1, -1],
  ] as const) {
    if (!corner) break;
    layer.setTransform(x, 0, 0, y, x > 0 ? 0 : width, y > 0 ? height : 0);
    layer.drawImage(corner, 0, -corner.height);
  }
  // Texts may lie on the lower ornaments without a panel: there they sink into the dark.
  const dusk = layer.createLinearGradient(0, height - 480, 0, height - 290);
  dusk.addColorStop(0, '#0d0d1600');
  dusk.addColorStop(1, '#0d0d16bc');
  layer.setTransform(1, 0, 0, 1, 0, 0);
  layer.globalCompositeOperation = 'source-atop';
  layer.fillStyle = dusk;
  layer.fillRect(0, height - 480, width, 480);
  canvas.filter = 'drop-shadow(0 6px 14px #000c)';
  canvas.drawImage(layer.canvas, 0, 0);
  canvas.filter = 'none';
}

export const pieces = Object.fromEntries(levels.map((level, i) => [`svip-${i + 1}`, card(level)]));
