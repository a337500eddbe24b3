import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { citrine } from '../studio/stones.ts';
import { around, band, beads, blade, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const bronze: Look = {
  color: '#f2a06a',
  metalness: 0.99,
  roughness: 0.24,
  emissive: '#7a2c0c',
  emissiveIntensity: 0.25,
};
const dark: Look = { color: '#c8703c', metalness: 0.99, roughness: 0.3 };
const brown = enamel('#4a1a0c');

/** A wreath that stays open above. */
export default function bronzeLaurel(): Subject {
  const stage = frameStage();
  band(stage, brown, 0.65, 0.735, 0.03);
  hoop(stage, bronze, 0.645, 0.025, 0.02);
  hoop(stage, dark, 0.735, 0.02, 0.01);
  beads(stage, bronze, 0.69, { count: 60, size: 0.013, z: 0.035 });
  const shape = blade(0.32, { bend: 0.16, ridge: 0.45 });
  for (const side of sides) {
    for (let i = 0; i < 11; i++) {
      const angle = 168 - i * 13.6;
      const size = 0.235 - i * 0.004;
      stage.add(bronze, shape, within(side, around(angle, 0.755, 0.04, { lean: -44, tilt: 12, size })));
      stage.add(dark, shape, within(side, around(angle + 5, 0.74, 0.065, { lean: -92, tilt: 18, size: size * 0.76 })));
      if (i % 2) stage.add(bronze, ball(0.024, 14), within(side, around(angle - 4, 0.8, 0.1)));
    }
  }
  setStone(stage, roundCut, citrine, place(0, -0.78, 0.13, { size: 0.085 }), { metal: bronze, rim: 0.2, beads: true });
  return framed(stage);
}
