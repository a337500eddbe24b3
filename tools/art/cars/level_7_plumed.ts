/*
 * Builds a drop-shaped golden car with a fan of feathers on each flank. Paint is laid on the body
 * and cabin, whose looks are then added for both sides, followed by the wheels, the wings and the
 * stones. Each wing is worked out feather by feather from a few formulas for direction, length and
 * width, while the feathers on the doors are flat paint. The metal trim is defined once for the
 * whole module, so that the wings, their jewels and the car match. The wings only add parts to the
 * stage, so they have to come before it is built.
 */
import { DoubleSide } from 'three';
import { buildBody, buildCabin } from '../studio/bodywork.ts';
import { grandCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Spot, smooth } from '../studio/lacquer.ts';
import { leaf } from '../studio/leaves.ts';
import { type Look, lit } from '../studio/looks.ts';
import { curve, mix, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { diamond } from '../studio/stones.ts';
import { pool } from '../studio/wheels.ts';
import { addWheels, finish, glass, lacquered, night, polished, seam, showroom, sides, spokeTo } from './kit.ts';

const wheels = [1.62, -1.6];
const [radius, arch] = [0.37, 0.405];
const trim = polished('#ffc552', 0.14);
/**
 * Both sides are drawn for the feathers, because they are thin and can be seen from the front and
 * the back.
 */
const soft: Look = { color: '#fff2cc', metalness: 0.5, roughness: 0.3, clearcoat: 1, side: DoubleSide };
const gilt: Look = { ...trim.look, roughness: 0.32, side: DoubleSide };

/** Three rows of feathers behind the doors, with a jewel at their base. */
function addWing(stage: Stage, side: number): void {
  // Shorter rows sit further out, so they lie over the bases of the longer ones like layers of
  // plumage.
  const rows = [
    { count: 10, long: 1.95, width: 0.16, out: 0.02, look: soft },
    { count: 8, long: 1.24, width: 0.15, out: 0.08, look: gilt },
    { count: 7, long: 0.78, width: 0.13, out: 0.14, look: soft },
  ];
  for (const { count, long, width, out, look } of rows) {
    for (let i = 0; i < count; i++) {
      // Runs from 0 for the first feather to 1 for the last. A row needs at least two feathers,
      // since a count of 1 would divide zero by zero.
      const part = i / (count - 1);
      // The angle is measured from the nose upwards, in radians. At 103 degrees the first feather
      // stands almost upright, and at 174 the last one points nearly straight back.
      const heading = (mix(103, 174, part) * turn) / 360;
      // The last feather keeps 64% of the length, so the longest row shrinks from 1.95 to about
      // 1.25. The power of 1.5 makes the first ones lose little.
      const length = long * (1 - 0.36 * part ** 1.5);
      const from: Point = [
        -0.5 - part * 0.75,
        0.86 + 0.06 * Math.sin(part * Math.PI),
        side * (0.8 + out + part * 0.08),
      ];
      // The direction turns further with the square of t, by 0.42 radians or about 24 degrees at
      // the tip, and the tip also swings 0.2 outwards. The first long feather ends at 127 degrees,
      // near x -1.68 and y 2.42. The last ends at 198 degrees, so its tip droops below its base.
      const spine = [0, 0.35, 0.7, 1].map((t): Point => {
        const bend = heading + 0.42 * t * t;
        return [
          from[0] + Math.cos(bend) * length * t,
          from[1] + Math.sin(bend) * length * t,
          from[2] + side * 0.2 * t * t,
        ];
      });
      // The half width is about 51% of the full value at the base and 100% in the middle. From t
      // 0.8 the last factor closes the feather to a point. Here t must not pass 1, because a
      // negative number raised to 0.6 gives NaN.
      const half = (t: number) =>
        width * (0.2 + 0.8 * Math.sin(Math.PI * (0.1 + 0.8 * t)) ** 0.8) * Math.min(1, 5 * (1 - t)) ** 0.6;
      stage.add(
        look,
        leaf(spine, half, { up: [0, 0, side], thick: 0.16, ridge: 0.35, barbs: 3, deep: 0.05, along: 40, around: 36 }),
      );
    }
  }
  // The stone sits over the feather bases, outside the rows, and is turned round on the far side
  // so that it faces away from the car.
  const seat = place(-0.62, 0.86, side * 1.06, { turn: [0, side < 0 ? 180 : 0, 0], size: 0.13 });
  setStone(stage, grandCut, diamond, seat, { rim: 0.16, beads: true, metal: trim.look });
}

/** A golden drop-shaped car with wings. */
export function plumed(): Subject {
  const stage = showroom({ light: night('#ffb428'), wide: 6.15, below: 0.46, x: -0.2 });
  const paint = lacquered('#ffb428', 0.95, 0.25);
  // Glows a little, because gold that reflects the floor looks brown.
  paint.ink.glow = '#553206';
  const pearl = lacquered('#fff0c8', 0.4, 0.24);
  const body = buildBody({
    length: 5.4,
    width: 2.04,
    corner: 2.7,
    wheels,
    arch,
    axle: radius,
    flare: 0.06,
    crest: 0.08,
    sill: curve([-2.7, 0.34], [-2.2, 0.2], [-1.6, 0.13], [1.7, 0.13], [2.3, 0.17], [2.7, 0.26]),
    shoulder: curve(
      [-2.7, 0.42],
      [-2.2, 0.66],
      [-1.5, 0.84],
      [-0.6, 0.86],
      [0.4, 0.82],
      [1.2, 0.86],
      [1.7, 0.84],
      [2.2, 0.68],
      [2.7, 0.42],
    ),
    crown: curve([-2.7, 0.02], [-1, 0.1], [1, 0.1], [1.8, 0.03], [2.7, 0.04]),
    nose: curve([0, 0.16], [0.2, 0.04], [0.5, 0], [0.8, 0.06], [1, 0.2]),
    side: curve([0, 0.1], [0.1, 0.04], [0.35, 0], [0.6, 0], [0.8, 0.03], [0.92, 0.08], [1, 0.17]),
    tail: curve([0, 0.2], [0.3, 0.04], [0.6, 0], [1, 0.2]),
  });
  // The ink already carries the glow set above. The cabin and every second painted feather use the
  // same ink, so they match the body.
  const skin = body.lacquer(paint.ink);
  const { onSide, onEdge, onTop } = body;
  // Pearl feathers along the side.
  for (let i = 5; i >= 0; i--) {
    const [x, y] = [-1.1 + i * 0.24, 0.74 - i * 0.095];
    const feather: Spot[] = [
      [1.12, 0.52],
      [0.6, 0.56 - i * 0.03],
      [(x + 0.5) / 2, y + 0.04],
      [x, y],
      [(x + 0.5) / 2 + 0.1, y - 0.085],
      [0.6, 0.5 - i * 0.035],
    ];
    const shape = area(smooth(feather, true), onSide);
    skin.fill(shape, i % 2 ? paint.ink : pearl.ink);
    skin.stroke(shape, 8, trim.ink);
    seam(
      skin,
      onSide,
      [
        [0.9, 0.525 - i * 0.01],
        [(x + 0.5) / 2, y - 0.02],
        [x + 0.1, y],
      ],
      4,
      trim.ink,
    );
  }
  skin.fill(
    area(
      [
        [-2.7, 0],
        [2.7, 0],
        [2.7, 0.2],
        [1.7, 0.165],
        [-1.6, 0.165],
        [-2.7, 0.3],
      ],
      onSide,
    ),
    trim.ink,
  );
  seam(
    skin,
    onTop,
    [
      [2.6, 0.8],
      [1.6, 0.62],
      [0.9, 0.62],
    ],
    12,
    trim.ink,
  );
  const mouth = area(
    smooth(
      [
        [0, 0.5],
        [0.25, 0.5],
        [0.36, 0.42],
        [0.25, 0.28],
        [0, 0.27],
      ],
      true,
    ),
    onEdge,
  );
  skin.fill(mouth, { color: '#1a0c02', rough: 0.4, metal: 0 });
  for (let i = 0; i < 5; i++)
    seam(
      skin,
      onEdge,
      [
        [0.02 + i * 0.065, 0.29],
        [0.02 + i * 0.065, 0.49],
      ],
      10,
      trim.ink,
    );
  skin.stroke(mouth, 14, trim.ink);
  const lamp = area(
    smooth(
      [
        [0.6, 0.48],
        [0.85, 0.6],
        [1.2, 0.69],
        [1.1, 0.58],
        [0.85, 0.48],
      ],
      true,
    ),
    onEdge,
  );
  skin.fill(lamp, { color: '#fff4d0', rough: 0.1, metal: 0, glow: '#ffe2a0' });
  skin.stroke(lamp, 10, trim.ink);
  for (const x of wheels) skin.fill(disc(onSide(x, radius), arch * body.density), { hole: true });
  // The intensity applies to each ink with a glow, so it brightens the lamps and the golden paint
  // together.
  const bodyLook = skin.look({ emissiveIntensity: 1.8, specularIntensity: 0.25 });

  const cabin = buildCabin({
    from: -2.3,
    to: 1.15,
    lean: 0.3,
    corner: 2.4,
    bow: 0.2,
    belt: curve([-2.3, 0.64], [-1.5, 0.84], [0.4, 0.83], [1.15, 0.86]),
    roof: curve([-2.3, 0.66], [-1.5, 1.02], [-0.8, 1.27], [-0.1, 1.37], [0.3, 1.33], [0.7, 1.16], [1.15, 0.88]),
    half: curve([-2.3, 0.1], [-1.2, 0.46], [-0.2, 0.68], [0.5, 0.68], [1.15, 0.5]),
  });
  const house = cabin.lacquer(paint.ink);
  const panes = [
    area(
      smooth(
        [
          [0.86, 0.06],
          [0.6, 0.32],
          [0.2, 0.44],
          [-0.3, 0.44],
          [-0.9, 0.3],
          [-1.2, 0.08],
          [-0.2, 0.05],
        ],
        true,
      ),
      cabin.onSkin,
    ),
    area(
      [
        [0.24, 0.58],
        [0.24, 0.96],
        [1.15, 0.96],
        [1.15, 0.5],
        [0.7, 0.52],
      ],
      cabin.onSkin,
    ),
  ];
  // The outline follows the fill for each pane, so that half of its width is not hidden under the
  // glass.
  for (const pane of panes) {
    house.fill(pane, { ...glass, color: '#140a04' });
    house.stroke(pane, 14, trim.ink);
  }
  const houseLook = house.look({ specularIntensity: 0.25 });
  for (const side of sides) {
    stage.add(bodyLook, body.geometry, side);
    stage.add(houseLook, cabin.geometry, side);
  }
  addWheels(stage, body, {
    at: wheels,
    radius,
    arch,
    rim: 0.29,
    width: 0.26,
    metal: { ...trim.look, roughness: 0.3 },
    spokes: 12,
    spoke: spokeTo(0.29, { bent: true }),
    caliper: '#fff0c8',
    lip: trim.look,
    size: 0.016,
    sunk: 0.03,
  });
  for (const side of [1, -1]) addWing(stage, side);
  // Eight stones run from x 1 to -0.82, between the wheel openings. Their height falls by just
  // 0.014 in all, so the depth is read at a fixed 0.76.
  for (let i = 0; i < 8; i++) {
    const x = 1 - i * 0.26;
    setStone(stage, smallCut, diamond, place(x, 0.76 - 0.002 * i, body.depth(x, 0.76) + 0.01, { size: 0.032 }), {
      plain: true,
      metal: trim.look,
    });
  }
  const tube = Array.from({ length: 12 }, (_, i): Point => {
    const x = 1.1 - i * 0.24;
    return [x, 0.16, body.depth(x, 0.17) + 0.008];
  });
  stage.add(lit('#ffb428', 5), rod(tube, 0.01, { along: 48, around: 8 }));
  stage.scene.add(pool(5.2, 1.9, '#ffa018', 0.5));
  stage.build();
  // These points are set by hand at the jewel, the front arch and the tip of the first long
  // feather. The last one has to be adjusted when the lengths or angles in addWing change.
  const spots = [
    { at: [-0.62, 0.9, 1.2] as Point, size: 54, phase: 0 },
    { at: [1.7, 0.8, 0.98] as Point, size: 34, phase: 0.03 },
    { at: [-1.5, 2.4, 1.1] as Point, size: 32, phase: 0.06 },
  ];
  return { stage, finish, pose: (t) => twinkle(stage, spots, t) };
}
