/*
 * Builds a tall, angular car with a grille, roof rack and emeralds and returns it as a still
 * subject. Body and cabin start from the same green ink, and their windows, doors and trim are
 * painted on before the geometry is added for each entry in sides. Lamps, stones, bars and rails
 * are real shapes placed around that shell, with positions written to fit its curves. A change to
 * the length, the roof or the wheels therefore means checking those numbers too. The stage is
 * built last.
 */
import { buildBody, buildCabin } from '../studio/bodywork.ts';
import { grandCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Spot } from '../studio/lacquer.ts';
import { curve } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod } from '../studio/shapes.ts';
import { emerald } from '../studio/stones.ts';
import { pool } from '../studio/wheels.ts';
import {
  addRods,
  addWheels,
  black,
  daylight,
  finish,
  glass,
  lacquered,
  lens,
  polished,
  seam,
  showroom,
  sides,
  spokeTo,
} from './kit.ts';

const wheels = [1.38, -1.32];
/**
 * These sizes feed the body, the holes in the paint and the wheels, so the 0.05 gap around the
 * tyre holds in all three.
 */
const [radius, arch] = [0.43, 0.48];

/** A box-shaped off-road car with large wheels. */
export function offroader(): Subject {
  const stage = showroom({ light: daylight, wide: 5.3, below: 0.42 });
  const paint = lacquered('#0a8a52', 0.85, 0.26);
  const trim = polished('#ffce72');
  const body = buildBody({
    length: 4.25,
    width: 1.86,
    corner: 11,
    wheels,
    arch,
    axle: radius,
    flare: 0.08,
    sill: curve([-2.12, 0.56], [-1.8, 0.46], [-1, 0.4], [1, 0.4], [1.8, 0.46], [2.12, 0.52]),
    shoulder: curve([-2.12, 1.16], [-1, 1.18], [0.6, 1.17], [1.4, 1.13], [2.12, 1.08]),
    crown: curve([-2.12, 0.02], [2.12, 0.02]),
    nose: curve([0, 0.03], [0.1, 0], [0.8, 0.02], [0.95, 0.03], [1, 0.07]),
    side: curve(
      [0, 0.08],
      [0.08, 0.05],
      [0.3, 0.045],
      [0.7, 0.04],
      [0.74, 0.02],
      [0.8, 0.02],
      [0.84, 0.04],
      [0.96, 0.05],
      [1, 0.08],
    ),
    tail: curve([0, 0.04], [0.1, 0], [0.9, 0.01], [1, 0.06]),
  });
  const skin = body.lacquer(paint.ink);
  const { onSide, onEdge } = body;
  skin.fill(
    area(
      [
        [-2.2, 0],
        [2.2, 0],
        [2.2, 0.56],
        [0.9, 0.5],
        [-0.8, 0.5],
        [-2.2, 0.6],
      ],
      onSide,
    ),
    black,
  );
  seam(
    skin,
    onSide,
    [
      [2.1, 0.93],
      [-2.1, 0.95],
    ],
    9,
    trim.ink,
  );
  // Each pair gives the front and rear edge of a door. The 0.04 between -0.2 and -0.24 keeps the
  // two outlines apart.
  for (const [from, to] of [
    [0.66, -0.2],
    [-0.24, -1.02],
  ] as const) {
    skin.stroke(
      area(
        [
          [from, 1.2],
          [from, 0.53],
          [to, 0.53],
          [to, 1.2],
        ],
        onSide,
      ),
      5,
      black,
    );
    seam(
      skin,
      onSide,
      [
        [to + 0.08, 1.06],
        [to + 0.24, 1.06],
      ],
      15,
      trim.ink,
    );
  }
  // The grille: vertical golden bars between the headlights.
  skin.fill(
    area(
      [
        [0, 0.62],
        [0.5, 0.62],
        [0.5, 0.98],
        [0, 0.98],
      ],
      onEdge,
    ),
    black,
  );
  // The last bar is at 0.035 + 6 * 0.068 = 0.443, inside the black field that ends at 0.5. A
  // margin of 0.02 stays free above and below.
  for (let i = 0; i < 7; i++)
    seam(
      skin,
      onEdge,
      [
        [0.035 + i * 0.068, 0.64],
        [0.035 + i * 0.068, 0.96],
      ],
      13,
      trim.ink,
    );
  const end = body.around;
  skin.fill(
    area(
      [
        [end - 0.72, 0.7],
        [end - 0.86, 0.7],
        [end - 0.86, 1],
        [end - 0.72, 1],
      ],
      onEdge,
    ),
    { color: '#8c0512', rough: 0.1, metal: 0, glow: '#d00a16' },
  );
  for (const x of wheels) skin.fill(disc(onSide(x, radius), arch * body.density), { hole: true });
  const bodyLook = skin.look({ specularIntensity: 0.3 });

  const cabin = buildCabin({
    from: -2.08,
    to: 0.78,
    lean: 0.1,
    corner: 7,
    bow: 0.05,
    belt: curve([-2.08, 1.18], [0.78, 1.18]),
    roof: curve([-2.08, 1.2], [-2.04, 1.8], [-1.98, 1.91], [-1.2, 1.95], [0.1, 1.93], [0.38, 1.88], [0.78, 1.2]),
    half: curve([-2.08, 0.82], [0.78, 0.82]),
  });
  const house = cabin.lacquer(paint.ink);
  // The corners are not smoothed here, which keeps the windows angular.
  const pane = (spots: readonly Spot[]) => area(spots, cabin.onSkin);
  for (const spots of [
    [
      [0.6, 0.06],
      [0.34, 0.36],
      [-0.14, 0.37],
      [-0.14, 0.06],
    ],
    [
      [-0.26, 0.06],
      [-0.26, 0.37],
      [-0.94, 0.37],
      [-0.94, 0.06],
    ],
    [
      [-1.08, 0.06],
      [-1.08, 0.37],
      [-1.86, 0.37],
      [-1.92, 0.06],
    ],
  ] as Spot[][]) {
    house.fill(pane(spots), glass);
    house.stroke(pane(spots), 12, trim.ink);
  }
  // The windscreen lies beyond the side windows on the same skin: its second coordinate begins at
  // 0.5, while theirs ends at 0.37.
  house.fill(
    pane([
      [0.3, 0.56],
      [0.3, 1.1],
      [0.78, 1.1],
      [0.78, 0.5],
      [0.6, 0.5],
    ]),
    glass,
  );
  const houseLook = house.look({ specularIntensity: 0.25 });
  for (const side of sides) {
    stage.add(bodyLook, body.geometry, side);
    stage.add(houseLook, cabin.geometry, side);
  }
  const rims = {
    metal: { ...trim.look, roughness: 0.32 },
    spokes: 6,
    spoke: spokeTo(0.27, { wide: 0.05 }),
    caliper: '#0a8a52',
  };
  addWheels(stage, body, {
    ...rims,
    at: wheels,
    radius,
    arch,
    rim: 0.27,
    width: 0.3,
    lip: { ...paint.look, color: '#0a0c0c', metalness: 0, roughness: 0.4 },
    size: 0.035,
  });
  for (const side of [1, -1]) {
    // A quarter turn makes the ring face along the car. It suits both sides without a change of
    // sign.
    const seat = place(2.12, 0.82, 0.66 * side, { turn: [0, 90, 0] });
    stage.add(trim.look, ring(0.135, 0.022), seat);
    // The lens is placed without the turned seat, so it is flattened in x, the direction of
    // travel, and not in z.
    stage.add(lens, ball(0.12), place(2.1, 0.82, 0.66 * side, { size: [0.4, 1, 1] }));
    setStone(stage, smallCut, emerald, place(2.13, 1.03, 0.66 * side, { turn: [0, 90, 0], size: 0.04 }), {
      plain: true,
      metal: trim.look,
    });
  }
  // The depth of the body at this spot sets z, and 0.01 more keeps the stone above the paint.
  setStone(stage, grandCut, emerald, place(0.78, 1.03, body.depth(0.78, 1.03) + 0.01, { size: 0.075 }), {
    metal: trim.look,
    beads: true,
  });
  // A bull bar, a roof rack with lamps, and steps below the doors.
  addRods(
    stage,
    trim.look,
    [
      [2.1, 0.5, 0.4],
      [2.28, 0.56, 0.42],
      [2.3, 0.9, 0.42],
      [2.2, 1.04, 0.38],
    ],
    0.03,
  );
  // These bars cross the whole front from z -0.85 to 0.85 and bulge by 0.04 in the middle. At x
  // 2.26 and beyond they stay clear of the nose, which ends near 2.125.
  for (const y of [0.6, 0.86])
    stage.add(
      trim.look,
      rod(
        [
          [2.26, y, -0.85],
          [2.3, y, 0],
          [2.26, y, 0.85],
        ],
        0.028,
      ),
    );
  // Both ends start at 1.9, a little under the roof curve, and the rail runs level at 2.06. The
  // points at 2.02 cut the corners, so the bends are less sharp.
  const rail: Point[] = [
    [0, 1.9, 0.68],
    [0, 2.02, 0.68],
    [-0.05, 2.06, 0.68],
    [-0.5, 2.06, 0.68],
    [-1, 2.06, 0.68],
    [-1.5, 2.06, 0.68],
    [-1.87, 2.06, 0.68],
    [-1.92, 2.02, 0.68],
    [-1.92, 1.9, 0.68],
  ];
  addRods(stage, trim.look, rail, 0.022);
  // A copy with its own glow strength, so the headlights keep the values of lens.
  const lamp = { ...lens, emissiveIntensity: 1.1 };
  for (let i = 0; i < 4; i++) {
    // The four lamps stand at -0.54, -0.18, 0.18 and 0.54, centred on the roof.
    const z = -0.54 + i * 0.36;
    stage.add(trim.look, ball(0.1), place(0.1, 2.06, z, { size: [0.8, 1, 1] }));
    // The lens sits 0.05 ahead of its metal shell and is a little smaller, so it shows at the
    // front while the shell surrounds it from behind.
    stage.add(lamp, ball(0.085), place(0.15, 2.06, z, { size: [0.6, 1, 1] }));
  }
  // The step ends at 0.82 and -0.78, inside the arch edges at 0.9 and -0.84, and hangs just below
  // the sill height of 0.4.
  addRods(
    stage,
    trim.look,
    [
      [0.82, 0.36, 0.93],
      [0, 0.35, 0.96],
      [-0.78, 0.36, 0.93],
    ],
    0.035,
  );
  stage.scene.add(pool(4.3, 1.8, '#0a9a4a', 0.6));
  stage.build();
  return { stage, finish };
}
