/*
 * Builds a low race car out of a painted body, a painted cabin and loose parts, and returns its
 * stage with a pose function for the twinkles. Paint goes onto each shell layer by layer, later
 * areas covering earlier ones, and then becomes a look that is added to the stage with the
 * geometry. Loose parts share the car's coordinates, with x towards the nose, y up and z to the
 * side, and some ask the body or cabin where its surface lies. The parts are added before the
 * stage is built.
 */
import { buildBody, buildCabin } from '../studio/bodywork.ts';
import { quartzCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Spot, smooth } from '../studio/lacquer.ts';
import { type Look, lit } from '../studio/looks.ts';
import { curve, mix } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { limb, plate, rod, tile } from '../studio/shapes.ts';
import { twinkle } from '../studio/stars.ts';
import { type Stone, topaz } from '../studio/stones.ts';
import { pool } from '../studio/wheels.ts';
import {
  addRods,
  addWheels,
  black,
  finish,
  glass,
  lacquered,
  night,
  polished,
  seam,
  showroom,
  sides,
  spokeTo,
} from './kit.ts';

/**
 * Axle positions, front first. The body shape, the cut openings and the wheels share this list, so
 * moving an axle here moves them together.
 */
const wheels = [1.42, -1.35];
/**
 * The arch is 0.035 larger than the wheel, which leaves a visible gap around the tyre.
 */
const [radius, arch] = [0.36, 0.395];
const ice: Stone = { color: '#c8f0ff', depth: '#1a6ac8', fire: 0.05 };

/** A wedge-shaped race car with crystals on its back. */
export function prototype(): Subject {
  const stage = showroom({ light: night('#58b8ff'), wide: 5.6, below: 0.5, x: -0.12 });
  const paint = lacquered('#d8ecff', 0.55, 0.25);
  const blue = lacquered('#2a7cf0', 0.85, 0.25);
  // Matt, because a flat surface that faces the camera would reflect as one pale patch.
  const matt: Look = { color: '#0e2a78', metalness: 0, roughness: 0.8, specularIntensity: 0.2 };
  const trim = polished('#f0f8ff');
  const body = buildBody({
    length: 4.8,
    width: 2.04,
    corner: 4.4,
    wheels,
    arch,
    axle: radius,
    flare: 0.08,
    crest: 0.09,
    sill: curve([-2.4, 0.4], [-2, 0.24], [-1.7, 0.13], [1.7, 0.11], [2.4, 0.12]),
    shoulder: curve(
      [-2.4, 0.8],
      [-1.9, 0.86],
      [-1.3, 0.87],
      [-0.6, 0.74],
      [0.2, 0.66],
      [1, 0.72],
      [1.45, 0.73],
      [1.9, 0.54],
      [2.4, 0.26],
    ),
    crown: curve([-2.4, 0], [-1, 0.04], [0.6, 0.04], [1.4, -0.06], [2.4, 0.02]),
    nose: curve([0, -0.03], [0.2, 0], [0.6, 0.05], [1, 0.2]),
    side: curve([0, 0], [0.08, 0], [0.14, 0.07], [0.4, 0.15], [0.6, 0.1], [0.75, 0.01], [0.9, 0.04], [1, 0.13]),
    tail: curve([0, 0.3], [0.3, 0.1], [0.7, 0], [1, 0.06]),
  });
  const skin = body.lacquer(paint.ink);
  const { onSide, onEdge, onTop } = body;
  const flash: Spot[] = [
    [-2.5, 0.6],
    [-1.9, 0.62],
    [-0.9, 0.5],
    [0, 0.38],
    [0.96, 0.33],
    [0.96, 0.1],
    [-2.5, 0.1],
  ];
  skin.fill(area(smooth(flash), onSide), blue.ink);
  // The first five points are the upper edge of the flash. The last two close the area below, so
  // the bright line leaves them out.
  seam(skin, onSide, flash.slice(0, 5), 8, trim.ink);
  skin.fill(
    area(
      smooth(
        [
          [0.1, 0.6],
          [-0.7, 0.66],
          [-0.9, 0.56],
          [-0.8, 0.44],
          [-0.3, 0.46],
        ],
        true,
      ),
      onSide,
    ),
    black,
  );
  // Painted after the flash because it covers its lower edge: at the tail the flash reaches down
  // to 0.1, while this black strip rises to 0.3.
  skin.fill(
    area(
      [
        [-2.5, 0],
        [2.5, 0],
        [2.5, 0.15],
        [1, 0.15],
        [-1, 0.16],
        [-2.5, 0.3],
      ],
      onSide,
    ),
    black,
  );
  skin.fill(
    area(
      [
        [2.4, 0.72],
        [0.6, 0.6],
        [0.6, 1.1],
        [2.4, 1.1],
      ],
      onTop,
    ),
    blue.ink,
  );
  seam(
    skin,
    onTop,
    [
      [2.4, 0.72],
      [0.6, 0.6],
    ],
    8,
    trim.ink,
  );
  const lamp = area(
    smooth(
      [
        [0.72, 0.29],
        [1, 0.38],
        [1.42, 0.5],
        [1.3, 0.38],
        [1, 0.3],
      ],
      true,
    ),
    onEdge,
  );
  skin.fill(lamp, { color: '#0a1c30', rough: 0.1, metal: 0.3 });
  seam(
    skin,
    onEdge,
    [
      [0.74, 0.3],
      [1, 0.37],
      [1.38, 0.48],
    ],
    12,
    { color: '#fff', rough: 0.3, metal: 0, glow: '#b8e4ff' },
  );
  // Distances for onEdge start at 0 in the middle of the nose and reach body.around at the tail.
  // Measuring back from the end keeps the tail lamps in place when the body changes length.
  const end = body.around;
  seam(
    skin,
    onEdge,
    [
      [end - 0.3, 0.68],
      [end - 0.9, 0.7],
      [end - 1.2, 0.72],
    ],
    13,
    { color: '#fff', rough: 0.3, metal: 0, glow: '#ff3050' },
  );
  // The openings are cut after the paint, since an area filled later would run across them. The
  // arch is in car units and the disc is drawn in units of the skin, hence the factor
  // body.density.
  for (const x of wheels) skin.fill(disc(onSide(x, radius), arch * body.density), { hole: true });
  const bodyLook = skin.look({ emissiveIntensity: 2.2, specularIntensity: 0.25 });

  const cabin = buildCabin({
    from: -1.5,
    to: 1.3,
    lean: 0.32,
    corner: 2.3,
    bow: 0.3,
    belt: curve([-1.5, 0.84], [-0.6, 0.74], [0.2, 0.68], [1.3, 0.7]),
    roof: curve([-1.5, 0.88], [-0.9, 1.02], [-0.3, 1.13], [0.1, 1.14], [0.5, 1.05], [1.3, 0.72]),
    half: curve([-1.5, 0.3], [-0.4, 0.62], [0.4, 0.64], [1.3, 0.4]),
  });
  const house = cabin.lacquer(glass);
  // The whole cabin starts as glass, and paint covers its solid rear. The area runs on to -1.6
  // although the cabin ends at -1.5, so no strip of glass is left at the back.
  house.fill(
    area(
      smooth([
        [-0.4, 0],
        [-0.62, 0.4],
        [-0.5, 1.1],
        [-1.6, 1.1],
        [-1.6, 0],
      ]),
      cabin.onSkin,
    ),
    blue.ink,
  );
  seam(
    house,
    cabin.onSkin,
    [
      [-0.4, 0],
      [-0.62, 0.4],
      [-0.5, 1.1],
    ],
    14,
    trim.ink,
  );
  seam(
    house,
    cabin.onSkin,
    [
      [0.5, 0],
      [0.1, 0.5],
      [0.16, 1],
    ],
    10,
    trim.ink,
  );
  const houseLook = house.look({ specularIntensity: 0.3 });
  for (const side of sides) {
    stage.add(bodyLook, body.geometry, side);
    stage.add(houseLook, cabin.geometry, side);
  }
  addWheels(stage, body, {
    at: wheels,
    radius,
    arch,
    rim: 0.28,
    width: 0.28,
    metal: { ...trim.look, roughness: 0.3 },
    spokes: 10,
    spoke: spokeTo(0.28, { bent: true }),
    caliper: '#2a7cf0',
    lip: trim.look,
    sunk: 0.03,
  });
  // The rear wing on two struts.
  const wing = way([
    [-2.2, 1.42, 0.98],
    [-2.2, 1.45, 0],
    [-2.2, 1.42, -0.98],
  ]);
  stage.add(blue.look, limb(wing, { up: [0.12, 1, 0], along: 60, around: 28, size: () => [0.24, 0.032] }));
  for (const side of [1, -1]) {
    stage.add(matt, plate(tile(0.6, 0.2, 0.09), 0.012, 0.008), place(-2.22, 1.4, side));
    stage.add(
      trim.look,
      rod(
        [
          [-1.94, 1.5, side],
          [-2.2, 1.51, side],
          [-2.5, 1.5, side],
        ],
        0.016,
      ),
      place(),
    );
  }
  addRods(
    stage,
    trim.look,
    [
      [-1.85, 0.84, 0.42],
      [-2.05, 1.1, 0.42],
      [-2.16, 1.4, 0.42],
    ],
    0.03,
  );
  // Crystals along the back, larger towards the rear.
  for (let i = 0; i < 7; i++) {
    // Runs from 0 to 1, so the divisor must stay one less than the count. The fourth crystal has
    // part 0.5, which makes it 0.34 high and puts it at x -1.085.
    const part = i / 6;
    const size: Point = [mix(0.16, 0.42, part), mix(0.18, 0.5, part), mix(0.16, 0.42, part)];
    const x = mix(-0.55, -1.62, part);
    const z = i % 2 ? 0.07 : -0.05;
    // Adding half the height lifts the middle of the crystal above the roof, so a larger one does
    // not sink deeper. The lean repeats 28, 34 and 40 degrees to keep the row irregular.
    stage.stone(
      quartzCut,
      ice,
      place(x, cabin.at(x, 1)[1] + size[1] * 0.5, z, { turn: [0, i * 20, 28 + 6 * (i % 3)], size }),
    );
  }
  setStone(stage, roundCut, topaz, place(-1.02, 0.5, 1, { size: 0.07 }), { metal: trim.look });
  // The twelve points run from x 0.96 to -0.91, just inside the wheel openings, whose edges lie at
  // 1.025 and -0.955. Taking z from the body makes the tube bend with the flank, and an offset
  // smaller than its radius of 0.01 keeps it touching the paint.
  const tube = Array.from({ length: 12 }, (_, i): Point => {
    const x = 0.96 - i * 0.17;
    return [x, 0.14, body.depth(x, 0.15) + 0.008];
  });
  stage.add(lit('#58b8ff', 5), rod(tube, 0.01, { along: 48, around: 8 }));
  stage.scene.add(pool(4.8, 2, '#58b8ff', 0.55));
  stage.build();
  const spots = [
    { at: [1.5, 0.68, 0.98] as Point, size: 34, phase: 0 },
    { at: [-1.6, 1.4, 0.1] as Point, size: 38, phase: 0.03 },
  ];
  return { stage, finish, pose: (t) => twinkle(stage, spots, t) };
}
