import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { ball, ring, surface, tinted, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { around, band, beads, blade, framed, frameStage, hoop, roomFor, sides } from '../subjects/portrait.ts';

const bronze: Look = {
  color: '#f0986a',
  metalness: 0.99,
  roughness: 0.24,
  emissive: '#7a2c0c',
  emissiveIntensity: 0.25,
};
/** Old bronze turns green where no hand polishes it. */
const aged: Look = { color: '#ffffff', metalness: 0.85, roughness: 0.24, emissive: '#ffffff', emissiveIntensity: 0.1 };
const teal = enamel('#0a5a64');
const satin: Look = {
  color: '#0c8a9c',
  metalness: 0.4,
  roughness: 0.34,
  clearcoat: 0.4,
  emissive: '#0a6a7c',
  emissiveIntensity: 0.2,
};

/** A wreath of bronze with the green of age, open above, tied by the ribbon of a medal. */
export default function bronzeLaurel(): Subject {
  const stage = frameStage(undefined, 210);
  band(stage, teal, 0.65, 0.735, 0.03);
  hoop(stage, bronze, 0.643, 0.023, 0.02);
  hoop(stage, bronze, 0.735, 0.018, 0.01);
  beads(stage, bronze, 0.69, { count: 48, size: 0.014, z: 0.035 });
  const shape = blade(0.26, {
    bend: 0.14,
    ridge: 0.5,
    thick: 0.12,
    arch: 0.1,
    barbs: 5,
    deep: 0.03,
    slant: 0.35,
    around: 60,
    along: 50,
  });
  const [root, tip] = [new Color('#14988a'), new Color('#ffac78')];
  const old = tinted(shape.clone(), (at) => root.clone().lerp(tip, ease(0.3, 0.85, at.y)));
  for (const side of sides) {
    for (let i = 0; i < 8; i++) {
      const angle = 158 - i * 17.5;
      const long = (0.4 - i * 0.02) * (1 - 0.12 * (i % 2));
      const size = Math.min(long, roomFor(angle, 0.74, -40) * 0.98);
      stage.add(aged, old, within(side, around(angle, 0.74, 0, { lean: -36, tilt: 8, size: [long, size, 0.24] })));
      stage.add(
        bronze,
        shape,
        within(side, around(angle + 7, 0.735, 0.07, { lean: -68, tilt: 14, size: [long * 0.85, long * 0.8, 0.2] })),
      );
      if (i % 2) stage.add(bronze, ball(0.034, 18), within(side, around(angle - 5, 0.8, 0.11)));
    }
    // The ribbon falls in folds and ends in a notch.
    const end = surface(8, 60, (u, v) => {
      const x = 0.1 + (0.58 - 0.06 * (1 - Math.abs(2 * u - 1))) * v;
      const fold = Math.sin(v * 13);
      return [x, -0.84 - 0.04 * v + 0.022 * fold + (u - 0.5) * 0.125, 0.1 + 0.045 * Math.cos(v * 13)];
    });
    stage.add(satin, end, side);
  }
  // The medal.
  const medal = place(0, -0.79, 0.24);
  stage.add(
    bronze,
    turned([
      [0.001, 0.05],
      [0.13, 0.045],
      [0.15, 0.03],
      [0.17, 0],
    ]),
    within(medal, place(0, 0, 0, { turn: [90, 0, 0] })),
  );
  stage.add(bronze, ring(0.165, 0.022, 80), medal);
  stage.add(teal, ring(0.125, 0.014, 80), within(medal, place(0, 0, 0.045)));
  stage.add(bronze, star(5, 0.45, 0.35), within(medal, place(0, 0, 0.05, { size: 0.105 })));
  return framed(stage);
}
