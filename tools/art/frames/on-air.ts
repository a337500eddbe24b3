/*
 * Assembles a ring with a headband, two ear cups, a row of light tubes and a small microphone. The
 * lamps share the look `glass`, which glows white, and get their colours through `tinted`. The
 * palette colours are shared constants, so they are cloned before `lerp` changes them. The
 * microphone is modelled in its own larger units and scaled down when it is placed; `shell` and
 * `edge` keep its body, ribs and rims on one rounded form.
 */
import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, gold, type Look } from '../studio/looks.ts';
import { clamp, ease, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, cushion, ring, rod, surface, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { arc, around, band, coldSilver, framed, frameStage, hoop, roomFor, sides } from '../subjects/portrait.ts';

const violet = candy('#5a1ce0', '#d8c0ff');
const leather: Look = { color: '#2c1458', metalness: 0, roughness: 0.42, specularColor: '#b8a0ff', clearcoat: 0.3 };
const black: Look = { color: '#140a28', metalness: 0.4, roughness: 0.3, clearcoat: 1, clearcoatRoughness: 0.05 };
const chrome: Look = { ...coldSilver, color: '#f4f2fc', roughness: 0.12 };
/** Bright, so that the ribs of the microphone stay visible at small sizes. */
const bright: Look = { ...gold, color: '#ffe290', metalness: 0.99, emissive: '#c8861c', emissiveIntensity: 0.5 };
/** Glass lamps that glow in the colours of their corners and reflect the studio. */
const glass: Look = {
  color: '#0c0418',
  metalness: 0,
  roughness: 0.2,
  clearcoat: 1,
  clearcoatRoughness: 0.04,
  emissive: '#ffffff',
  emissiveIntensity: 1.7,
};

const [calm, loud, peak, hot] = ['#5a30ff', '#f02cf0', '#ff3468', '#ffe8f0'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
  Color,
];
/**
 * Three sine waves of different speeds imitate a voice and give the same result in each build.
 * Their sum could go from -0.3 to 1.14, so it is clamped to 0.14 to 1. At t = 0 it is about 0.79.
 */
const loudness = (t: number) =>
  clamp(0.42 + 0.3 * Math.sin(t * 23) + 0.22 * Math.sin(t * 41 + 1) + 0.2 * Math.sin(t * 9 + 2), 0.14, 1);

/** A tube of light. Its length shows the volume of a voice. */
function addTube(stage: Stage, angle: number, long: number): void {
  const tube = rod(
    [
      [0, 0, 0],
      [0, long, 0],
    ],
    0.025,
    { along: 14, around: 16 },
  );
  // The colour depends on the absolute height, not on the share of the tube: a tube of 0.1 ends
  // before `loud` is reached at 0.13, and only longer ones turn towards `peak`. Where the normal
  // faces z, the front gets a lighter streak.
  const lamp = tinted(tube, ({ y }, { z }) =>
    calm
      .clone()
      .lerp(loud, ease(0.02, 0.13, y))
      .lerp(peak, ease(0.13, 0.26, y))
      .lerp(hot, 0.5 * ease(0.9, 1, z))
      .multiplyScalar(0.62),
  );
  stage.add(glass, lamp, around(angle, 0.782, 0.06));
  stage.add(gold, ring(0.029, 0.009, 20), within(around(angle, 0.778, 0.06), place(0, 0, 0, { turn: [90, 0, 0] })));
}

/** A vintage radio microphone with golden ribs. It is two units high and faces z. */
function addMicrophone(stage: Stage): void {
  // A point on the surface of the capsule.
  const shell = (x: number, y: number, grow = 1): Point => {
    // Falls from 1 in the middle to 0 at the outline. Beyond that it is negative, and a negative
    // base with the power 0.45 would give NaN, hence the `max` below. In the middle the depth is
    // 0.42.
    const rest = 1 - (Math.abs(x) / 0.64) ** 2.6 - (Math.abs(y) / 0.98) ** 3;
    return [x * grow, y * grow, 0.42 * Math.max(0, rest) ** 0.45 * grow];
  };
  const edge = (grow: number, z: number) =>
    Array.from({ length: 64 }, (_, i): Point => {
      const angle = (i / 64) * turn;
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      // Powers below 1 make the ellipse fuller towards its corners. They need a positive base, so
      // the sign is taken off and put back.
      return [
        0.64 * grow * Math.sign(cos) * Math.abs(cos) ** 0.74,
        0.98 * grow * Math.sign(sin) * Math.abs(sin) ** 0.7,
        z,
      ];
    });
  stage.add(
    black,
    surface(40, 40, (u, v) => {
      // The body stops at 0.97 of the outline and is shrunk by 0.95, so that it stays behind the
      // ribs.
      const [angle, away] = [u * turn, v * 0.97];
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      return shell(
        0.64 * away * Math.sign(cos) * Math.abs(cos) ** 0.74,
        0.98 * away * Math.sign(sin) * Math.abs(sin) ** 0.7,
        0.95,
      );
    }),
  );
  for (const x of [-0.44, -0.27, -0.09, 0.09, 0.27, 0.44]) {
    // Half the height of the rib, just short of the outline: at x = 0.44 it is about 0.83, while
    // the capsule ends at about 0.84.
    const high = 0.95 * (1 - (Math.abs(x) / 0.66) ** 2.7) ** (1 / 3);
    const rib = Array.from({ length: 21 }, (_, i) => shell(x, (i / 10 - 1) * high));
    stage.add(bright, rod(rib, 0.058, { along: 40 }));
  }
  stage.add(bright, rod(edge(1, 0), 0.1, { along: 150, closed: true }));
  stage.add(chrome, rod(edge(1.09, -0.06), 0.05, { along: 150, closed: true }));
  // The belt around the middle, with a lamp that shows that the microphone is on.
  const belt = Array.from({ length: 25 }, (_, i) => shell((i / 12 - 1) * 0.63, 0, 1.04));
  // The three bands reuse the points of `belt` and replace only y, so they run parallel. The
  // thickness also picks the look: 0.1 gives violet, 0.05 gold.
  for (const [y, thick] of [
    [-0.1, 0.05],
    [0.1, 0.05],
    [0, 0.1],
  ] as const)
    stage.add(
      thick > 0.08 ? violet : gold,
      rod(
        belt.map(([x, , z]): Point => [x, y, z]),
        thick,
        { along: 50 },
      ),
    );
  stage.add(gold, ring(0.15, 0.045, 40), place(0, 0, 0.56));
  stage.add(
    glass,
    tinted(ball(0.14, 24), (_, { z }) => peak.clone().lerp(hot, ease(0.75, 1, z))),
    place(0, 0, 0.53),
  );
  // The fork that holds the capsule.
  const fork = Array.from({ length: 21 }, (_, i): Point => {
    const angle = (i / 20) * (turn / 2);
    return [Math.cos(angle) * 0.86, -0.25 - Math.sin(angle) * 1.02, -0.1];
  });
  stage.add(chrome, rod(fork, 0.07));
  for (const x of [-0.84, 0.84]) stage.add(gold, ball(0.13, 20), place(x, -0.22, -0.08));
}

/** A frame for streamers: headphones, a microphone, and the voice as bars of light. */
export default function onAirFrame(): Subject {
  const stage = frameStage(dayLight, 230);
  band(stage, black, 0.64, 0.75, 0.045);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.757, 0.018, 0.02);
  // Small lamps around the portrait.
  const dot = ball(0.013, 12);
  for (let i = 0; i < 60; i++) {
    const angle = i * 6 + 3;
    // The cosine leads from `calm` at the top to `loud` at the bottom and back, so the colours
    // meet without a jump.
    const color = calm.clone().lerp(loud, 0.5 - 0.5 * Math.cos((angle / 360) * turn));
    stage.add(
      glass,
      tinted(dot.clone(), () => color),
      around(angle, 0.698, 0.045),
    );
  }
  const bow = (look: Look, away: number, half: [number, number], z: number, open = 80) =>
    stage.add(
      look,
      arc(
        -open,
        open,
        () => away,
        () => half,
        140,
      ),
      place(0, 0, z),
    );
  // The headband: leather inside, a violet shell outside, and golden wires in between.
  bow(leather, 0.812, [0.046, 0.1], 0.06, 64);
  bow(violet, 0.875, [0.048, 0.1], 0.06);
  bow(gold, 0.843, [0.013, 0.02], 0.155);
  bow(gold, 0.925, [0.014, 0.05], 0.06);
  for (const side of sides) {
    const cup = within(side, place(0.815, 0.02, 0.08));
    stage.add(leather, cushion(0.22, 0.6, 0.36, 0.8), within(cup, place(-0.075, 0, 0.02)));
    stage.add(violet, cushion(0.25, 0.54, 0.44, 0.85), within(cup, place(0.035, 0, 0.04)));
    // Stretches the ring of 0.125 to about 0.078 by 0.188. The dark ball uses the same factors,
    // 0.62 and 1.5, so that it fits inside.
    const oval = (size: number) => place(0.035, 0, 0.25, { size: [size * 0.62, size * 1.5, 1] });
    stage.add(gold, ring(0.125, 0.02, 60), within(cup, oval(1)));
    stage.add(black, ball(0.118, 30), within(cup, place(0.035, 0, 0.235, { size: [0.62, 1.5, 0.25] })));
    // Three sound waves as golden inlays.
    for (const [i, long] of [0.05, 0.1, 0.05].entries())
      stage.add(gold, cushion(0.017, long * 1.5, 0.03, 0.5), within(cup, place(0.009 + i * 0.026, 0, 0.27)));
    stage.add(gold, cushion(0.11, 0.2, 0.2, 0.5), within(cup, place(0.02, 0.3, 0.1)));
    stage.add(chrome, cushion(0.05, 0.13, 0.24, 0.5), within(cup, place(0.02, 0.3, 0.1)));
  }
  for (let i = 0; i < 19; i++) {
    const angle = 158 + i * 5;
    // The tubes stand from 158 to 248 degrees. Where `roomFor` allows less than the loudness asks
    // for, the smaller value wins.
    addTube(stage, angle, Math.min(0.3 * loudness(i / 18), roomFor(angle, 0.79, 0, 0.05)));
  }
  addMicrophone(stage.at(place(0.7, -0.66, 0.3, { turn: [0, -14, 24], size: 0.262 })));
  return framed(stage, { glow: 1.1 }, [], 0.94);
}
