import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { setStone } from '../studio/settings.ts';
import { rod } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { arc, around, band, beads, framed, frameStage, hoop, polar } from '../subjects/portrait.ts';

const night = enamel('#1c14a8');
const bright: Look = { ...gold, color: '#ffd668', emissive: '#c07408', emissiveIntensity: 0.5 };

/** The stars of the picture: angle, distance, size. */
const stars = [
  [4, 0.82, 0.11],
  [22, 0.9, 0.14],
  [45, 0.99, 0.3],
  [69, 0.88, 0.14],
  [88, 0.84, 0.12],
  [108, 0.82, 0.09],
] as const;

/** A crescent around the night sky, opposite a picture of stars. */
export default function constellation(): Subject {
  const stage = frameStage();
  band(stage, night, 0.64, 0.745, 0.035);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.745, 0.018, 0.01);
  beads(stage, warmGold, 0.695, { count: 30, size: 0.012, z: 0.04, from: 0, to: 120 });
  // It is widest where the corner leaves it room.
  const thick = (t: number) => 0.045 * Math.sin(Math.PI * t) ** 0.6 + 0.1 * Math.sin(Math.PI * t) ** 4 + 0.004;
  stage.add(
    warmGold,
    arc(
      128,
      322,
      (t) => 0.735 + thick(t) * 1.02,
      (t) => [thick(t), thick(t) * 0.6],
    ),
  );
  for (const [angle, size] of [
    [225, 0.09],
    [203, 0.058],
    [247, 0.058],
    [185, 0.036],
    [265, 0.036],
  ] as const) {
    setStone(
      stage,
      size > 0.08 ? grandCut : roundCut,
      size > 0.04 && size < 0.05 ? diamond : sapphire,
      around(angle, 0.85 + size * 0.35, 0.075, { size }),
      { rim: 0.2 },
    );
  }
  stage.add(
    gold,
    rod(
      stars.map(([angle, away]) => polar(angle, away, 0.02)),
      0.008,
      { along: 80, around: 8 },
    ),
  );
  for (const [angle, away, size] of stars) {
    stage.add(bright, star(4, 0.3, 0.3), around(angle, away, 0.05, { lean: -angle, size }));
    if (size > 0.12)
      stage.add(gold, star(4, 0.4, 0.2), around(angle, away, 0.03, { lean: 45 - angle, size: size * 0.55 }));
    if (size > 0.2) {
      setStone(stage, grandCut, diamond, around(angle, away, 0.13, { size: size * 0.22 }), { rim: 0.2, claws: 4 });
    }
  }
  const spots = stars.map(([angle, away, size], i) => ({
    at: polar(angle, away, 0.1),
    size: 16 + size * 120,
    phase: i * 0.23,
  }));
  return framed(stage, { glow: 1.2 }, spots);
}
