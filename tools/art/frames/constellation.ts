/*
 * Builds a night frame with a moon at the lower left and a constellation at the upper right.
 * Angles run clockwise from the top. The table of stars feeds the connecting line, the star shapes
 * and the sparkles, so moving a star there moves all of them together. The dust takes its sizes
 * and places from seeded dice.
 */
import { Color } from 'three';
import { grandCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { arc, around, band, framed, frameStage, hoop, polar } from '../subjects/portrait.ts';

const night: Look = { ...enamel('#ffffff'), emissive: '#ffffff', emissiveIntensity: 0.16 };
const [midnight, dusk, milk] = [new Color('#0c0a6c'), new Color('#5a1cd0'), new Color('#7a8cff')];
const bright: Look = { ...gold, color: '#ffd668', emissive: '#c07408', emissiveIntensity: 0.5 };

const dust = lit('#e8ecff', 1.4);

/** The stars of the constellation: angle, distance, size. */
const stars = [
  [4, 0.82, 0.11],
  [22, 0.9, 0.14],
  [45, 0.99, 0.3],
  [69, 0.88, 0.14],
  [88, 0.84, 0.12],
  [108, 0.82, 0.09],
] as const;

/** A crescent moon around the night sky, with a constellation on the opposite side. */
export default function constellation(): Subject {
  const stage = frameStage();
  // The Milky Way along the ring: glowing dust and diamonds of different sizes.
  band(stage, night, 0.64, 0.745, 0.035, 0, ({ x, y }) => {
    // Five clouds around the ring, slanted by the distance term. Cubing makes them patchy: a cloud
    // of 1 mixes in 0.35 of the milky colour, one of 0.5 only 0.04.
    const cloud = 0.5 + 0.5 * Math.sin(Math.atan2(x, y) * 5 + 9 * Math.hypot(x, y));
    return midnight
      .clone()
      .lerp(dusk, 0.5 + 0.35 * (x + y))
      .lerp(milk, 0.35 * cloud ** 3);
  });
  const dice = seeded(12);
  // Starts near the moon's upper tip, at 322 or -38 degrees, and ends at about 165. Each step
  // draws angle, size and distance in this order, and another order would give another sky.
  for (let i = 0; i < 54; i++) {
    const angle = -36 + i * 3.8 + 2 * dice();
    // The cube keeps most grains small: a draw of 0.5 gives 0.009 and becomes dust, while 0.8
    // gives 0.016 and becomes a diamond.
    const size = 0.007 + 0.017 * dice() ** 3;
    const away = 0.694 + 0.036 * (dice() * 2 - 1);
    if (size > 0.012) setStone(stage, smallCut, diamond, around(angle, away, 0.04, { size }), { plain: true });
    else stage.add(dust, ball(size, 10), around(angle, away, 0.04));
  }
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.745, 0.018, 0.01);
  // Widest in the corner, where there is space.
  const thick = (t: number) => 0.045 * Math.sin(Math.PI * t) ** 0.6 + 0.1 * Math.sin(Math.PI * t) ** 4 + 0.004;
  // The centre line moves outwards with the thickness, so the inner edge stays close to 0.735
  // while the outer edge swells. In the middle, at 225 degrees, the thickness is 0.149.
  stage.add(
    warmGold,
    arc(
      128,
      322,
      (t) => 0.735 + thick(t) * 1.02,
      (t) => [thick(t), thick(t) * 0.6],
    ),
  );
  // Diamonds along the moon's inner edge, larger towards its middle.
  for (let i = 0; i < 33; i++) {
    // The half step keeps the stones off the pointed tips. The start of 128 and the span of 194
    // below must match the moon's arc.
    const t = (i + 0.5) / 33;
    const size = 0.01 + 0.015 * Math.sin(Math.PI * t);
    const along = around(128 + 194 * t, 0.757 + 0.014 * Math.sin(Math.PI * t), 0.028 + 0.05 * Math.sin(Math.PI * t), {
      size,
    });
    setStone(stage, smallCut, diamond, along, { plain: true });
  }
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
      around(angle, 0.87 + size * 0.3, 0.08, { size }),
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
    // The lean cancels the turn around the ring, so every star stays upright.
    stage.add(bright, star(4, 0.3, 0.3), around(angle, away, 0.05, { lean: -angle, size }));
    // A second, smaller star behind, turned by 45 degrees, gives eight rays. A size of exactly
    // 0.12 doesn't get one.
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
