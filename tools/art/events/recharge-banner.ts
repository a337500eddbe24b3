/*
 * Paints a wide banner with coins and cut stones that it models itself. `subjects` holds factories
 * made by `jewel` and `coin`, and `paint` receives the results under the same keys. The picture is
 * layered from back to front: gradient, lights, beams, blurred dots, coins, stones and grain. Each
 * subject is modelled once but can be placed several times with another size, turn and blur.
 */
import { beamsFrom, bokeh, grain, lightUp, set } from '../studio/backdrops.ts';
import type { Subject } from '../studio/gift.ts';
import { place } from '../studio/places.ts';
import type { Scene } from '../studio/scene.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { amethyst, diamond, type Stone, topaz } from '../studio/stones.ts';
import { addCoin, addDiamond } from '../subjects/money.ts';

/**
 * Returns a factory, so nothing is built until it is called. The stage is built and fitted before
 * the 40 spots are chosen, and `pose` reuses those spots at each time `t`, so the twinkling stays
 * in place.
 */
const jewel = (stone: Stone) => (): Subject => {
  const stage = new Stage({ width: 340, height: 300, view: 2.1 });
  addDiamond(stage, stone, place());
  stage.build().fit(0.05);
  const spots = onStones(stage, 40);
  return { stage, finish: { exposure: 1.15, glow: 1.4 }, pose: (t) => twinkle(stage, spots, t) };
};

/**
 * `x` and `y` are turns of the coin, not positions; the three subjects below differ only in this
 * view.
 */
const coin = (x: number, y: number) => (): Subject => {
  const stage = new Stage({ width: 180, height: 180, view: 2.2 });
  addCoin(stage, place(0, 0, 0, { turn: [x, y, 0] }));
  return { stage: stage.build().fit(0.04), finish: { exposure: 1.1 } };
};

/** Diamonds and coins at the right. The left and the middle are free for text. */
export default {
  width: 1080,
  height: 480,
  subjects: {
    clear: jewel(diamond),
    blue: jewel(topaz),
    violet: jewel(amethyst),
    facing: coin(-14, 18),
    leaning: coin(-52, -12),
    edge: coin(-30, 62),
  },
  paint: (canvas, { clear, blue, violet, facing, leaning, edge }) => {
    const night = canvas.createLinearGradient(0, 0, 1080, 480);
    night.addColorStop(0, '#041c3c');
    night.addColorStop(0.5, '#06406a');
    night.addColorStop(1, '#0a7a8c');
    canvas.fillStyle = night;
    canvas.fillRect(0, 0, 1080, 480);
    lightUp(canvas, { x: 850, y: 200, radius: 520, color: '#3cd8ff', power: 0.7 });
    lightUp(canvas, { x: 850, y: 380, radius: 300, color: '#ffc04a', power: 0.55 });
    lightUp(canvas, { x: 40, y: 0, radius: 420, color: '#3c3cff', power: 0.5 });
    beamsFrom(canvas, { x: 850, y: 200, radius: 900, color: '#c8f4ff', count: 22, power: 0.32, soft: 9, seed: 8 });
    bokeh(canvas, {
      count: 46,
      area: [0, 0, 1080, 480],
      colors: ['#7ae8ff', '#8ab0ff', '#ffe08a'],
      size: [5, 42],
      power: 0.28,
    });
    // Maps the names in the table to the pictures, so a new kind of coin must be added here too.
    const coins = { facing, leaning, edge };
    // Kind, position, height, turn and blur, listed from back to front. The first rows are
    // strongly blurred and the last ones sharp, so near coins cover distant ones.
    for (const [kind, x, y, tall, lean, blur] of [
      ['edge', 40, 400, 130, 20, 7],
      ['facing', 548, 66, 62, 10, 3],
      ['edge', 655, 150, 74, -20, 1.6],
      ['leaning', 1020, 80, 84, 24, 1.6],
      ['facing', 640, 420, 120, -12, 0.6],
      ['leaning', 730, 440, 130, 4, 0],
      ['facing', 1030, 400, 140, 14, 0],
      ['leaning', 940, 450, 140, -8, 0],
      ['edge', 830, 456, 130, 30, 0],
      ['facing', 740, 350, 120, 8, 0],
      ['leaning', 990, 310, 110, 16, 0],
    ] as const) {
      // Only the first four rows exceed a blur of 1 and are shaded, which sets them back further.
      set(canvas, coins[kind]!, { x, y, tall, turn: lean, blur, shade: blur > 1 ? 0.12 : 0 });
    }
    // The stones follow the coins and so lie on top of them. The blue one is used twice, at
    // different sizes and opposite turns, so that the repetition is less obvious.
    set(canvas, violet!, { x: 730, y: 240, tall: 128, turn: -14, blur: 0.5 });
    set(canvas, clear!, { x: 868, y: 205, tall: 260, turn: 5 });
    set(canvas, blue!, { x: 965, y: 385, tall: 130, turn: 16 });
    set(canvas, blue!, { x: 800, y: 410, tall: 105, turn: -18 });
    grain(canvas);
  },
} satisfies Scene;
