/*
 * Models a crescent moon that carries a starry dome, circled by an orbit with planets and
 * accompanied by a dragon. One arc function supplies the curve for the hull, its trim lines and
 * its row of stones, so these stay parallel when the centre or the stretch changes. The dome, its
 * ribs and its stars share a second centre at [-0.1, 1.16], written out in each place. Parts are
 * added to one stage, which is built after the last of them, and the pose then makes three fixed
 * spots twinkle.
 */
import { Color, DoubleSide, TorusGeometry } from 'three';
import { grandCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { blend } from '../studio/locks.ts';
import { type Look, lit } from '../studio/looks.ts';
import { ease, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, ring, rod } from '../studio/shapes.ts';
import { twinkle } from '../studio/stars.ts';
import { sapphire } from '../studio/stones.ts';
import { pool } from '../studio/wheels.ts';
import { addBeast, celestialCoat } from './dragons.ts';
import { finish, lacquered, night, polished, showroom } from './kit.ts';

const trim = polished('#ffdc94', 0.14).look;
const pearl = lacquered('#dcecff', 0.6, 0.22).look;
const blue = lacquered('#1238c8', 0.85, 0.22).look;
const hull: Look = { ...pearl, color: '#ffffff', metalness: 0.35, emissive: '#a8ccff', emissiveIntensity: 0.3 };
/**
 * The map returns an array of unknown length, so the cast tells the compiler that there are three
 * colours to unpack.
 */
const [white, azure, deep] = ['#f4faff', '#4a9cff', '#0c28a8'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
];
const dome: Look = { color: '#0c2464', metalness: 0.5, roughness: 0.06, clearcoat: 1, side: DoubleSide };

/** A floating crescent moon with an orbit instead of wheels. */
export function moonship(): Subject {
  const stage = showroom({ light: night('#5ab8ff'), wide: 6.3, below: 0.3 });
  const [middle, radius] = [2.42, 1.72];
  // Samples 25 points between two angles in degrees, on an ellipse that is 1.28 times as wide as
  // it is high. Negative angles lie below the centre: -90 with a distance of 1.72 gives y = 2.42 -
  // 1.72 = 0.7.
  const arc = (from: number, to: number, away: number, z = 0): Point[] =>
    Array.from({ length: 25 }, (_, i) => {
      const angle = ((from + ((to - from) * i) / 24) * turn) / 360;
      return [Math.cos(angle) * away * 1.28, middle + Math.sin(angle) * away, z];
    });
  // From -172 to -16 degrees the curve passes through the bottom, which leaves the crescent open
  // at the top for the dome.
  const moon = way(arc(-172, -16, radius));
  // The clamp keeps the sine from turning negative for t outside 0 to 1, since a negative number
  // to the power 0.8 is NaN.
  const thick = (t: number) => Math.sin(Math.PI * Math.min(1, Math.max(0, t))) ** 0.8;
  // Ignores the position along the moon and colours by the angle around it: azure in the middle,
  // white where the cosine is low and deep blue where it is high.
  const glaze = (_: number, angle: number) =>
    blend(blend(azure, white, ease(0.15, -0.75, Math.cos(angle))), deep, ease(0.1, 0.9, Math.cos(angle)));
  stage.add(
    hull,
    limb(moon, {
      up: [0, 0, 1],
      along: 160,
      around: 64,
      tint: glaze,
      // The added 0.01 keeps the tips from shrinking to nothing. Halfway along, the two sizes are
      // 0.41 and 0.73.
      size: (t) => [0.4 * thick(t) + 0.01, 0.72 * thick(t) + 0.01],
    }),
  );
  for (const [z, away] of [
    [0.52, 1.86],
    [0.66, 1.7],
  ] as const) {
    stage.add(
      trim,
      rod(arc(-150, -34, away, z), (t) => 0.03 * Math.sin(Math.PI * t) + 0.006, { along: 120 }),
    );
  }
  for (let i = 0; i < 11; i++) {
    // Picks 11 of the 25 points: i = 1 gives index 2, i = 5 gives 12 and i = 10 gives 24, the last
    // one. More stones need a smaller factor than 2.4, or the index runs past the end.
    const [x, y] = arc(-136, -48, 1.78)[Math.round(i * 2.4)]!;
    // The sixth stone is the middle one, so it alone gets the grand cut, the larger size and the
    // beads.
    setStone(
      stage,
      i === 5 ? grandCut : smallCut,
      sapphire,
      place(x, y, 0.66, { turn: [16, 0, 0], size: i === 5 ? 0.14 : 0.05 }),
      { metal: trim, plain: i !== 5, beads: i === 5 },
    );
  }
  // A dome with stars.
  stage.add(dome, ball(1, 64), place(-0.1, 1.16, 0, { size: [0.98, 0.72, 0.6] }));
  // The turn lays the ring flat, so its second size, 0.61, becomes the depth. It is slightly
  // larger than the dome's 0.6 and stays outside the glass.
  stage.add(trim, ring(1, 0.035), place(-0.1, 1.2, 0, { turn: [90, 0, 0], size: [0.99, 0.61, 1] }));
  for (const lean of [-48, 0, 48]) {
    // Half an arch from front to back: i = 0 starts at z = 0.61, i = 8 is the top and i = 16 ends
    // at z = -0.61. The lean tips the arch sideways.
    const rib = Array.from({ length: 17 }, (_, i): Point => {
      const angle = (i / 16) * (turn / 2);
      const slope = (lean * turn) / 360;
      return [
        -0.1 + Math.sin(slope) * 0.99 * Math.sin(angle),
        1.16 + Math.cos(slope) * 0.73 * Math.sin(angle),
        0.61 * Math.cos(angle),
      ];
    });
    stage.add(trim, rod(rib, 0.018, { along: 60 }));
  }
  // A fixed seed repeats the same stars on every run. The draws are used in order, so one more
  // draw in the loop shifts the stars after it.
  const dice = seeded(5);
  const star = lit('#e8f6ff', 4);
  for (let i = 0; i < 40; i++) {
    // The first angle stays between 0.27 and 2.87, where the sine is positive, so the stars lie on
    // the front half. The second, from 0.2 to 1.3, keeps them above the rim and short of the top.
    const [a, b] = [dice() * 2.6 + 0.27, dice() * 1.1 + 0.2];
    // Cubing the draw favours small stars: 0.5 adds only 0.0015 to the radius of 0.006, while a
    // draw near 1 adds almost 0.012.
    stage.add(
      star,
      ball(0.006 + 0.012 * dice() ** 3, 8),
      place(-0.1 + Math.cos(a) * Math.cos(b) * 0.985, 1.16 + Math.sin(b) * 0.725, Math.sin(a) * Math.cos(b) * 0.605),
    );
  }
  // The orbit with its planets.
  const orbit = place(0, 1.3, 0, { turn: [0, 0, 13] });
  // Squashes a unit ring into an ellipse and tips it almost flat. Nesting it in the orbit frame
  // then adds the 13 degree slant, so both tori share one path.
  const flat = place(0, 0, 0, { turn: [80, 0, 0], size: [2.55, 1.5, 1.5] });
  stage.add(trim, new TorusGeometry(1, 0.018, 12, 200), within(orbit, flat));
  stage.add(lit('#6cc4ff', 3.5), new TorusGeometry(1.06, 0.008, 8, 200), within(orbit, flat));
  for (const [angle, size, look] of [
    [1.2, 0.15, blue],
    [2.5, 0.1, trim],
    [0.35, 0.12, pearl],
    [4.1, 0.12, trim],
  ] as const) {
    stage.add(
      look,
      ball(size, 32),
      within(orbit, place(Math.cos(angle) * 2.55, -Math.sin(angle) * 0.26, Math.sin(angle) * 1.48)),
    );
  }
  addBeast(stage, {
    coat: celestialCoat,
    thick: 0.2,
    line: [
      [2.3, 2.05, 0],
      [2.22, 1.66, 0],
      [2.04, 1.24, 0],
      [1.62, 0.9, 0],
      [1, 0.66, 0],
      [0, 0.56, 0],
      [-1, 0.66, 0],
      [-1.66, 0.98, 0],
      [-2.1, 1.4, 0],
      [-2.36, 1.9, 0],
      [-2.3, 2.36, 0],
      [-1.96, 2.5, 0],
      [-1.8, 2.26, 0],
    ],
    head: { at: [2.3, 2.14, 0.02], size: 0.36, pitch: -4, long: 0.8, antlers: [1, 0.7, 1] },
    flames: 30,
  });
  // The dome's top is at 1.16 + 0.72 = 1.88, so the stone at 1.95 sits just on it.
  setStone(stage, roundCut, sapphire, place(-0.1, 1.95, 0, { size: 0.1 }), { metal: trim });
  stage.scene.add(pool(3.8, 1.6, '#3c9cff', 0.75));
  stage.build();
  // The spots belong to the stone on the dome, the large stone in the middle of the hull and the
  // dragon's tail. They are separate numbers and have to be moved with those parts.
  const spots = [
    { at: [-0.1, 1.98, 0.2] as Point, size: 46, phase: 0 },
    { at: [0, 0.64, 0.8] as Point, size: 50, phase: 0.02 },
    { at: [-2.3, 2.4, 0.1] as Point, size: 34, phase: 0.05 },
  ];
  return { stage, finish, pose: (t) => twinkle(stage, spots, t) };
}
