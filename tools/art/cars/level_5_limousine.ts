/*
 * Builds a tall, long limousine whose wheels stand outside a narrow body, under mudguards made as
 * separate curved sheets. The body and cabin are painted first and added for each side, then a
 * loop over both sides places wheels, spare wheels, mudguards and headlamps by hand. One set of
 * wheel options serves the road wheels and, with smaller sizes, the spares. The grille, the
 * figure, the bumper and the stones follow at fixed positions, so they have to be moved by hand if
 * the body changes. The stage is built after the last part is in.
 */
import { DoubleSide } from 'three';
import { buildBody, buildCabin } from '../studio/bodywork.ts';
import { crystalCut, grandCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Spot } from '../studio/lacquer.ts';
import type { Look } from '../studio/looks.ts';
import { curve, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, plate, ring, rod, surface, tile } from '../studio/shapes.ts';
import { twinkle } from '../studio/stars.ts';
import { amethyst } from '../studio/stones.ts';
import { addWheel, pool } from '../studio/wheels.ts';
import { black, finish, glass, lacquered, lens, night, polished, seam, showroom, sides, spokeTo } from './kit.ts';

const [radius, front, rear] = [0.43, 1.85, -1.6];

/** A curved mudguard that follows a line over a wheel. */
function fender(points: readonly Point[], half: number, deep: number) {
  const line = way(points);
  return surface(90, 24, (u, v) => {
    const [at, along] = [line.getPointAt(u), line.getTangentAt(u)];
    // Since turn is a full circle in radians, v from 0 to 1 gives angles from about -85 to 85
    // degrees. The sheet is therefore nearly a half round, and with half 0.22 its edges lie about
    // 0.219 from the line.
    const angle = (v - 0.5) * 0.94 * (turn / 2);
    const sink = deep * (1 - Math.cos(angle));
    // Narrows the sheet at both ends. At u 0 the factor is 0.35, and it reaches 1 after about 4%
    // of the length, where the sine passes 0.13; the minimum holds it there.
    const ends = Math.min(1, Math.sin(u * Math.PI) * 5 + 0.35);
    return [at.x + along.y * sink, at.y - along.x * sink, at.z + Math.sin(angle) * half * ends];
  });
}

/** A long, upright classic limousine. */
export function limousine(): Subject {
  const stage = showroom({ light: night('#b070ff'), wide: 5.75, below: 0.46 });
  const paint = lacquered('#8430ee', 0.85, 0.26);
  const dark = lacquered('#1c0a38', 0.7, 0.22);
  const trim = polished('#ffdcb4');
  // The mudguards are sheets without thickness, so their inner face has to be drawn too. With the
  // default side it would vanish when seen from behind.
  const wing: Look = { ...lacquered('#a45cff', 0.8, 0.26).look, side: DoubleSide };
  // The wheel list is empty because this body gets no arches. The road wheels are placed below at
  // z 0.84, beyond the half width of 0.75, and no holes are cut in the skin.
  const body = buildBody({
    length: 4.9,
    width: 1.5,
    corner: 8,
    wheels: [],
    arch: 1,
    axle: radius,
    flare: 0,
    sill: curve([-2.45, 0.5], [-1.9, 0.4], [2, 0.4], [2.45, 0.44]),
    shoulder: curve([-2.45, 0.9], [-2.1, 1.06], [-1.4, 1.13], [0.6, 1.13], [2.45, 1.06]),
    crown: curve([-2.45, 0.04], [0.4, 0.06], [0.9, 0.12], [2.45, 0.1]),
    nose: curve([0, 0.02], [1, 0.02]),
    side: curve([0, 0.1], [0.2, 0.03], [0.6, 0], [0.9, 0.03], [1, 0.1]),
    tail: curve([0, 0], [0.5, 0.05], [1, 0.3]),
    waist: curve([-2.45, -0.1], [-1.6, 0], [0.2, 0], [0.9, -0.12], [2.45, -0.3]),
  });
  const skin = body.lacquer(paint.ink);
  const { onSide } = body;
  skin.fill(
    area(
      [
        [-2.5, 0.92],
        [2.5, 0.92],
        [2.5, 1.3],
        [-2.5, 1.3],
      ],
      onSide,
    ),
    dark.ink,
  );
  seam(
    skin,
    onSide,
    [
      [-2.4, 0.92],
      [2.45, 0.92],
    ],
    10,
    trim.ink,
  );
  for (const x of [0.46, -0.38, -1.16])
    seam(
      skin,
      onSide,
      [
        [x, 1.14],
        [x, 0.42],
      ],
      6,
    );
  // Each handle starts 0.08 in front of a door line, at -0.38 or -1.16, and runs 0.16 forwards.
  for (const x of [-0.3, -1.08])
    seam(
      skin,
      onSide,
      [
        [x, 0.85],
        [x + 0.16, 0.85],
      ],
      16,
      trim.ink,
    );
  // Vents on the bonnet.
  for (let i = 0; i < 12; i++)
    seam(
      skin,
      onSide,
      [
        [0.85 + i * 0.1, 0.6],
        [0.89 + i * 0.1, 0.84],
      ],
      12,
      i % 2 ? black : trim.ink,
    );
  const bodyLook = skin.look({ specularIntensity: 0.25 });
  const cabin = buildCabin({
    from: -2.25,
    to: 0.62,
    lean: 0.14,
    corner: 4,
    bow: 0.08,
    belt: curve([-2.25, 1.08], [-1.6, 1.14], [0.62, 1.14]),
    roof: curve([-2.25, 1.1], [-2.12, 1.5], [-1.85, 1.75], [-1.3, 1.85], [0, 1.84], [0.28, 1.76], [0.62, 1.16]),
    half: curve([-2.25, 0.5], [-1.7, 0.69], [0, 0.69], [0.62, 0.62]),
  });
  const house = cabin.lacquer(dark.ink);
  for (const [from, to] of [
    [0.34, -0.32],
    [-0.42, -1.1],
    [-1.22, -1.72],
  ] as const) {
    // Each pair names the front edge and then the rear edge. The first pane alone starts at a
    // positive x, so its front edge slants with the windscreen, from 0.44 at the bottom to 0.24 at
    // the top; the others stay upright.
    const pane = area(
      [
        [from + (from > 0 ? 0.1 : 0), 0.07],
        [from - (from > 0 ? 0.1 : 0), 0.38],
        [to, 0.38],
        [to, 0.07],
      ],
      cabin.onSkin,
    );
    house.fill(pane, glass);
    // A lamp and curtains.
    const middle = (from + to) / 2;
    house.fill(disc(cabin.onSkin(middle, 0.27), 26), { color: '#ffd9a0', rough: 0.3, metal: 0, glow: '#ffb060' });
    // Three folds hang at each end of a pane. They share their lower point and spread towards the
    // middle at the top: in the first pane the front curtain has its tops at 0.26, 0.21 and 0.16,
    // the rear one at -0.26, -0.21 and -0.16.
    for (const end of [from - 0.08, to + 0.06]) {
      for (let i = 0; i < 3; i++)
        seam(
          house,
          cabin.onSkin,
          [
            [end + (end > middle ? -i : i) * 0.05, 0.37],
            [end, 0.08],
          ],
          16,
          { color: i % 2 ? '#7a34c0' : '#b470f0', rough: 0.6, metal: 0 },
        );
    }
    // The frame is drawn last, so that it lies over the edges of the glass and curtains.
    house.stroke(pane, 12, trim.ink);
  }
  house.fill(
    area(
      [
        [0.26, 0.56],
        [0.26, 1.1],
        [0.62, 1.1],
        [0.62, 0.5],
        [0.5, 0.5],
      ] as Spot[],
      cabin.onSkin,
    ),
    glass,
  );
  const houseLook = house.look({ specularIntensity: 0.25 });
  for (const side of sides) {
    stage.add(bodyLook, body.geometry, side);
    stage.add(houseLook, cabin.geometry, side);
  }

  // The rim size appears again in spokeTo, and both must change together, or the spokes no longer
  // end at the rim. The spare wheel overrides both for this reason.
  const rims = {
    radius,
    rim: 0.3,
    width: 0.2,
    metal: { ...trim.look, roughness: 0.3 },
    spokes: 16,
    spoke: spokeTo(0.3, { wide: 0.014 }),
    caliper: '#3a0a7a',
  };
  const white: Look = { color: '#f4ecff', metalness: 0, roughness: 0.5 };
  for (const side of [1, -1]) {
    const facing = { turn: [0, side < 0 ? 180 : 0, 0] as Point };
    for (const x of [front, rear]) {
      addWheel(stage, place(x, radius, 0.84 * side, facing), rims);
      // A pale band on the tyre: it covers radii from 0.322 to 0.378, between the rim at 0.3 and
      // the tread at 0.43.
      stage.add(white, ring(0.35, 0.028), place(x, radius, 0.832 * side, { size: [1, 1, 0.5] }));
    }
    // The spare wheel in the front mudguard.
    addWheel(stage, place(0.92, 0.86, 0.8 * side, facing), {
      ...rims,
      radius: 0.36,
      rim: 0.25,
      spoke: spokeTo(0.25, { wide: 0.014 }),
    });
    const z = 0.68 * side;
    // This line is mudguard and running board in one. It climbs over the front wheel at x 1.85,
    // then drops to about 0.34 and runs level back to the rear mudguard, which begins 0.05 behind
    // it.
    const over: Point[] = [
      [2.5, 0.52, z],
      [2.38, 0.82, z],
      [2.05, 1, z],
      [1.65, 0.99, z],
      [1.2, 0.76, z],
      [0.8, 0.46, z],
      [0.4, 0.35, z],
      [-0.4, 0.33, z],
      [-0.9, 0.34, z],
    ];
    const behind: Point[] = [
      [-0.95, 0.36, z],
      [-1.08, 0.68, z],
      [-1.35, 0.94, z],
      [-1.7, 1, z],
      [-2.08, 0.84, z],
      [-2.36, 0.56, z],
    ];
    for (const line of [over, behind]) {
      stage.add(wing, fender(line, 0.22, 0.1));
      const edge = line.map(([x, y]): Point => [x, y - 0.07, z + 0.225 * side]);
      // The end points are left out because the sheet narrows to about a third there, and a rod at
      // the full 0.225 would hang free beside the tips.
      stage.add(trim.look, rod(edge.slice(1, -1), 0.012, { along: 90, around: 8 }));
    }
    stage.add(trim.look, ball(0.17), place(2.42, 0.98, 0.5 * side, { size: [1.1, 1, 1] }));
    stage.add(lens, ball(0.15), place(2.5, 0.98, 0.5 * side, { size: [0.9, 1, 1] }));
  }
  // A temple-shaped grille with a stone as its figure.
  stage.add(trim.look, plate(tile(0.62, 0.78, 0.08), 0.08, 0.02), place(2.47, 0.82, 0, { turn: [0, 90, 0] }));
  stage.add(
    { ...trim.look, color: '#2a1040' },
    plate(tile(0.5, 0.64, 0.04), 0.02, 0.005),
    place(2.54, 0.8, 0, { turn: [0, 90, 0] }),
  );
  // Nine bars 0.055 apart run from z -0.22 to 0.22, so they are centred. At x 2.56 they stand in
  // front of the dark plate at 2.54, which shows between them.
  for (let i = 0; i < 9; i++)
    stage.add(
      trim.look,
      rod(
        [
          [2.56, 0.5, -0.22 + i * 0.055],
          [2.56, 1.1, -0.22 + i * 0.055],
        ],
        0.012,
        { along: 6 },
      ),
    );
  stage.stone(crystalCut, amethyst, place(2.45, 1.42, 0, { size: [0.1, 0.19, 0.1] }));
  stage.add(trim.look, ring(0.07, 0.025), place(2.45, 1.25, 0, { turn: [90, 0, 0] }));
  for (const side of [1, -1]) {
    const feather: Point[] = [
      [2.45, 1.26, 0.04 * side],
      [2.3, 1.36, 0.12 * side],
      [2.1, 1.46, 0.16 * side],
    ];
    stage.add(
      trim.look,
      rod(feather, (t) => 0.03 * (1 - t) + 0.004),
    );
  }
  stage.add(
    trim.look,
    rod(
      [
        [2.62, 0.42, -0.86],
        [2.7, 0.42, 0],
        [2.62, 0.42, 0.86],
      ],
      0.035,
    ),
  );
  setStone(stage, grandCut, amethyst, place(-1.98, 1.42, 0.58, { turn: [0, -22, 0], size: 0.12 }), {
    metal: trim.look,
    beads: true,
  });
  // These stones keep a fixed z, because the running board beside them is straight; its edge lies
  // at about 0.9, just inside their 0.93.
  for (let i = 0; i < 7; i++)
    setStone(stage, smallCut, amethyst, place(0.42 - i * 0.2, 0.29, 0.93, { size: 0.035 }), {
      plain: true,
      metal: trim.look,
    });
  stage.scene.add(pool(5, 1.7, '#9040ff', 0.55));
  stage.build();
  const spots = [
    { at: [2.45, 1.48, 0.1] as Point, size: 42, phase: 0 },
    { at: [-2, 1.48, 0.66] as Point, size: 30, phase: 0.03 },
  ];
  return { stage, finish, pose: (t) => twinkle(stage, spots, t) };
}
