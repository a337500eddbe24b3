/*
 * Builds an open two-seater and returns it as a still subject, and also offers its windscreen
 * builder for use elsewhere. The body is painted first and added for each entry in sides. Seats,
 * humps and hoops are then set on top, followed by the steering wheel, the screen, the wheels and
 * a light tube. There is no cabin geometry: the cockpit is a black patch on the body with the
 * seats standing over it. As stage.build closes the work, new parts belong before it.
 */
import { buildBody } from '../studio/bodywork.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, smooth } from '../studio/lacquer.ts';
import { type Look, lit } from '../studio/looks.ts';
import { curve, mix, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { cushion, limb, ring, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { pool } from '../studio/wheels.ts';
import { addWheels, black, daylight, finish, lacquered, polished, seam, showroom, sides, spokeTo } from './kit.ts';

const wheels = [1.28, -1.2];
const [radius, arch] = [0.34, 0.37];
const leather: Look = { color: '#c06a30', metalness: 0, roughness: 0.45, clearcoat: 0.4 };
/**
 * The value 2 is the double-sided setting in three.js. The screen is a single sheet, which would
 * otherwise vanish when seen from behind.
 */
const clear: Look = { color: '#16324a', metalness: 0.2, roughness: 0.08, clearcoat: 1, side: 2 };

/** A curved windscreen with its frame. */
export function addScreen(
  stage: Stage,
  frame: Look,
  { x, y, high, half, back }: Record<'x' | 'y' | 'high' | 'half' | 'back', number>,
): void {
  // Maps u across the car and v from bottom to top onto the curved glass. The ends bend backwards,
  // and the top is 12 percent narrower with slightly lower corners. With the roadster's numbers,
  // the top centre is at x 0.1 and y 1.08, and a top corner at about x -0.05, y 1.06 and z 0.58
  // from the middle. The value half must not be zero, because z is divided by it.
  const at = (u: number, v: number): Point => {
    const z = (u * 2 - 1) * half * (1 - 0.12 * v);
    return [x - back * v - 0.3 * half * (z / half) ** 2, y + high * v * (1 - 0.12 * (z / half) ** 4), z];
  };
  stage.add(clear, surface(40, 8, at));
  const edge = Array.from({ length: 31 }, (_, i) => at(i / 30, 1));
  // The frame goes up one side, across the top and down the other, and leaves the bottom open. Its
  // points come from the same function as the glass, so it stays on the edge when the shape
  // changes.
  stage.add(frame, rod([at(0, 0), at(0, 0.5), ...edge, at(1, 0.5), at(1, 0)], 0.017, { along: 120 }));
}

/** An open car with two seats and a hump behind each. */
export function roadster(): Subject {
  const stage = showroom({ light: daylight, wide: 4.5, below: 0.52 });
  const paint = lacquered('#1c6cf0', 0.9, 0.24);
  const trim = polished('#eef6ff');
  const body = buildBody({
    length: 4.05,
    width: 1.74,
    corner: 3,
    wheels,
    arch,
    axle: radius,
    flare: 0.07,
    crest: 0.05,
    sill: curve([-2.02, 0.42], [-1.7, 0.3], [-1.2, 0.18], [1.2, 0.16], [1.7, 0.18], [2.02, 0.24]),
    shoulder: curve(
      [-2.02, 0.58],
      [-1.75, 0.74],
      [-1.25, 0.86],
      [-0.7, 0.79],
      [-0.1, 0.72],
      [0.6, 0.75],
      [1.2, 0.79],
      [1.6, 0.73],
      [2.02, 0.56],
    ),
    crown: curve([-2.02, 0.02], [-1.4, 0.05], [0.4, 0.1], [1.2, 0.08], [2.02, 0.03]),
    nose: curve([0, 0.16], [0.15, 0.04], [0.4, 0], [0.7, 0.05], [0.9, 0.14], [1, 0.24]),
    side: curve([0, 0.12], [0.1, 0.04], [0.25, 0.03], [0.45, 0.04], [0.65, 0.01], [0.76, 0], [0.88, 0.03], [1, 0.14]),
    tail: curve([0, 0.25], [0.2, 0.08], [0.5, 0], [0.8, 0.05], [1, 0.16]),
  });
  const skin = body.lacquer(paint.ink);
  const { onSide, onEdge, onTop } = body;
  skin.fill(
    area(
      [
        [-2.1, 0],
        [2.1, 0],
        [2.1, 0.22],
        [1, 0.21],
        [-1, 0.22],
        [-2.1, 0.4],
      ],
      onSide,
    ),
    black,
  );
  seam(
    skin,
    onSide,
    [
      [0.9, 0.24],
      [-0.84, 0.25],
    ],
    8,
    trim.ink,
  );
  seam(
    skin,
    onSide,
    [
      [0.3, 0.8],
      [0.34, 0.5],
      [0.22, 0.28],
      [-0.4, 0.275],
      [-0.62, 0.4],
      [-0.66, 0.62],
      [-0.6, 0.85],
    ],
    5,
  );
  // This only colours the surface. The wheel arches are the sole holes cut into the skin.
  skin.fill(
    area(
      smooth([
        [0.24, 0.1],
        [0.26, 1.1],
        [-0.74, 1.1],
        [-0.74, 0.12],
      ]),
      onTop,
    ),
    black,
  );
  // An air vent behind the front wheel.
  skin.fill(
    area(
      smooth(
        [
          [0.83, 0.58],
          [0.5, 0.56],
          [0.46, 0.5],
          [0.8, 0.48],
        ],
        true,
      ),
      onSide,
    ),
    black,
  );
  seam(
    skin,
    onSide,
    [
      [0.84, 0.53],
      [0.2, 0.53],
    ],
    7,
    trim.ink,
  );
  // Kept as one path because it is filled first and then outlined, so half of the trim line lies
  // over the black.
  const mouth = area(
    smooth(
      [
        [0, 0.43],
        [0.34, 0.43],
        [0.46, 0.38],
        [0.34, 0.32],
        [0, 0.31],
      ],
      true,
    ),
    onEdge,
  );
  skin.fill(mouth, black);
  skin.stroke(mouth, 10, trim.ink);
  const lamp = area(
    smooth(
      [
        [0.62, 0.52],
        [0.85, 0.59],
        [1.12, 0.65],
        [1.08, 0.56],
        [0.82, 0.48],
      ],
      true,
    ),
    onEdge,
  );
  skin.fill(lamp, { color: '#dff0ff', rough: 0.05, metal: 0.4, glow: '#a8d4ff' });
  skin.stroke(lamp, 6, trim.ink);
  const end = body.around;
  seam(
    skin,
    onEdge,
    [
      [end - 0.45, 0.62],
      [end - 0.8, 0.66],
      [end - 1.05, 0.66],
    ],
    20,
    { color: '#8c0512', rough: 0.1, metal: 0, glow: '#e00a16' },
  );
  // Cut after the sill, seams and vent, so that nothing is painted into the arches.
  for (const x of wheels) skin.fill(disc(onSide(x, radius), arch * body.density), { hole: true });
  const bodyLook = skin.look({ specularIntensity: 0.3 });
  for (const side of sides) stage.add(bodyLook, body.geometry, side);

  // One pass makes a whole seat with its hump and hoop, so the two sides differ only in z.
  for (const z of [0.36, -0.36]) {
    stage.add(leather, cushion(0.2, 0.62, 0.46, 0.4), place(-0.62, 0.84, z, { turn: [0, 0, 10] }));
    stage.add(leather, cushion(0.14, 0.2, 0.3, 0.4), place(-0.71, 1.13, z, { turn: [0, 0, 10] }));
    const hump = way([
      [-0.72, 0.9, z],
      [-1.1, 0.88, z],
      [-1.5, 0.8, z],
      [-1.9, 0.66, z * 0.9],
    ]);
    // The hump shrinks towards the tail from 0.24 to 0.1 in one direction and from 0.22 to 0.02 in
    // the other. The power of 1.2 delays the second: halfway it is still about 0.133 instead of
    // 0.12.
    const size = (t: number): [number, number] => [mix(0.24, 0.1, t), mix(0.22, 0.02, t ** 1.2)];
    stage.add(paint.look, limb(hump, { up: [0, 1, 0], along: 50, around: 32, size }));
    const hoop = Array.from({ length: 13 }, (_, i): Point => {
      // Thirteen points cover half a circle. The hoop starts at z + 0.2, reaches its top of 0.92 +
      // 0.26 = 1.18 at i = 6 and ends at z - 0.2.
      const angle = (i / 12) * (turn / 2);
      return [-0.76, 0.92 + 0.26 * Math.sin(angle), z + 0.2 * Math.cos(angle)];
    });
    stage.add(trim.look, rod(hoop, 0.022));
  }
  // The wheel stands at z 0.36, in front of one seat only. The copy of leather changes the colour
  // and leaves the seats as they are.
  stage.add({ ...leather, color: '#3a2418' }, ring(0.17, 0.018), place(-0.06, 0.86, 0.36, { turn: [0, 90, -20] }));
  // The foot of the screen at x 0.34 is just ahead of the black cockpit, which begins near 0.26.
  addScreen(stage, trim.look, { x: 0.34, y: 0.78, high: 0.3, half: 0.66, back: 0.24 });
  addWheels(stage, body, {
    at: wheels,
    radius,
    arch,
    rim: 0.25,
    metal: { ...trim.look, roughness: 0.3 },
    spokes: 14,
    spoke: spokeTo(0.25, { wide: 0.014 }),
    caliper: '#ffb43c',
    lip: paint.look,
  });
  const tube = Array.from({ length: 12 }, (_, i): Point => {
    // The tube runs from 0.86 to -0.79 and so ends short of both arches, whose edges are at 0.91
    // and -0.83.
    const x = 0.86 - i * 0.15;
    return [x, 0.18, body.depth(x, 0.2) + 0.006];
  });
  stage.add(lit('#0a8ac8', 4), rod(tube, 0.009, { along: 48, around: 8 }));
  stage.scene.add(pool(4, 1.7, '#0a6ac8', 0.7));
  stage.build();
  return { stage, finish };
}
