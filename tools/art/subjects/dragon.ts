import { type CatmullRomCurve3, Color, Matrix4, Vector3 } from 'three';
import { leaf } from '../studio/leaves.ts';
import { candy, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { type Course, ease, seeded } from '../studio/numbers.ts';
import { type Point, place, scroll, way } from '../studio/places.ts';
import { ball, limb, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const scaled: Look = {
  color: '#ffffff',
  metalness: 0.7,
  roughness: 0.24,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
  emissive: '#ffffff',
  emissiveIntensity: 0.06,
};
const ivory: Look = { color: '#fff2d8', metalness: 0.1, roughness: 0.2, clearcoat: 1 };
const mouth = candy('#8c0a24', '#ff9ab0');
const pupil = candy('#140804');
const iris = lit('#ffb01c', 2.6);

export interface Hide {
  back: Color;
  flank: Color;
  belly: Color;
  mane: [Color, Color];
}

/** A serpent's body: rows of scales that lie over one another, plates on its belly, flames along its back. */
export function addBody(
  stage: Stage,
  line: CatmullRomCurve3,
  half: Course,
  outwards: (at: Vector3) => Vector3,
  hide: Hide,
): void {
  const { back, flank, belly, mane } = hide;
  const length = line.getLength();
  const size = (t: number): [number, number] => [half(t), half(t)];
  stage.add(scaled, limb(line, { along: 260, around: 18, size, tint: () => flank.clone().multiplyScalar(0.5) }));
  const scale = leaf(
    [
      [0, -0.5, 0],
      [0, 0.1, 0.16],
      [0, 0.8, 0.06],
    ],
    (t) => 0.55 * Math.sin(Math.PI * (0.2 + 0.78 * t)) ** 0.6,
    { thick: 0.22, ridge: 0.3, along: 8, around: 12 },
  );
  const dice = seeded(3);
  const shades = [back, flank, flank.clone().lerp(belly, 0.35), belly].map((color) =>
    tinted(scale.clone(), (at) => color.clone().lerp(new Color('#ffc850'), ease(0.55, 0.85, at.y) * 0.5)),
  );
  const around = 13;
  let [way, row] = [0, 0];
  while (way < length) {
    const t = way / length;
    const radius = half(t);
    const middle = line.getPointAt(t);
    const forward = line.getTangentAt(t).negate();
    const out = outwards(middle);
    const side = new Vector3().crossVectors(forward, out).normalize();
    const up = new Vector3().crossVectors(side, forward);
    for (let i = 0; i < around; i++) {
      const angle = ((i + (row % 2) / 2) / around) * Math.PI * 2;
      const normal = up.clone().multiplyScalar(Math.cos(angle)).addScaledVector(side, Math.sin(angle));
      if (normal.z < -0.35) continue;
      const at = middle.clone().addScaledVector(normal, radius * 0.96);
      const across = new Vector3().crossVectors(forward, normal);
      const grow = radius * 0.62;
      const stand = new Matrix4()
        .makeBasis(across, forward, normal)
        .scale(new Vector3(grow, grow, grow))
        .setPosition(at);
      const facing = Math.cos(angle);
      const shade = facing > 0.55 ? 0 : facing > -0.35 ? (dice() < 0.25 ? 2 : 1) : 3;
      stage.add(scaled, shades[shade]!, stand);
    }
    way += radius * 0.62;
    row++;
  }
  const flame = tinted(
    leaf(
      scroll(0, 0, 90, 1, -60, { late: 1.3 }),
      (t) => 0.2 * (0.2 + 0.8 * Math.sin(Math.PI * (0.15 + 0.85 * t)) ** 0.9),
      { thick: 0.3, ridge: 0.4, along: 14, around: 12 },
    ),
    (at) => mane[0].clone().lerp(mane[1], ease(0.1, 0.9, at.y)),
  );
  const count = Math.round(length / 0.07);
  for (let i = 1; i < count; i++) {
    const t = i / count;
    const middle = line.getPointAt(t);
    const forward = line.getTangentAt(t);
    const out = outwards(middle);
    const up = out.clone().addScaledVector(forward, -out.dot(forward)).normalize();
    const grow = half(t) * 1.15;
    const stand = new Matrix4()
      .makeBasis(forward, up, new Vector3().crossVectors(forward, up))
      .scale(new Vector3(grow, grow, grow))
      .setPosition(middle.addScaledVector(up, half(t) * 0.85));
    stage.add(scaled, flame, stand);
  }
}

/** The head, about one unit long; it looks to the left, its neck ends on the origin. */
export function addHead(stage: Stage, at: Matrix4, { back, flank, belly, mane }: Hide): void {
  const there = stage.at(at);
  const body = (points: Point[], half: Course, flat: number, tint: (t: number, angle: number) => Color) =>
    there.add(
      scaled,
      limb(way(points), { up: [0, 1, 0.001], along: 40, around: 24, size: (t) => [half(t) * flat, half(t)], tint }),
    );
  const skin = (_: number, angle: number) => flank.clone().lerp(back, ease(-0.2, 0.8, Math.sin(angle)));
  // Skull and upper jaw.
  body(
    [
      [0.12, -0.04, 0],
      [-0.16, 0.06, 0],
      [-0.42, 0.02, 0],
      [-0.7, -0.01, 0],
      [-0.86, 0, 0],
    ],
    (t) => 0.25 - 0.1 * ease(0.2, 0.6, t) + 0.035 * ease(0.75, 0.95, t),
    0.92,
    skin,
  );
  // The lower jaw hangs open.
  body(
    [
      [0.06, -0.18, 0],
      [-0.2, -0.3, 0],
      [-0.46, -0.4, 0],
      [-0.68, -0.4, 0],
    ],
    (t) => 0.12 - 0.05 * t,
    1.25,
    (_, angle) => belly.clone().lerp(flank, ease(-0.3, 0.7, Math.sin(angle))),
  );
  there.add(mouth, ball(1, 24), place(-0.28, -0.19, 0, { turn: [0, 0, 16], size: [0.3, 0.1, 0.12] }));
  there.add(
    mouth,
    rod(
      [
        [-0.2, -0.24, 0],
        [-0.5, -0.3, 0],
        [-0.7, -0.24, 0],
        [-0.82, -0.3, 0],
      ],
      (t) => 0.05 * (1 - t) + 0.012,
    ),
    place(0, 0, 0.02),
  );
  const fang = rod(
    [
      [0, 0, 0],
      [0.01, -0.06, 0.01],
      [0.03, -0.13, 0],
    ],
    (t) => 0.028 * (1 - t) + 0.003,
    { along: 8, around: 8 },
  );
  for (let i = 0; i < 6; i++) {
    const long = [1.5, 0.8, 1, 0.8, 0.9, 0.7][i]!;
    there.add(ivory, fang, place(-0.8 + i * 0.095, -0.1 - (i > 2 ? 0.02 : 0), 0.11, { size: [1, long, 1] }));
    if (i < 5)
      there.add(
        ivory,
        fang,
        place(-0.66 + i * 0.09, -0.34 + i * 0.02, 0.09, { turn: [0, 0, 180], size: [1, i ? 0.7 : 1.2, 1] }),
      );
  }
  // Nose, brow and eye.
  there.add(warmGold, ball(1, 24), place(-0.82, 0.1, 0.06, { size: [0.1, 0.085, 0.1] }));
  there.add(pupil, ball(0.032, 12), place(-0.89, 0.1, 0.12));
  there.add(iris, ball(0.075, 24), place(-0.3, 0.11, 0.19, { size: [1.2, 0.9, 0.7] }));
  there.add(pupil, ball(0.034, 14), place(-0.325, 0.105, 0.235, { size: [0.6, 1.4, 0.6] }));
  there.add(
    gold,
    rod(
      [
        [-0.5, 0.12, 0.17],
        [-0.36, 0.22, 0.22],
        [-0.16, 0.24, 0.22],
        [0.06, 0.36, 0.14],
      ],
      (t) => 0.05 * Math.sin(Math.PI * (0.15 + 0.8 * t)) + 0.008,
    ),
    place(),
  );
  there.add(
    gold,
    rod(
      [
        [-0.86, 0.14, 0.03],
        [-0.62, 0.2, 0.04],
        [-0.4, 0.24, 0.04],
        [-0.2, 0.28, 0.02],
      ],
      (t) => 0.035 * Math.sin(Math.PI * (0.2 + 0.7 * t)) + 0.006,
    ),
    place(),
  );
  // Antlers.
  for (const z of [-0.08, 0.12]) {
    const antler: Point[] = [
      [-0.06, 0.24, z],
      [0.1, 0.48, z + 0.03],
      [0.34, 0.66, z + 0.04],
      [0.62, 0.7, z],
    ];
    there.add(
      ivory,
      rod(antler, (t) => 0.055 * (1 - t) ** 0.7 + 0.006, { around: 14 }),
    );
    there.add(
      ivory,
      rod(
        [
          [0.12, 0.5, z + 0.03],
          [0.14, 0.66, z + 0.03],
          [0.22, 0.8, z + 0.02],
        ],
        (t) => 0.034 * (1 - t) + 0.005,
        { along: 20 },
      ),
    );
  }
  // The mane blows back; whiskers and a beard.
  for (let i = 0; i < 17; i++) {
    const t = i / 16;
    const heading = 62 - 150 * t;
    const lock = leaf(
      scroll(0.04 + 0.08 * Math.sin(t * 3), 0.24 - 0.52 * t, heading, 0.56 - 0.22 * Math.abs(t - 0.4), 50 - 70 * t, {
        late: 1.4,
        z: 0.1 - (i % 3) * 0.07,
        rise: 0.05,
      }),
      (k) => 0.075 * (0.2 + 0.8 * Math.sin(Math.PI * (0.12 + 0.88 * k)) ** 0.9),
      { thick: 0.35, ridge: 0.4, along: 24, around: 16 },
    );
    there.add(
      scaled,
      tinted(lock, (spot) => mane[0].clone().lerp(mane[1], ease(0.1, 0.6, Math.hypot(spot.x - 0.1, spot.y)))),
    );
  }
  for (let i = 0; i < 4; i++) {
    const lock = leaf(
      scroll(-0.56 + i * 0.14, -0.46 + i * 0.05, -100 + i * 12, 0.26 - i * 0.02, 60, { late: 1.3, z: 0.02 }),
      (k) => 0.045 * Math.sin(Math.PI * (0.15 + 0.85 * k)),
      { thick: 0.35, along: 16, around: 12 },
    );
    there.add(
      scaled,
      tinted(lock, (spot) => mane[0].clone().lerp(mane[1], ease(-0.45, -0.75, spot.y))),
    );
  }
  there.add(
    gold,
    rod(scroll(-0.84, 0.02, 150, 0.75, -330, { late: 1.5, z: 0.12, steps: 24 }), (t) => 0.022 * (1 - t) + 0.005, {
      along: 60,
    }),
  );
}
