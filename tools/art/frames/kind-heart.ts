/*
 * Builds a pink ring with a great glass heart at the lower right, a silk bow at the upper left and
 * eight smaller hearts between them. The heart geometries and the golden rim are made once, when
 * the module loads, and reused at many places and sizes, so they must not be changed in place. The
 * bow and the great heart are built around their own origin on a stage that is moved to its spot.
 */
import { type BufferGeometry, Color } from 'three';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';
import { heart, heartLine } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, polar } from '../subjects/portrait.ts';
import { addSilkBow } from '../subjects/silk_bow.ts';

/** Glass with a dark edge. It is brightest below, opposite the lamp. */
const glass: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.16,
  specularColor: '#ffb0c0',
  clearcoat: 1,
  clearcoatRoughness: 0.03,
  emissive: '#ffffff',
  emissiveIntensity: 0.5,
};
const enamelled: Look = { ...enamel('#d81c64'), emissive: '#a00848', emissiveIntensity: 0.25 };
const satin: Look = {
  color: '#ffffff',
  metalness: 0.3,
  roughness: 0.3,
  specularColor: '#ffc0dc',
  clearcoat: 0.3,
  clearcoatRoughness: 0.25,
  emissive: '#ffffff',
  emissiveIntensity: 0.12,
};
/**
 * Colours a heart by the direction of its surface: dark where it turns away from the viewer, full
 * where it faces him. The light spot has its centre at x = 0.12, y = -0.42, where it takes up to
 * 85% of the last colour.
 */
function blown(edge: string, body: string, heartlight: string): BufferGeometry {
  const [dark, full, light] = [edge, body, heartlight].map((color) => new Color(color)) as [Color, Color, Color];
  return tinted(heart(0.8, 72), (at, facing) =>
    dark
      .clone()
      .lerp(full, ease(0.1, 0.75, facing.z))
      .lerp(
        light,
        0.85 * Math.exp(-(((at.x - 0.12) / 0.5) ** 2) - ((at.y + 0.42) / 0.3) ** 2) * ease(0, 0.6, facing.z),
      ),
  );
}
const red = blown('#6c0018', '#e00428', '#ff5c58');
const pink = blown('#b00858', '#ff3c8c', '#ffc0c8');
const golden = heart(0.7, 20);

/** The golden edge of a small heart. */
const rim = rod(
  Array.from({ length: 50 }, (_, i) => heartLine(i / 50, 1.07)),
  0.1,
  { along: 120, around: 8, closed: true },
);

/** The distance of the bow's knot, and the path of its ends: degrees, distance, depth. */
const knot = 0.89;
/**
 * One end of the ribbon, starting at the knot; the other is made by negating the angles.
 */
const ends = [
  [0, 0.89, -0.02],
  [10, 0.92, -0.04],
  [22, 0.89, -0.06],
  [34, 0.9, -0.04],
  [45, 0.88, -0.05],
] as const;
/** A point on the ring, relative to the knot. */
function beside(angle: number, away: number, z: number): Point {
  // The bow's stage has its origin at the knot, so the knot's distance is taken off. The first
  // entry of `ends` becomes 0, 0, -0.02, right at the origin.
  const [x, y] = polar(angle, away);
  return [x, y - knot, z];
}

/** A heart of red glass in a wreath of diamonds, as large as possible without touching the portrait. */
function addGreatHeart(stage: Stage): void {
  const outline = (grow: number, z: number) => Array.from({ length: 60 }, (_, i) => heartLine((i + 0.5) / 60, grow, z));
  // Squeezed in depth to 0.09, so that it serves as a flat back plate for the glass and the
  // diamonds.
  stage.add(warmGold, golden, place(0, 0, -0.03, { size: [0.235, 0.235, 0.09] }));
  stage.add(gold, rod(outline(0.237, 0), 0.015, { along: 200, closed: true }));
  stage.add(gold, rod(outline(0.191, 0.05), 0.01, { along: 160, closed: true }));
  stage.add(glass, red, place(0, 0, 0.04, { size: 0.188 }));
  // A closed curve returns its first point again as its last: 37 points for 36 steps. Dropping one
  // avoids two diamonds in the same spot. The factor 0.2165 keeps the row between the two golden
  // wires.
  for (const { x, y } of way(outline(0.2165, 0), true).getSpacedPoints(36).slice(1)) {
    setStone(stage, smallCut, diamond, place(x, y, 0.045, { size: 0.0155 }), { plain: true });
  }
}

/** A large heart with small ones above it, and a ribbon. */
export default function kindHeart(): Subject {
  const stage = frameStage();
  band(stage, enamelled, 0.645, 0.765, 0.05);
  hoop(stage, gold, 0.643, 0.023, 0.03);
  hoop(stage, gold, 0.772, 0.022, 0.02);
  // Small golden hearts around the ring, with a pearl between each two.
  for (let i = 0; i < 26; i++) {
    // The count must stay even, or two hearts would meet where the ring closes.
    const angle = (i * 360) / 26;
    if (i % 2) stage.add(pearl, ball(0.018, 16), around(angle, 0.706, 0.055));
    else stage.add(warmGold, golden, around(angle, 0.706, 0.05, { size: 0.036 }));
  }
  addSilkBow(
    stage.at(around(-45, knot, 0.16)),
    { look: satin, dye: ['#a80850', '#ff5c9c', '#ffd0e2', '#c01460'] },
    [1, -1].map((side) => ends.map(([angle, away, z]) => beside(side * angle, away, z))),
  );
  // Covers the knot: the same angle and distance as the bow, but 0.21 further forward.
  setStone(stage, roundCut, diamond, around(-45, knot, 0.37, { size: 0.046 }), { rim: 0.24, beads: true });
  // The lean undoes the turn of 135 degrees that comes with the place on the ring, and leaves the
  // heart tilted by 12 degrees.
  addGreatHeart(stage.at(around(135, 0.91, 0.2, { lean: -147 })));
  // Four hearts on both sides of the great one, in mirrored pairs: 97 and 173 are both 38 degrees
  // from 135 and have the same size.
  for (const [i, [angle, away, size]] of (
    [
      [97, 0.845, 0.112],
      [74, 0.86, 0.1],
      [55, 0.85, 0.075],
      [39, 0.84, 0.055],
      [173, 0.85, 0.112],
      [196, 0.86, 0.1],
      [215, 0.85, 0.075],
      [231, 0.84, 0.055],
    ] as const
  ).entries()) {
    // Taking off the angle sets the heart upright, and the rest tilts neighbours in opposite
    // directions. The first one, at 97 degrees, gets -97 - 14 = -111.
    const at = around(angle, away, 0.12, { lean: -angle + (i % 2 ? 16 : -14), size });
    stage.add(glass, i % 2 ? red : pink, at);
    stage.add(gold, rim, at);
  }
  return framed(stage, { glow: 1.1 }, [], 0.94);
}
