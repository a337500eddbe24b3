import { grandCut, roundCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, ring, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, type Stone } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop } from '../subjects/portrait.ts';

/** Glows, because a darker stone would look too deep in its setting. */
const emerald: Stone = { color: '#62f5ae', depth: '#08b45e' };
const steel: Look = { color: '#d4dee4', metalness: 0.99, roughness: 0.2 };
const green = enamel('#047048');
/** Glows a little, because a large smooth ring would reflect the dark half of the studio. */
const door: Look = { color: '#ffdc90', metalness: 0.99, roughness: 0.2, emissive: '#a86c10', emissiveIntensity: 0.26 };

/** A point on the edge of the safe: a square with round corners. `grow` is half its side. */
function edge(t: number, grow: number, z = 0): Point {
  const [x, y] = [Math.sin(t * turn), Math.cos(t * turn)];
  const away = grow / (Math.abs(x) ** 7 + Math.abs(y) ** 7) ** (1 / 7);
  return [x * away, y * away, z];
}

/** The handle: five arms with heavy knobs, one unit long. */
function addHandle(stage: Stage): void {
  for (let i = 0; i < 5; i++) {
    const arm = place(0, 0, 0, { turn: [0, 0, i * 72] });
    const line: Point[] = [0.2, 0.5, 0.84].map((y) => [0, y, 0.12]);
    stage.add(
      steel,
      rod(line, (t) => 0.125 - 0.03 * t, { along: 30 }),
      arm,
    );
    stage.add(gold, ring(0.09, 0.05, 30), within(arm, place(0, 0.66, 0.12, { turn: [90, 0, 0] })));
    stage.add(gold, ball(0.19, 28), within(arm, place(0, 0.83, 0.14)));
  }
  setStone(stage, grandCut, emerald, place(0, 0, 0.24, { size: 0.29 }), { rim: 0.2, claws: 4 });
}

/** The round door of a vault around the portrait, with its bolts, hinges and handle. */
export default function donorVault(): Subject {
  const stage = frameStage(dayLight, 240);
  band(stage, door, 0.65, 0.82, 0.05);
  band(stage, green, 0.682, 0.782, 0.07);
  hoop(stage, gold, 0.68, 0.012, 0.06);
  hoop(stage, gold, 0.784, 0.012, 0.06);
  hoop(stage, gold, 0.643, 0.023, 0.03);
  hoop(stage, gold, 0.835, 0.036, 0);
  hoop(stage, steel, 0.808, 0.013, 0.045);
  for (let i = 0; i < 24; i++) {
    const angle = i * 15;
    if (Math.abs(angle - 135) < 14) continue;
    const large = i % 2 === 0;
    setStone(
      stage,
      large ? stepCut : roundCut,
      large ? emerald : diamond,
      around(angle, 0.732, 0.085, { size: large ? 0.07 : 0.03 }),
      large ? { rim: 0.18, claws: 4 } : { plain: true },
    );
  }
  // The front is curved, because a flat one would reflect a single lamp.
  stage.add(
    green,
    surface(240, 16, (u, v) => {
      const [x, y] = edge(-u, 0.93);
      const far = Math.hypot(x, y);
      const away = mix(0.8, far, v) / far;
      return [x * away, y * away, -0.06 + 0.3 * (far - 0.8) * Math.sin(v * Math.PI)];
    }),
  );
  for (const [look, grow, thick, z] of [
    [door, 0.925, 0.034, -0.02],
    [steel, 0.872, 0.012, 0],
  ] as const) {
    const line = Array.from({ length: 120 }, (_, i) => edge(i / 120, grow, z));
    stage.add(look, rod(line, thick, { along: 480, around: 14, closed: true }));
  }
  for (const angle of [45, 225, 315]) {
    setStone(stage, roundCut, diamond, around(angle, 1.03, 0.06, { size: 0.06 }), { rim: 0.24, beads: true });
  }
  // The hinges: two barrels on a pin, each with an arm around the door.
  for (const y of [-0.17, 0.17]) {
    const hinge = place(-0.905, y, 0.03);
    stage.add(door, cushion(0.11, 0.22, 0.13, 0.5), hinge);
    for (const end of [-0.085, 0.085])
      stage.add(gold, ring(0.054, 0.014, 40), within(hinge, place(0, end, 0, { turn: [90, 0, 0] })));
  }
  stage.add(steel, cushion(0.06, 0.72, 0.06, 0.6), place(-0.905, 0, 0));
  for (const y of [-0.36, 0.36]) stage.add(gold, ball(0.042, 20), place(-0.905, y, 0));
  addHandle(stage.at(place(0.695, -0.695, 0.2, { size: 0.27 })));
  return framed(stage, {}, [], 0.955);
}
