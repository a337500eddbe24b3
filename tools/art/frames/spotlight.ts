import { Color, Shape } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, plate, ring, rod, tinted, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { around, band, framed, frameStage, hoop } from '../subjects/portrait.ts';

const red = enamel('#c00c38');
const dark = candy('#2c1450', '#c0a0ff');
const inside = candy('#34186c', '#ffd890');
const shining = lit('#ffffff', 1.5);
const glowing = lit('#ffffff', 2);
const bright: Look = {
  color: '#ffdc7c',
  metalness: 0.99,
  roughness: 0.3,
  emissive: '#d08c14',
  emissiveIntensity: 0.6,
};

const [amber, white] = [new Color('#ff8a14'), new Color('#fff6d8')];
/** Half a ball of glass; its wire shines through the middle. */
const bulb = tinted(ball(1, 28), (_, facing) => amber.clone().lerp(white, ease(0.45, 1, facing.z)));

/** The lamp of a theatre, one unit from its middle to the rim of its glass; it looks along z. */
function addLamp(stage: Stage): void {
  stage.add(
    dark,
    turned([
      [0.001, -1.4],
      [0.6, -1.35],
      [0.86, -1.1],
      [0.9, -0.4],
      [1.04, 0],
      [0.96, 0.02],
    ]),
    place(0, 0, 0, { turn: [90, 0, 0] }),
  );
  for (const [z, radius, thick] of [
    [0.02, 1.02, 0.09],
    [-0.5, 0.92, 0.05],
    [-1.05, 0.9, 0.06],
  ] as const)
    stage.add(gold, ring(radius, thick, 80), place(0, 0, z));
  const lens = tinted(ball(0.96, 60), (at) => amber.clone().lerp(white, ease(1, 0.35, Math.hypot(at.x, at.y))));
  stage.add(shining, lens, place(0, 0, 0, { size: [1, 1, 0.3] }));
  const fork: Point[] = Array.from({ length: 13 }, (_, i) => {
    const angle = (i / 12) * (turn / 2);
    return [Math.cos(angle) * 1.2, Math.sin(angle) * 1.2, -0.9];
  });
  stage.add(gold, rod(fork, 0.1));
  // Four doors stand open around the glass and shape its light.
  for (let i = 0; i < 4; i++) {
    const door = within(place(0, 0, 0, { turn: [0, 0, i * 90] }), place(0, 1.04, 0.04, { turn: [48, 0, 0] }));
    const outline = new Shape()
      .moveTo(-0.62, 0)
      .lineTo(0.62, 0)
      .lineTo(0.94, 0.9)
      .lineTo(-0.94, 0.9)
      .closePath() as Shape;
    stage.add(gold, plate(outline, 0.05, 0.05), door);
    stage.add(inside, plate(outline, 0.1, 0.03), within(door, place(0, 0.05, 0, { size: [0.88, 0.88, 1] })));
  }
}

/** The lamp's middle. */
const [lampX, lampY] = [-0.69, 0.69];

/** Its light fans out over the ring on both sides. */
function beam(x: number, y: number): Point {
  const [along, beside] = [(x - lampX - y + lampY) * Math.SQRT1_2, (x - lampX + y - lampY) * Math.SQRT1_2];
  const wide = 0.16 + 1.5 * along;
  const power =
    along > 0
      ? ease(0.26, 0.36, along) *
        Math.exp(-((beside / wide) ** 4)) *
        0.8 *
        ease(0.8, 0.2, along) *
        ease(0.92, 0.86, Math.hypot(x, y))
      : 0;
  return [power, 0.76 * power, 0.3 * power];
}

/** Bulbs are set into the ring of a stage; a lamp shines on whoever stands there, and a star waits opposite. */
export default function spotlight(): Subject {
  const stage = frameStage(undefined, 220);
  band(stage, red, 0.65, 0.865, 0.05);
  hoop(stage, gold, 0.645, 0.026, 0.03);
  hoop(stage, gold, 0.875, 0.034, 0.01);
  for (let i = 0; i < 20; i++) {
    const angle = i * 18;
    if (Math.abs(angle - 315) < 17 || Math.abs(angle - 135) < 25) continue;
    const socket = around(angle, 0.762, 0.045);
    stage.add(warmGold, ring(0.062, 0.018, 50), socket);
    stage.add(glowing, bulb, within(socket, place(0, 0, 0.01, { size: [0.056, 0.056, 0.05] })));
    stage.add(gold, ball(0.018, 14), around(angle + 9, 0.762, 0.055));
  }
  addLamp(stage.at(place(lampX, lampY, 0.34, { turn: [0, 20, -45], size: 0.19 })));
  const sign = around(135, 0.9, 0.22, { lean: 215 });
  // A raised star on a darker one, which is its bevelled edge.
  stage.add(gold, star(5, 0.5, 0.2), within(sign, place(0, 0, 0, { size: 0.355 })));
  stage.add(bright, star(5, 0.5, 0.42), within(sign, place(0, 0, 0.04, { size: 0.285 })));
  return framed(stage, { glow: 1.1, light: beam });
}
