/*
 * Builds a small two-coloured car with a cream cabin and returns it as a still subject without a
 * pose. The lower paint, the cream band and the details are drawn on one body skin, while the
 * cabin has a skin of its own. Both skins become looks before their geometry is added for each
 * entry in sides. Wheels, headlights and the pool under the car follow, and stage.build comes
 * after them.
 */
import { buildBody, buildCabin } from '../studio/bodywork.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Spot, smooth } from '../studio/lacquer.ts';
import { curve } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { ball, ring } from '../studio/shapes.ts';
import { pool } from '../studio/wheels.ts';
import {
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

const wheels = [0.92, -0.92];
/**
 * The arch is 0.03 larger than the wheel, which leaves a gap around the tyre. The body shape, the
 * painted holes and addWheels share these two numbers.
 */
const [radius, arch] = [0.3, 0.33];

/** A small round car with two colours and large headlights. */
export function cityCar(): Subject {
  const stage = showroom({ light: daylight, wide: 4.1, below: 0.38 });
  const paint = lacquered('#e6a552', 0.9, 0.3);
  // The glow has to be set before the ink is handed to body.lacquer as the base coat.
  paint.ink.glow = '#2c1804';
  const cream = lacquered('#fff0d2', 0.25, 0.3);
  const trim = polished('#ffe2b0');
  const body = buildBody({
    length: 2.95,
    width: 1.56,
    corner: 2.7,
    wheels,
    arch,
    axle: radius,
    flare: 0.05,
    sill: curve([-1.47, 0.36], [-1.2, 0.26], [-0.9, 0.19], [0.9, 0.19], [1.2, 0.24], [1.47, 0.32]),
    shoulder: curve([-1.47, 0.74], [-1.3, 0.86], [-0.9, 0.93], [0.3, 0.92], [0.85, 0.9], [1.2, 0.81], [1.47, 0.62]),
    crown: curve([-1.47, 0.03], [-1, 0.06], [0.8, 0.08], [1.47, 0.03]),
    nose: curve([0, 0.1], [0.15, 0.03], [0.4, 0], [0.7, 0.04], [0.9, 0.12], [1, 0.2]),
    side: curve([0, 0.1], [0.1, 0.04], [0.3, 0.01], [0.5, 0], [0.75, 0.03], [0.92, 0.09], [1, 0.16]),
    tail: curve([0, 0.12], [0.15, 0.03], [0.4, 0], [0.7, 0.03], [0.9, 0.1], [1, 0.18]),
  });
  const skin = body.lacquer(paint.ink);
  const { onSide, onEdge } = body;
  skin.fill(
    area(
      [
        [-1.5, 0],
        [1.5, 0],
        [1.5, 0.26],
        [0.8, 0.235],
        [-0.8, 0.235],
        [-1.5, 0.3],
      ],
      onSide,
    ),
    black,
  );
  // Runs from the front to the rear. The fill and the trim line use the same points, so the line
  // covers the border between the colours.
  const belt: Spot[] = [
    [1.46, 0.56],
    [1.1, 0.66],
    [0.6, 0.7],
    [-0.7, 0.7],
    [-1.2, 0.64],
    [-1.46, 0.56],
  ];
  // The two extra corners close the band above the body. They continue from the rear end of the
  // belt and return at the front, so the outline does not cross itself, and they stay sharp
  // because only the belt is smoothed.
  skin.fill(area([...smooth(belt), [-1.5, 1.2], [1.5, 1.2]], onSide), cream.ink);
  seam(skin, onSide, belt, 11, trim.ink);
  seam(
    skin,
    onSide,
    [
      [0.52, 0.95],
      [0.55, 0.6],
      [0.45, 0.27],
      [0, 0.255],
      [-0.38, 0.27],
      [-0.5, 0.6],
      [-0.48, 0.95],
    ],
    5,
  );
  skin.fill(
    area(
      smooth(
        [
          [0, 0.44],
          [0.34, 0.44],
          [0.42, 0.4],
          [0.34, 0.35],
          [0, 0.35],
        ],
        true,
      ),
      onEdge,
    ),
    black,
  );
  // Both bars lie inside the grille, which spans 0.35 to 0.44, and end at 0.36, before its rounded
  // tip.
  for (const y of [0.375, 0.415])
    seam(
      skin,
      onEdge,
      [
        [0, y],
        [0.36, y],
      ],
      5,
      trim.ink,
    );
  // Distances on the edge start at 0 in the middle of the nose, so positions at the tail are
  // counted back from the full length.
  const end = body.around;
  // Only the centre goes through onEdge; the radius of 42 is already in units of the skin, like
  // the arch radius after it is multiplied by density.
  skin.fill(disc(onEdge(end - 0.72, 0.58), 42), { color: '#8c0512', rough: 0.1, metal: 0, glow: '#d00a16' });
  for (const x of wheels) skin.fill(disc(onSide(x, radius), arch * body.density), { hole: true });
  const bodyLook = skin.look({ specularIntensity: 0.3 });

  const cabin = buildCabin({
    from: -1.3,
    to: 0.98,
    lean: 0.2,
    corner: 2.8,
    bow: 0.14,
    belt: curve([-1.3, 0.78], [-1.1, 0.88], [-0.9, 0.91], [0.3, 0.92], [0.98, 0.88]),
    roof: curve(
      [-1.3, 0.8],
      [-1.2, 1.08],
      [-0.95, 1.34],
      [-0.5, 1.5],
      [-0.05, 1.53],
      [0.35, 1.42],
      [0.68, 1.16],
      [0.98, 0.9],
    ),
    half: curve([-1.3, 0.3], [-1.1, 0.52], [-0.85, 0.64], [0, 0.7], [0.6, 0.66], [0.98, 0.56]),
  });
  const house = cabin.lacquer(cream.ink);
  const pane = (spots: readonly Spot[]) => area(smooth(spots, true), cabin.onSkin);
  // The gap between about -0.4 and -0.5 is the pillar between the two side windows.
  const windows = [
    pane([
      [0.72, 0.05],
      [0.52, 0.28],
      [0.3, 0.39],
      [-0.02, 0.42],
      [-0.36, 0.42],
      [-0.4, 0.22],
      [-0.38, 0.05],
      [0.2, 0.045],
    ]),
    pane([
      [-0.5, 0.05],
      [-0.5, 0.41],
      [-0.72, 0.4],
      [-0.95, 0.3],
      [-1.08, 0.1],
      [-0.8, 0.05],
    ]),
  ];
  const front: Spot[] = [
    [0.26, 0.55],
    [0.26, 1.1],
    [0.98, 1.1],
    [0.98, 0.5],
    [0.6, 0.51],
  ];
  house.fill(area(front, cabin.onSkin), glass);
  for (const window of windows) {
    house.fill(window, glass);
    house.stroke(window, 10, trim.ink);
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
    rim: 0.2,
    metal: { ...cream.look, roughness: 0.3 },
    spokes: 6,
    spoke: spokeTo(0.2, { wide: 0.055 }),
    caliper: '#b0562a',
    lip: trim.look,
  });
  // Round headlights in metal rings.
  for (const side of [1, -1]) {
    // The angle changes sign with the side, so the two rings mirror each other. The lens is placed
    // within this seat and takes over its turn, and its own z is halved to make a flat dome.
    const seat = place(1.27, 0.69, 0.46 * side, { turn: [0, 62 * side, 0] });
    stage.add(trim.look, ring(0.115, 0.02), seat);
    stage.add(lens, ball(0.1), within(seat, place(0, 0, 0.01, { size: [1, 1, 0.5] })));
  }
  stage.scene.add(pool(2.9, 1.5, '#000000', 0.7));
  stage.build();
  return { stage, finish };
}
