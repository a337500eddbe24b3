import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, porcelain } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ring, rod, surface } from '../studio/shapes.ts';
import { heart, heartLine } from '../studio/signs.ts';
import { diamond } from '../studio/stones.ts';
import { addBow } from '../subjects/bow.ts';
import { around, framed, frameStage, hoop, polar } from '../subjects/portrait.ts';

const red = candy('#f0103c', '#ffb0c0');
const pink = candy('#ff5a9c', '#ffe0ee');
const white: Look = { ...porcelain, emissive: '#ffe0e8', emissiveIntensity: 0.15 };
const satin: Look = {
  color: '#ff4c8c',
  metalness: 0.35,
  roughness: 0.32,
  clearcoat: 0.4,
  emissive: '#ff2a6a',
  emissiveIntensity: 0.15,
};
const shape = heart(0.8, 72);

/** The golden edge of a small heart. */
const rim = rod(
  Array.from({ length: 50 }, (_, i) => heartLine(i / 50, 1.07)),
  0.1,
  { along: 120, around: 8, closed: true },
);

/** A large heart, small ones that rise from it, and the ribbon that came with them. */
export default function kindHeart(): Subject {
  const stage = frameStage();
  // A ribbon is wound around the ring of pearl, and its bow sits opposite the heart.
  const round = 0.062;
  stage.add(white, ring(0.7, round, 200));
  for (let i = 0; i < 13; i++) {
    const wind = surface(8, 40, (u, v) => {
      const angle = i * (360 / 13) + v * 24 + u * 11;
      const around = (0.62 - v) * turn * 0.72;
      return polar(angle, 0.7 + (round + 0.008) * Math.sin(around), (round + 0.008) * Math.cos(around));
    });
    stage.add(satin, wind);
  }
  hoop(stage, gold, 0.641, 0.021, 0.05);
  addBow(stage.at(around(-45, 0.8, 0.14)), satin);
  setStone(stage, roundCut, diamond, around(-45, 0.8, 0.24, { size: 0.05 }), { rim: 0.24, beads: true });
  const large = around(135, 0.9, 0.2, { lean: -147 });
  stage.add(red, shape, within(large, place(0, 0, 0, { size: 0.245 })));
  stage.add(
    gold,
    rod(
      Array.from({ length: 60 }, (_, i) => heartLine(i / 60, 0.272, 0.015)),
      0.024,
      { along: 200, closed: true },
    ),
    within(large, place(0, -0.015, 0)),
  );
  for (const [i, [angle, away, size]] of (
    [
      [97, 0.85, 0.125],
      [74, 0.86, 0.1],
      [55, 0.85, 0.075],
      [39, 0.84, 0.055],
      [173, 0.86, 0.125],
      [196, 0.86, 0.1],
      [215, 0.85, 0.075],
      [231, 0.84, 0.055],
    ] as const
  ).entries()) {
    const at = around(angle, away, 0.12, { lean: -angle + (i % 2 ? 16 : -14), size });
    stage.add(i % 2 ? red : pink, shape, at);
    stage.add(gold, rim, at);
  }
  return framed(stage, { glow: 1.1 });
}
