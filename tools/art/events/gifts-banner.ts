/*
 * Paints a wide banner from finished gift pictures. `gifts` names the pictures needed, and `paint`
 * looks them up by the same names, so a name used there must be in the list. Painting runs from
 * back to front: gradient, lights, beams, blurred dots, gifts and grain.
 */
import { beamsFrom, bokeh, grain, lightUp, set } from '../studio/backdrops.ts';
import type { Scene } from '../studio/scene.ts';

/** Gifts at the right. The left and the middle are free for text. */
export default {
  width: 1080,
  height: 480,
  gifts: ['rose', 'heart', 'crown', 'trophy', 'bear', 'ring', 'meteor', 'spark', 'clover'],
  paint: (canvas, gifts) => {
    const night = canvas.createLinearGradient(0, 0, 1080, 480);
    night.addColorStop(0, '#2a0a5c');
    night.addColorStop(0.5, '#5a1296');
    night.addColorStop(1, '#b01c8c');
    canvas.fillStyle = night;
    canvas.fillRect(0, 0, 1080, 480);
    // The two warm lights and the beams share x = 850, where the bear stands, so the glow appears
    // to come from behind the group.
    lightUp(canvas, { x: 850, y: 210, radius: 520, color: '#ff5ac0', power: 0.75 });
    lightUp(canvas, { x: 850, y: 250, radius: 260, color: '#ffd08a', power: 0.6 });
    lightUp(canvas, { x: 60, y: 470, radius: 420, color: '#5a3cff', power: 0.6 });
    beamsFrom(canvas, { x: 850, y: 250, radius: 900, color: '#ffd8f0', count: 22, power: 0.34, soft: 9 });
    bokeh(canvas, {
      count: 46,
      area: [0, 0, 1080, 480],
      colors: ['#ff8ad8', '#b88aff', '#ffd08a'],
      size: [5, 42],
      power: 0.3,
    });
    // Later gifts cover earlier ones. Blur falls from 7 to 0 along this order, which gives depth,
    // so a moved line should also get a matching blur.
    set(canvas, gifts.clover!, { x: 46, y: 420, tall: 170, turn: -18, blur: 7, shade: 0.15 });
    set(canvas, gifts.spark!, { x: 500, y: 60, tall: 84, turn: 12, blur: 4, shade: 0.1 });
    set(canvas, gifts.meteor!, { x: 640, y: 108, tall: 130, blur: 2 });
    set(canvas, gifts.trophy!, { x: 972, y: 170, tall: 240, turn: 7, blur: 0.8, shade: 0.12 });
    set(canvas, gifts.rose!, { x: 700, y: 270, tall: 250, turn: -14, blur: 0.6, shade: 0.08 });
    set(canvas, gifts.bear!, { x: 850, y: 226, tall: 300 });
    set(canvas, gifts.crown!, { x: 745, y: 385, tall: 170, turn: -6 });
    set(canvas, gifts.heart!, { x: 968, y: 372, tall: 190, turn: 10 });
    set(canvas, gifts.ring!, { x: 858, y: 420, tall: 130, turn: -4 });
    // Comes last so that the grain lies over the gifts as well as the background.
    grain(canvas);
  },
} satisfies Scene;
