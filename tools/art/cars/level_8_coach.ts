/*
 * Models a rosebud-shaped coach on four wheels with a dragon stretched out beneath it, and returns
 * it as a stage with a finish and a pose. The helpers for the wheel and the bud supply repeated or
 * curved geometry, and coach places them on a single stage that is built once at the end. The
 * cabin, door and crown hang on one centre [x, y]. Wheels, axles, springs and dragon use fixed
 * coordinates, so moving the centre leaves them behind. The pose adds no geometry and just passes
 * fixed spots and the time to twinkle.
 */
import { Color, TorusGeometry } from 'three';
import { grandCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { blend } from '../studio/locks.ts';
import { type Look, lit, petal } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place, scroll, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { pinkSapphire } from '../studio/stones.ts';
import { pool } from '../studio/wheels.ts';
import { addBeast, roseCoat } from './dragons.ts';
import { addRods, finish, lacquered, night, polished, showroom } from './kit.ts';

const trim = polished('#ffc884', 0.15).look;
const rose = lacquered('#f01c8c', 0.7, 0.24).look;

/** A coach wheel: tall and thin, with a stone in its hub. */
function addCoachWheel(stage: Stage, [x, y, z]: Point, radius: number): void {
  // The hub's position is the frame for the whole wheel: the tori are added in it directly and
  // smaller parts are nested with within, so their coordinates are relative to the hub.
  const seat = place(x, y, z);
  stage.add(rose, new TorusGeometry(radius - 0.03, 0.042, 14, 90), seat);
  stage.add(trim, new TorusGeometry(radius - 0.085, 0.024, 12, 90), seat);
  for (let i = 0; i < 12; i++) {
    const angle = (i / 12) * turn;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    // Three points run from 10% to 95% of the radius. The z offset shrinks from 0.027 near the hub
    // to 0.0015 at the rim, which gives the wheel a slight dish.
    const spoke: Point[] = [0.1, 0.5, 0.95].map((t) => [cos * radius * t, sin * radius * t, 0.03 * (1 - t)]);
    // A spoke is 0.026 thick at both ends and 0.014 in the middle, where the sine reaches 1.
    stage.add(
      trim,
      rod(spoke, (t) => 0.026 - 0.012 * Math.sin(t * Math.PI), { along: 12, around: 10 }),
      seat,
    );
    // The beads on the spokes and the hub stone below are added just for wheels with a positive z,
    // the side on which the door is.
    if (z > 0) stage.add(trim, ball(0.034, 12), within(seat, place(cos * radius * 0.56, sin * radius * 0.56, 0.02)));
  }
  stage.add(trim, ball(0.11), within(seat, place(0, 0, 0, { size: [1, 1, 0.7] })));
  if (z > 0)
    setStone(stage, roundCut, pinkSapphire, within(seat, place(0, 0, 0.09, { size: 0.07 })), {
      plain: true,
      metal: trim,
    });
}

const petals = [new Color('#e8107c'), new Color('#ffb4d4')] as const;
const dawn = new Color('#ffe0d8');

/** The cabin, in the shape of a rosebud. */
const bud = (grow: number) =>
  surface(
    240,
    60,
    (u, v) => {
      // The factor 0.98 stops the angle at about 88 degrees, so the cosine stays above zero before
      // it is raised to 0.62. The bud therefore ends in small openings, not in single points.
      const [around, up] = [u * turn, (v - 0.5) * Math.PI * 0.98];
      // The high power keeps the grooves narrow. The cosine peaks ten times around, at u = 0, 0.1,
      // 0.2 and so on, and each peak pulls the wall in by 5.5%. The tint switches petal colour
      // halfway between, at u = 0.05, 0.15 and so on.
      const fold = 1 - 0.055 * Math.abs(Math.cos(around * 5)) ** 6;
      const out = Math.cos(up) ** 0.62 * fold * (1 - 0.1 * Math.sin(up)) * grow;
      return [Math.cos(around) * out * 0.98, Math.sin(up) * 0.8 * grow, Math.sin(around) * out * 0.78];
    },
    { inverted: true, tint: (u, v) => blend(petals[Math.floor(u * 10 + 0.5) % 2]!, dawn, ease(0.5, 1, v) * 0.45) },
  );

/** A coach that a dragon carries. */
export function coach(): Subject {
  const stage = showroom({ light: night('#ff6ab8'), wide: 6.3, below: 0.42, x: 0.12 });
  // Centre of the cabin. Its underside lies at 1.42 - 0.8 = 0.62, just above the dragon's back.
  const [x, y] = [-0.35, 1.42];
  // Takes over the rose lacquer but with a white base, because the petal colours come from the
  // tint in bud.
  stage.add(
    { ...rose, color: '#ffffff', metalness: 0.2, emissive: '#ff60a0', emissiveIntensity: 0.12 },
    bud(1),
    place(x, y, 0),
  );
  for (let i = 0; i < 10; i++) {
    const around = ((i + 0.5) / 10) * turn;
    const rib = Array.from({ length: 15 }, (_, k): Point => {
      const up = (k / 14 - 0.5) * Math.PI * 0.96;
      const out = Math.cos(up) ** 0.62 * 0.955 * (1 - 0.1 * Math.sin(up));
      return [x + Math.cos(around) * out * 0.98, y + Math.sin(up) * 0.8, Math.sin(around) * out * 0.78];
    });
    stage.add(trim, rod(rib, 0.022, { along: 70 }));
  }
  // The door: an oval window with two rings, lit from inside.
  const inside: Look = { color: '#2a0616', metalness: 0.3, roughness: 0.12, clearcoat: 1 };
  // Frame for the window, its rings, the lamp and the curtains. The depth 0.74 is a little less
  // than the 0.78 of the bud, so the door sits in the wall.
  const door = place(x, y + 0.08, 0.74);
  stage.add(inside, ball(1, 48), within(door, place(0, 0, -0.03, { size: [0.36, 0.44, 0.06] })));
  stage.add(trim, ring(1, 0.09), within(door, place(0, 0, 0.02, { size: [0.38, 0.47, 0.4] })));
  for (let i = 0; i < 20; i++) {
    const angle = (i / 20) * turn;
    // The stones follow an oval of 0.45 by 0.545, outside the metal ring of 0.38 by 0.47. Both
    // must grow together if the window does.
    const spot = place(Math.cos(angle) * 0.45, Math.sin(angle) * 0.545, 0, { size: 0.032 });
    setStone(stage, smallCut, pinkSapphire, within(door, spot), { plain: true, metal: trim });
  }
  stage.add(lit('#ffc078', 3), ball(0.05), within(door, place(0, 0.2, 0.03)));
  // Curtains of petals.
  const silk: Look = petal('#ff8cc4', '#ffe0f0');
  // Multiplying the offset and the tilt by the side gives two mirrored curtains, at x = 0.26 with
  // 10 degrees and x = -0.26 with -10 degrees.
  for (const side of [1, -1])
    stage.add(
      silk,
      ball(1, 32),
      within(door, place(0.26 * side, 0.02, 0, { turn: [0, 0, 10 * side], size: [0.12, 0.4, 0.05] })),
    );
  // A crown on the roof.
  stage.add(trim, ring(0.3, 0.035), place(x, y + 0.78, 0, { turn: [90, 0, 0] }));
  for (let i = 0; i < 10; i++) {
    const angle = (i / 10) * turn;
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    // Each prong leans out from 0.3 to 0.37 and then bends back to 0.36. Even prongs rise to y +
    // 1.12 and odd ones to y + 1.02, so ten prongs alternate evenly around the ring.
    const point: Point[] = [
      [x + cos * 0.3, y + 0.78, sin * 0.3],
      [x + cos * 0.37, y + 0.94, sin * 0.37],
      [x + cos * 0.36, y + (i % 2 ? 1.02 : 1.12), sin * 0.36],
    ];
    stage.add(
      trim,
      rod(point, (t) => 0.045 * (1 - t) + 0.01),
    );
    // Index 2 is the tip, so the prong has to keep its three points in this order.
    stage.add(trim, ball(0.035, 12), place(...point[2]!));
  }
  stage.stone(grandCut, pinkSapphire, place(x, y + 1.02, 0.05, { size: 0.19 }));

  // The height of each hub equals the wheel's radius, so the wheels stand at y = 0. The rim's tube
  // reaches 0.012 beyond the radius.
  for (const z of [0.86, -0.86]) {
    addCoachWheel(stage, [-1.55, 0.7, z], 0.7);
    addCoachWheel(stage, [1.35, 0.52, z], 0.52);
  }
  // Axles between the wheels. The positions repeat the x, height and z of the wheels above and
  // must change with them.
  for (const [at, high] of [
    [-1.55, 0.7],
    [1.35, 0.52],
  ] as const)
    stage.add(
      trim,
      rod(
        [
          [at, high, -0.86],
          [at, high, 0.86],
        ],
        0.05,
      ),
    );
  // Scroll-shaped springs that carry the cabin.
  addRods(stage, trim, scroll(-1.5, 0.72, 115, 1.5, -330, { z: 0.55, steps: 24 }), (t) => 0.06 * (1 - 0.6 * t));
  addRods(stage, trim, scroll(0.95, 0.62, 70, 1.2, 330, { z: 0.55, steps: 24 }), (t) => 0.055 * (1 - 0.6 * t));
  // The line starts at the neck, just below the head, runs under the cabin at y = 0.5 and ends in
  // the curled tail behind the coach.
  addBeast(stage, {
    coat: roseCoat,
    thick: 0.2,
    line: [
      [2.2, 1.72, 0],
      [2.02, 1.42, 0],
      [2.04, 1.08, 0],
      [1.86, 0.74, 0],
      [1.3, 0.58, 0],
      [0.4, 0.5, 0],
      [-0.6, 0.5, 0],
      [-1.5, 0.62, 0],
      [-2.2, 0.86, 0],
      [-2.58, 1.3, 0],
      [-2.42, 1.8, 0],
      [-2.06, 1.9, 0],
      [-1.94, 1.66, 0],
    ],
    head: { at: [2.24, 1.9, 0.02], size: 0.36, pitch: -4, long: 0.8, antlers: [1, 0.8, 1] },
    flames: 26,
  });
  stage.scene.add(pool(4.6, 1.7, '#ff3c9c', 0.5));
  stage.build();
  // The spots lie slightly in front of the crown's big stone and the two hubs on the door side,
  // whose stones sit at z = 0.86 + 0.09 = 0.95. The hub spots are plain numbers and don't follow
  // the wheels.
  const spots = [
    { at: [x, y + 1.08, 0.2] as Point, size: 52, phase: 0 },
    { at: [-1.55, 0.72, 1] as Point, size: 32, phase: 0.03 },
    { at: [1.35, 0.55, 1] as Point, size: 28, phase: 0.06 },
  ];
  return { stage, finish, pose: (t) => twinkle(stage, spots, t) };
}
