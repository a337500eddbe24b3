/*
 * Models a four-leaf clover with engraved veins and dew drops, then shows it spinning into view
 * with a shine and a few sparks. One leaf is shaped and coloured once and placed four times. The
 * vein function serves both the relief and the colour, so the pale lines lie exactly in the
 * grooves. In the show, the shine and the glints use the clover's own pose function and therefore
 * follow its spin.
 */
import { type BufferGeometry, Color } from 'three';
import { burst, glints, shine, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { glint, glow, sweep } from '../studio/lights.ts';
import type { Look } from '../studio/looks.ts';
import { bell, ease } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';
import { heart } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { timing } from '../timing.ts';

/**
 * White, because the actual greens are painted on by tinted.
 */
const green: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.5,
  specularColor: '#c8ffb0',
  clearcoat: 0.22,
  clearcoatRoughness: 0.35,
};
const dew: Look = { color: '#7fe87a', metalness: 0.3, roughness: 0.03, clearcoat: 1 };
const [dark, fresh, pale] = [new Color('#06621f'), new Color('#1fae3c'), new Color('#a6f06a')];

/** 1 on the veins of a leaf, 0 between them. */
function veins(x: number, y: number): number {
  // The absolute value makes both halves of the leaf alike.
  const side = Math.abs(x);
  // Counts side veins, which lie 0.21 apart and rise outwards in a curve. Whole numbers are on a
  // vein.
  const along = (y - 0.75 * side + 0.35 * side * side + 2) / 0.21;
  // The difference to the nearest whole number is the distance to the closest side vein. At x =
  // 0.2, y = 0 along is 8.88, so that point is 0.12 of a step from vein 9. The side veins fade out
  // between 0.4 and 0.95 from the middle.
  const branch = bell(0, 0.085, along - Math.round(along)) * ease(0.95, 0.4, side);
  return Math.max(bell(0, 0.04, side), 0.6 * branch);
}

/** Engraves the veins into a leaf. */
function veined(leaf: BufferGeometry): BufferGeometry {
  // Changes the given geometry in place and returns the same object.
  const { position } = leaf.attributes;
  for (let i = 0; i < position!.count; i++) {
    const [x, y, z] = [position!.getX(i), position!.getY(i), position!.getZ(i)];
    // Works on the front alone. A broad trough lowers the middle by up to 35 percent, then the
    // veins cut up to 0.022 deeper: on the middle vein a z of 0.2 becomes 0.108. The last factor
    // weakens the cut near z = 0, so thin edges are not pushed through to the back.
    if (z > 0) position!.setZ(i, z * (1 - 0.35 * bell(0, 0.16, x)) - 0.022 * veins(x, y) * ease(0, 0.08, z));
  }
  // The moved points need new normals, or the light would still fall as on the smooth leaf.
  leaf.computeVertexNormals();
  return leaf;
}

function clover(): Subject {
  const stage = new Stage({ width: 320, height: 320, view: 2.6, lift: 0, light: dayLight });
  // Each leaf is a heart with its tip in the middle and a pale band.
  const leaf = tinted(veined(heart(0.2, 220)), (at) => {
    // Distance from the tip of the heart. The colour runs from dark at the tip to fresh at 1.1,
    // with the pale band just beyond.
    const away = Math.hypot(at.x * 0.9, at.y + 1.1);
    const vein = 0.5 * veins(at.x, at.y);
    return dark
      .clone()
      .lerp(fresh, ease(0.1, 1.1, away))
      .lerp(pale, Math.min(1, 0.4 * bell(1.1 + 0.2 * Math.abs(at.x), 0.12, away) + vein));
  });
  // One common tilt for the leaves, base, stem and dew, so the plant turns as a whole.
  const tilt = place(0, 0, 0, { turn: [-8, 6, 9] });
  for (let i = 0; i < 4; i++) {
    const spread = place(0, 0, 0, { turn: [0, 0, 45 + i * 90] });
    // Read from the inside out: the leaf is shrunk and moved up until its tip is near the centre,
    // then turned to its quarter, then tilted with the plant.
    stage.add(green, leaf, within(tilt, within(spread, place(0, 0.645, 0.03, { turn: [14, 0, 0], size: 0.56 }))));
  }
  // Fills the gap between the tips of the four leaves.
  const base = tinted(ball(0.27), () => fresh);
  stage.add(green, base, within(tilt, place(0, 0, -0.14, { size: [1, 1, 0.2] })));
  const stem: Point[] = [
    [0, 0, -0.05],
    [0.06, -0.5, -0.12],
    [0.2, -0.95, -0.1],
    [0.46, -1.28, 0],
  ];
  stage.add(
    green,
    tinted(
      rod(stem, (t) => 0.05 + 0.03 * t),
      () => fresh,
    ),
    tilt,
  );
  // The drops skip the turn of the leaves, so their positions are given in the frame of the whole
  // clover.
  stage.add(dew, ball(0.085), within(tilt, place(-0.5, 0.62, 0.26, { size: [1, 1, 0.6] })));
  stage.add(dew, ball(0.05), within(tilt, place(0.62, 0.3, 0.25, { size: [1, 1, 0.6] })));
  stage.build().fit(0.03);
  // Sits just above the larger dew drop, slightly in front of it.
  const spots = [{ at: [-0.5, 0.7, 0.4] as Point, size: 30, phase: 0.25 }];
  return { stage, finish: { exposure: 1.05 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: {
    clover: { subject: clover },
    glow: glow('#8aff5a', 96),
    glint: glint('#f4ffd0'),
    sweep: sweep([150, 320]),
  },
  still: 'clover',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.clover;
    const show = new Show(pictures, { width: 360, height: 360, seconds });
    // The spin starts at -120 degrees and dies away quickly: after half a second about 6 degrees
    // are left, and a gentle sway of 5 degrees remains.
    const role = (t: number): Pose => ({
      x: 180,
      y: 180,
      size: 0.88 * spring(t - moments.lands + 0.15, 0.8, 1.4),
      turn: -120 * Math.exp(-6 * t) + 5 * Math.sin(t * 5),
      alpha: untilEnd(t, seconds, 0.3),
    });
    show.add('glow', (t) => ({
      x: 180,
      y: 180,
      size: 3.3 * ease(0.1, 0.5, t),
      alpha: 0.45 * untilEnd(t, seconds, 0.5),
    }));
    show.add('clover', role);
    shine(show, 'clover', role, [moments.shines], 0.5);
    // Negative gravity lets the sparks drift upwards.
    burst(show, {
      pictures: ['glint'],
      count: 8,
      at: moments.shines,
      over: 0.3,
      x: 180,
      y: 180,
      area: [90, 90],
      speed: [60, 160],
      drag: 2,
      gravity: -40,
      life: [0.5, 0.9],
      size: [0.2, 0.4],
    });
    glints(show, role, [{ x: -62, y: -76, size: 1.1, at: moments.shines + 0.1 }]);
    return show;
  },
} satisfies Gift;
