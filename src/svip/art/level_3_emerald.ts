/*
 * Paints leaves, flowers and running lights in green for a portrait ring, a name ornament, a badge
 * and a bubble border. All four build on the same leaf and flower, and the pulse of the progress
 * reaches them as a glow; some leaves get the opposite value, so they brighten in turn. The ring,
 * the border and the petals do not depend on progress and go through stillGround or stamp, with
 * the moving parts painted on top.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { type Trim, trim } from './bubble_trims.ts';
import {
  blend,
  type Canvas,
  disc,
  fading,
  faint,
  fullTurn,
  type Place,
  pulse,
  shape,
  strokeSoftly,
  svipSteps,
  withStops,
} from './canvas_tools.ts';
import type { LevelArt } from './load_level_art.ts';
import { metalRing } from './metal_ring.ts';
import { stamp, stillGround } from './still_layers.ts';

const mint = '#baffd5';
const emerald = '#36d994';
const deep = '#087953';
const dark = '#063f32';
const cream = '#f0e9b1';
const light = '#e9ffe7';
/**
 * Signs for mirrored pairs. In the badge 1 means the right side, but on the ring it adds to the
 * angle at the bottom, which leads clockwise to the left side.
 */
const sides = [-1, 1] as const;

/** Grows up from its base; `angle` rotates it. */
function leaf(context: Canvas, [x, y]: Place, length: number, width: number, angle: number, glow: number): void {
  // Saving here and restoring at the end undoes the move, the rotation and the styles, so leaves
  // drawn in a row do not pile up their rotations.
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  const blade = new Path2D();
  blade.moveTo(0, 0);
  // A quadratic curve gets only halfway to its control point, so each side bulges by half of
  // `width`: a leaf of width 3.6 is about 3.6 across, not 7.2.
  blade.quadraticCurveTo(-width, -0.55 * length, 0, -length);
  blade.quadraticCurveTo(width, -0.5 * length, 0, 0);
  blade.closePath();
  const body = context.createLinearGradient(-width, -length, width, 0);
  // Only the middle color follows the glow, by 0.16 of the way to cream at a glow of 1.
  context.fillStyle = withStops(body, [mint, blend(emerald, cream, 0.16 * glow), deep]);
  context.fill(blade);
  context.strokeStyle = faint(mint, 0.85);
  context.lineWidth = 0.45;
  context.stroke(blade);
  context.strokeStyle = faint(cream, 0.7);
  context.lineWidth = 0.4;
  context.beginPath();
  context.moveTo(0, -0.4);
  context.lineTo(0, -0.83 * length);
  context.stroke();
  context.restore();
}

function flower(context: Canvas, place: Place, radius: number, glow: number): void {
  const rim = 0.1 * radius;
  // A petal ends at 0.55 + 0.45 = 1 radius from the center and its outline adds one rim, so the
  // box just holds the drawing. A radius of 10 gives a rim of 1 and a box of 22.
  const reach = radius + rim;
  const box = { left: -reach, top: -reach, width: 2 * reach, height: 2 * reach };
  // The key holds the radius because the petals depend on nothing else; 2.601 and 2.604 share one
  // key. The center changes with the glow, which is not in the key, so it has to be painted
  // outside this callback.
  stamp(context, `flower ${radius.toFixed(2)}`, place, box, (own) => {
    const petals = new Path2D();
    for (let i = 0; i < 5; i++) {
      // DOMMatrix rotates in degrees, unlike the canvas: five steps of 72 fill the circle.
      const turned = new DOMMatrix().rotate(i * 72);
      const petal = new Path2D();
      petal.ellipse(0, -0.55 * radius, 0.28 * radius, 0.45 * radius, 0, 0, fullTurn);
      petals.addPath(petal, turned);
    }
    // The dark outline keeps it visible on a light background.
    own.strokeStyle = faint(deep, 0.8);
    own.lineWidth = 2 * rim;
    // The stroke comes before the fill, which covers its inner half and the lines where petals
    // overlap. That leaves one rim of outline outside.
    own.stroke(petals);
    own.fillStyle = withStops(own.createLinearGradient(0, -radius, 0, radius), ['#fff8dc', '#96f3c9']);
    own.fill(petals);
  });
  context.fillStyle = blend(cream, '#ffffff', 0.5 * glow);
  context.fill(disc(...place, 0.23 * radius));
}

/** A wreath of leaves around a green ring, with a flower where they meet. */
const svipEmeraldPortraitFrame: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const [x, y, glow] = [width / 2, height / 2, pulse(progress)];
    // The radius is a share of the side, and the angle runs clockwise from the right.
    const at = (radius: number, angle: number): Place => [
      x + radius * side * Math.cos(angle),
      y + radius * side * Math.sin(angle),
    ];
    const ring = 0.443;
    stillGround(context, 'emerald', (ground) => {
      metalRing(ground, x, y, ring * side, 0.029 * side, [mint, deep, emerald, cream, mint]);
      ground.strokeStyle = faint(mint, 0.75);
      ground.lineWidth = 0.009 * side;
      ground.stroke(disc(x, y, 0.407 * side));
    });
    context.strokeStyle = light;
    context.lineWidth = 0.023 * side;
    context.lineCap = 'round';
    fading(context, fullTurn * progress, 0.1 * fullTurn, (from, sweep) => {
      context.beginPath();
      context.arc(x, y, ring * side, from, from + sweep);
      context.stroke();
    });
    // A leaf strokes with the cap it inherits, so the round one for the light has to be undone
    // first.
    context.lineCap = 'butt';
    for (const aside of sides) {
      for (let i = 0; i < 3; i++) {
        const angle = aside * (0.35 + 0.32 * i) + Math.PI / 2;
        // A leaf points up at angle 0, so the added quarter turn makes it point out of the ring,
        // and 0.3 leans it away from the flower at the bottom. The three on a side stand 0.35,
        // 0.67 and 0.99 radians from the bottom.
        leaf(context, at(0.44, angle), 0.09 * side, 0.031 * side, angle + Math.PI / 2 + 0.3 * aside, glow);
      }
    }
    flower(context, at(0.441, Math.PI / 2), 0.049 * side, glow);
    context.fillStyle = faint('#f2ffe9', 0.55 + 0.4 * glow);
    // Uses the same angle as the light above, so the dot and the light travel together.
    context.fill(disc(...at(ring, fullTurn * progress), 0.014 * side));
  },
};

const svipEmeraldNameOrnament: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const glow = pulse(progress);
    // Coordinates from here on lie on a grid of 16 by 16, whatever the real size.
    context.scale(width / 16, height / 16);
    leaf(context, [8, 14], 10, 3.6, -0.55, glow);
    leaf(context, [8, 13], 9, 3.4, 0.63, 1 - glow);
    flower(context, [8, 5.5], 3.7, glow);
  },
};

/**
 * This path and the two after it use the badge's grid of 20 by 20. They can be built once because
 * the context does the scaling.
 */
const shield = shape([
  [10, 2],
  [15.7, 5.2],
  [14.7, 12.2],
  [10, 17.5],
  [5.3, 12.2],
  [4.3, 5.2],
]);
const gem = shape([
  [10, 5.1],
  [13, 8.7],
  [10, 14.3],
  [7, 8.7],
]);
/**
 * Repeats the top, right and bottom corners of the gem, so a change to those corners has to be
 * made in both.
 */
const shadedHalf = shape([
  [10, 5.1],
  [13, 8.7],
  [10, 14.3],
]);

const svipEmeraldBadge: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const glow = pulse(progress);
    context.scale(width / 20, height / 20);
    context.fillStyle = withStops(context.createLinearGradient(3, 2, 17, 18), [mint, deep, dark]);
    context.fill(shield);
    context.strokeStyle = cream;
    context.lineWidth = 0.7;
    context.stroke(shield);
    for (const aside of sides) {
      leaf(context, [10 + 5.6 * aside, 14], 6, 2, 0.65 * aside, glow);
      leaf(context, [10 + 6.7 * aside, 10.5], 5.2, 1.8, 0.37 * aside, 1 - glow);
    }
    context.fillStyle = mint;
    context.fill(gem);
    context.fillStyle = emerald;
    context.fill(shadedHalf);
    context.strokeStyle = faint('#ffffff', 0.75);
    context.lineWidth = 0.55;
    context.beginPath();
    context.moveTo(7, 8.7);
    context.lineTo(13, 8.7);
    context.stroke();
    // Comes last to cover the top corner of the shield at (10, 2).
    flower(context, [10, 2.1], 1.8, glow);
  },
};

/** A green border with a flowering branch at its end. */
const svipEmeraldBubbleTrim: Trim = trim(0.8, (context, outline, progress, size) => {
  const glow = pulse(progress);
  const { path, width, height } = outline;
  stillGround(context, 'emerald', (ground) => {
    const colors = ground.createLinearGradient(0.8, 0, width - 0.8, 0);
    ground.strokeStyle = withStops(colors, [
      [0, mint],
      [0.3, deep],
      [0.65, emerald],
      [0.85, cream],
      [1, mint],
    ]);
    ground.lineWidth = size(0.95, 1.2);
    ground.stroke(path);
    // The border is stroked before the clip, which would otherwise cut off its outer half. The
    // soft glow after it stays inside the bubble.
    ground.clip(path);
    strokeSoftly(ground, path, 2.4, 2, faint(emerald, 0.3));
  });
  const inner = outline.innerHalf(size(1.3, 1.6));
  context.strokeStyle = light;
  context.lineWidth = size(0.65, 0.8);
  context.lineCap = 'round';
  // Here the start and the length are shares of a lap around the outline, not radians as on the
  // portrait ring.
  fading(context, progress, 0.1, (from, part) => inner.run(context, from, part, () => context.stroke(inner.path)));
  context.lineCap = 'butt';

  const scale = size(1, 1.35);
  // Anchor of the branch. The offsets below are multiplied by the scale, so stem, leaves and
  // flower grow together; the flower sits where the stem ends, 9 units above.
  const [x, y] = [width - size(6.5, 9), 0.57 * height];
  context.strokeStyle = faint(cream, 0.85);
  context.lineWidth = 0.65;
  context.beginPath();
  context.moveTo(x - 1.5 * scale, y + 10 * scale);
  context.quadraticCurveTo(x + 1.4 * scale, y + 2 * scale, x - 0.6 * scale, y - 9 * scale);
  context.stroke();
  leaf(context, [x, y + 5 * scale], 7 * scale, 2.7 * scale, -0.65, glow);
  leaf(context, [x, y], 6.5 * scale, 2.5 * scale, 0.55, 1 - glow);
  flower(context, [x - 0.5 * scale, y - 9 * scale], 2.6 * scale, glow);
});

export const emeraldArt: LevelArt = {
  emblem: svipEmeraldBadge,
  ornament: svipEmeraldNameOrnament,
  portrait: svipEmeraldPortraitFrame,
  trim: svipEmeraldBubbleTrim,
};
