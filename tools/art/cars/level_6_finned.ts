/*
 * Builds an open cruiser with tail fins, using one painted body and no cabin. The seats, the
 * steering wheel and a screen borrowed from the roadster stand on top of it, and the fins are flat
 * outlines given thickness. Paint, holes and the finished look come first, then parts are added
 * for both sides or at points read from the body's surface. Once the stage is built, the pose
 * function draws the twinkles for a given time.
 */
import { DoubleSide, Shape } from 'three';
import { buildBody } from '../studio/bodywork.ts';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Spot, smooth } from '../studio/lacquer.ts';
import { type Look, lit } from '../studio/looks.ts';
import { curve } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, plate, ring, rod } from '../studio/shapes.ts';
import { twinkle } from '../studio/stars.ts';
import { ruby } from '../studio/stones.ts';
import { pool } from '../studio/wheels.ts';
import { coral, coralTwig } from '../subjects/coral.ts';
import {
  addRods,
  addWheels,
  black,
  finish,
  lacquered,
  lens,
  night,
  polished,
  seam,
  showroom,
  sides,
  spokeTo,
} from './kit.ts';
import { addScreen } from './level_2_roadster.ts';

const wheels = [1.75, -1.5];
const [radius, arch] = [0.36, 0.39];
const cream: Look = { color: '#fff0dc', metalness: 0, roughness: 0.45, clearcoat: 0.4 };

/** An open cruiser with large fins and corals. */
export function finned(): Subject {
  const stage = showroom({ light: night('#ff9a5a'), wide: 6.65, below: 0.72, x: -0.14 });
  const paint = lacquered('#ff4a2c', 0.7, 0.24);
  const trim = polished('#ffd07a');
  const body = buildBody({
    length: 5.6,
    width: 2.02,
    corner: 6,
    wheels,
    arch,
    axle: radius,
    flare: 0.03,
    sill: curve([-2.8, 0.4], [-2.2, 0.26], [2.2, 0.24], [2.8, 0.34]),
    shoulder: curve([-2.8, 0.8], [-1.6, 0.86], [0, 0.84], [1.6, 0.88], [2.5, 0.86], [2.8, 0.78]),
    crown: curve([-2.8, 0], [0.6, 0.06], [2.8, 0.03]),
    nose: curve([0, 0.12], [0.2, 0.03], [0.5, 0.08], [0.8, 0], [1, 0.08]),
    side: curve([0, 0.12], [0.15, 0.04], [0.45, 0.05], [0.6, 0.02], [0.64, 0], [0.8, 0.01], [0.94, 0.04], [1, 0.1]),
    tail: curve([0, 0.16], [0.2, 0.02], [0.6, 0], [1, 0.1]),
  });
  const skin = body.lacquer(paint.ink);
  const { onSide, onEdge, onTop } = body;
  // A cream-coloured wave along the side, between golden lines.
  const wave: Spot[] = [
    [1.3, 0.66],
    [0.4, 0.6],
    [-0.6, 0.46],
    [-1, 0.4],
    [-1, 0.62],
    [-1.6, 0.78],
    [-2.8, 0.76],
  ];
  const under: Spot[] = [
    [-2.8, 0.56],
    [-2, 0.6],
    [-1.95, 0.4],
    [-1.05, 0.3],
    [0, 0.4],
    [0.8, 0.56],
  ];
  // The upper edge runs from front to rear and the lower edge back from rear to front, so joining
  // the lists goes once round the shape. Reversing one of them would make the outline cross
  // itself.
  const shape = area(smooth([...wave, ...under], true), onSide);
  skin.fill(shape, { color: '#fff0dc', rough: 0.25, metal: 0.3 });
  skin.stroke(shape, 11, trim.ink);
  seam(
    skin,
    onSide,
    [
      [2.75, 0.72],
      [1.3, 0.66],
    ],
    12,
    trim.ink,
  );
  skin.fill(
    area(
      [
        [-2.8, 0],
        [2.8, 0],
        [2.8, 0.28],
        [-2.8, 0.31],
      ],
      onSide,
    ),
    trim.ink,
  );
  seam(
    skin,
    onSide,
    [
      [0.5, 0.9],
      [0.52, 0.32],
      [-0.7, 0.32],
      [-0.74, 0.9],
    ],
    5,
  );
  // The open interior is black paint and not a hole, so the body stays closed beneath the seats.
  skin.fill(
    area(
      [
        [0.36, 0.12],
        [0.36, 1.1],
        [-1.3, 1.1],
        [-1.3, 0.12],
      ],
      onTop,
    ),
    black,
  );
  // The outline starts at 0, the middle of the nose, so it describes half of the mouth. The skin
  // is shown on both sides, and the second half comes from there.
  const mouth = area(
    smooth(
      [
        [0, 0.66],
        [0.6, 0.66],
        [0.76, 0.54],
        [0.6, 0.42],
        [0, 0.42],
      ],
      true,
    ),
    onEdge,
  );
  skin.fill(mouth, black);
  for (let i = 0; i < 5; i++)
    seam(
      skin,
      onEdge,
      [
        [0, 0.45 + i * 0.045],
        [0.68, 0.45 + i * 0.045],
      ],
      9,
      trim.ink,
    );
  // Drawn after the bars, so the thicker outline covers their outer ends.
  skin.stroke(mouth, 14, trim.ink);
  // The golden strip along the sill passes straight through both wheel positions, so the holes
  // must come after it.
  for (const x of wheels) skin.fill(disc(onSide(x, radius), arch * body.density), { hole: true });
  const bodyLook = skin.look({ specularIntensity: 0.25 });
  for (const side of sides) stage.add(bodyLook, body.geometry, side);

  const fin = new Shape();
  // The outline is given in the car's own x and y, which is why the plates need no shift except in
  // z. The foot at 0.78 lies below the shoulder line of the body, so no gap shows, and the tip at
  // -3.06 reaches 0.26 beyond the tail.
  fin.moveTo(-0.7, 0.8);
  fin.bezierCurveTo(-1.5, 0.94, -2.3, 1.14, -3.06, 1.62);
  fin.quadraticCurveTo(-2.84, 1.2, -2.72, 0.78);
  fin.lineTo(-0.7, 0.78);
  const finLook: Look = { ...paint.look, side: DoubleSide };
  for (const side of [1, -1]) {
    const z = 0.86 * side;
    stage.add(finLook, plate(fin, 0.05, 0.03), place(0, 0, z));
    // These points trace the fin slightly outside its outline, with the tip at 1.66 against 1.62.
    // They are separate numbers and must be changed along with the shape.
    const edge: Point[] = [
      [-0.7, 0.83, z],
      [-1.5, 0.98, z],
      [-2.3, 1.22, z],
      [-3.07, 1.66, z],
      [-2.87, 1.22, z],
      [-2.75, 0.8, z],
    ];
    stage.add(trim.look, rod(edge, 0.024, { along: 120 }));
    // Each ray starts 0.26 further back and ends 0.105 higher, from 0.99 for the first to 1.41 for
    // the last. Multiplying the offset by side keeps them on the outer face of the fin.
    for (let i = 0; i < 5; i++) {
      const x = -1.5 - i * 0.26;
      const ray: Point[] = [
        [x, 0.86, z + 0.06 * side],
        [x - 0.18, 0.9 + i * 0.06, z + 0.06 * side],
        [x - 0.34, 0.99 + i * 0.105, z + 0.05 * side],
      ];
      stage.add(
        trim.look,
        rod(ray, (t) => 0.02 * (1 - t) + 0.004),
      );
    }
    for (const y of [0.92, 1.1]) {
      stage.add(trim.look, ring(0.06, 0.016), place(-2.84, y, z, { turn: [0, 90, 0] }));
      stage.add(lit('#ff2a10', 4), ball(0.055), place(-2.86, y, z, { size: [2.2, 1, 1] }));
    }
    // The outer lamp sits 0.2 further out, 0.07 further back and turned by 14 degrees, to follow
    // the rounded corner. Including side in the angle mirrors the turn: 76 degrees on one side,
    // 104 on the other.
    for (const [i, y] of [0.74, 0.74].entries()) {
      const lamp = 0.62 + i * 0.2;
      stage.add(
        trim.look,
        ring(0.095, 0.018),
        place(2.78 - i * 0.07, y, lamp * side, { turn: [0, 90 - 14 * side * i, 0] }),
      );
      stage.add(lens, ball(0.085), place(2.75 - i * 0.07, y, lamp * side, { size: [0.6, 1, 1] }));
    }
  }
  for (const [x, high] of [
    [-0.32, 0.4],
    [-1.18, 0.42],
  ] as const) {
    // The turn of 9 degrees tips the tops of the seats towards the rear.
    stage.add(cream, cushion(0.22, high + 0.24, 1.5, 0.35), place(x, 0.92, 0, { turn: [0, 0, 9] }));
  }
  stage.add({ ...cream, color: '#7a1a10' }, ring(0.19, 0.018), place(0.2, 0.96, 0.42, { turn: [0, 90, -20] }));
  addScreen(stage, trim.look, { x: 0.66, y: 0.88, high: 0.42, half: 0.82, back: 0.3 });
  addWheels(stage, body, {
    at: wheels,
    radius,
    arch,
    rim: 0.23,
    metal: { ...trim.look, roughness: 0.28 },
    spokes: 20,
    spoke: spokeTo(0.23, { wide: 0.012 }),
    caliper: '#a81810',
    lip: trim.look,
  });
  // The band lies between the rim at 0.23 and the tyre's edge at 0.36. Its z is read at height
  // 0.36 + 0.39 = 0.75, the top of the opening, and set 0.02 inwards.
  for (const x of wheels)
    stage.add(cream, ring(0.275, 0.03), place(x, radius, body.depth(x, radius + arch) - 0.02, { size: [1, 1, 0.4] }));
  // Corals on the boot and the bonnet.
  for (let i = 0; i < 7; i++) {
    const spot = place(-1.75 - (i % 4) * 0.24, 0.84, -0.5 + i * 0.17, {
      turn: [0, 0, 24 - i * 6],
      size: 0.5 + 0.12 * (i % 3),
    });
    stage.add(coral, coralTwig(i + 3, 0.1), spot);
  }
  setStone(stage, roundCut, ruby, place(0.92, 0.62, 1.01, { size: 0.07 }), { metal: trim.look });
  // The row falls from 0.52 to 0.384 and so stays within the cream wave. Reading the depth at each
  // stone's own x and y keeps all nine on the curved flank.
  for (let i = 0; i < 9; i++) {
    const [x, y] = [0.62 - i * 0.19, 0.52 - i * 0.017];
    setStone(stage, smallCut, ruby, place(x, y, body.depth(x, y) + 0.012, { size: 0.034 }), {
      plain: true,
      metal: trim.look,
    });
  }
  // The path ends at z 0, so it describes the bumper from one corner to the middle.
  addRods(
    stage,
    trim.look,
    [
      [2.72, 0.4, 0.9],
      [2.88, 0.38, 0.6],
      [2.92, 0.38, 0],
    ],
    0.05,
  );
  stage.scene.add(pool(5.6, 1.9, '#ff5a20', 0.55));
  stage.build();
  const spots = [
    { at: [-3.05, 1.64, 0.9] as Point, size: 46, phase: 0 },
    { at: [2.8, 0.8, 0.7] as Point, size: 34, phase: 0.03 },
    { at: [0.4, 1.3, 0.6] as Point, size: 24, phase: 0.06 },
  ];
  return { stage, finish, pose: (t) => twinkle(stage, spots, t) };
}
