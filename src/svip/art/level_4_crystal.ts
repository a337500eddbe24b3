/*
 * Paints groups of pointed crystals for a portrait ring, a name ornament, a badge and a bubble
 * border. The crystals all come from `prism`, and except on the ring neighbors get opposite glows,
 * so they shine in turn. The ring and the border read their moving lights from one table, in
 * shares of a lap. What does not depend on progress in these two goes to stillGround first, and
 * lights, crystals and sparks are painted over it.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { edge, type Trim, trim } from './bubble_trims.ts';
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
  star,
  strokeSoftly,
  svipSteps,
  withStops,
} from './canvas_tools.ts';
import type { LevelArt } from './load_level_art.ts';
import { metalRing } from './metal_ring.ts';
import { stillGround } from './still_layers.ts';

const ice = '#e8fcff';
const sapphire = '#397eec';
const sky = '#88deff';
const deep = '#163f99';
const sides = [-1, 1] as const;

function spark(context: Canvas, [x, y]: Place, radius: number, opacity: number): void {
  context.fillStyle = faint(ice, opacity);
  context.fill(star(x, y, radius, 0.2));
}

/** A crystal that points up; `angle` rotates it. */
function prism(context: Canvas, [x, y]: Place, wide: number, tall: number, angle: number, glow: number): void {
  context.save();
  context.translate(x, y);
  context.rotate(angle);
  // The place is the middle of the crystal, and `tall` is half its height. The widest point is 0.7
  // of `wide` to each side, so 3.6 by 6.6 draws a crystal 5.04 wide and 13.2 high.
  const body = shape([
    [0, -tall],
    [0.7 * wide, -0.42 * tall],
    [0.48 * wide, 0.58 * tall],
    [0, tall],
    [-0.48 * wide, 0.58 * tall],
    [-0.7 * wide, -0.42 * tall],
  ]);
  const light = context.createLinearGradient(-wide, -tall, wide, tall);
  // A higher glow pulls the middle color towards the darker sapphire while it makes the inner
  // lines below more opaque, so the contrast rises.
  context.fillStyle = withStops(light, [ice, blend(sky, sapphire, 0.35 * glow), deep]);
  context.fill(body);
  context.fillStyle = faint(sapphire, 0.6);
  // Shades the right half with the same corners as the body, so a change to the body's right side
  // has to be repeated here. The shade turns with the crystal.
  context.fill(
    shape([
      [0, -tall],
      [0, tall],
      [0.48 * wide, 0.58 * tall],
      [0.7 * wide, -0.42 * tall],
    ]),
  );
  // Stroked after the shade, which would otherwise cover the inner half of the outline on the
  // right.
  context.strokeStyle = faint(ice, 0.88);
  context.lineWidth = 0.45;
  context.stroke(body);
  context.strokeStyle = faint(ice, 0.5 + 0.35 * glow);
  context.lineWidth = 0.4;
  context.beginPath();
  context.moveTo(0, -0.88 * tall);
  context.lineTo(0, 0.83 * tall);
  context.moveTo(-0.7 * wide, -0.42 * tall);
  context.lineTo(0.7 * wide, -0.42 * tall);
  context.stroke();
  context.restore();
}

/** Two lights at opposite positions. */
const glints = [
  { from: 0, part: 0.09, color: faint(ice, 0.95) },
  { from: 0.5, part: 0.035, color: faint(ice, 0.65) },
] as const;

/** Crystals along the lower half of a ring of ice. */
const svipCrystalPortraitFrame: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const [x, y, glow] = [width / 2, height / 2, pulse(progress)];
    const at = (radius: number, angle: number): Place => [
      x + radius * side * Math.cos(angle),
      y + radius * side * Math.sin(angle),
    ];
    const ring = 0.441;
    stillGround(context, 'crystal', (ground) => {
      metalRing(ground, x, y, ring * side, 0.032 * side, [ice, sapphire, sky, deep, ice]);
      ground.strokeStyle = faint(sky, 0.8);
      ground.lineWidth = 0.01 * side;
      ground.stroke(disc(x, y, 0.409 * side));
    });
    context.lineWidth = 0.023 * side;
    context.lineCap = 'round';
    for (const { from, part, color } of glints) {
      context.strokeStyle = color;
      // The table counts in laps, so both values are turned into radians here: a part of 0.09
      // spans 32.4 degrees and 0.035 spans 12.6.
      fading(context, fullTurn * (progress + from), fullTurn * part, (start, sweep) => {
        context.beginPath();
        context.arc(x, y, ring * side, start, start + sweep);
        context.stroke();
      });
    }
    for (const aside of sides) {
      for (let i = 0; i < 3; i++) {
        const angle = aside * (0.4 + 0.3 * i) + Math.PI / 2;
        const tall = (0.052 - 0.006 * i) * side;
        // A crystal points up at angle 0, which at the bottom of the ring is towards the center.
        // Taking off a quarter turn keeps the tips pointing inwards along the ring, and 0.4 tilts
        // each side the opposite way. Going up, `tall` shrinks from 0.052 to 0.046 and 0.04 of the
        // side.
        prism(context, at(0.445, angle), 0.031 * side, tall, angle - Math.PI / 2 + 0.4 * aside, glow);
      }
    }
    // Covers the ends of both rows at the bottom. It is nearly as broad as it is high, 0.084 by
    // 0.094 of the side.
    prism(context, at(0.443, Math.PI / 2), 0.06 * side, 0.047 * side, 0, glow);
    // Rides at the start angle of the first light, the one with `from` 0.
    spark(context, at(ring, fullTurn * progress), 0.025 * side, 0.65 + 0.3 * glow);
  },
};

const svipCrystalNameOrnament: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const glow = pulse(progress);
    context.scale(width / 16, height / 16);
    prism(context, [4.1, 8.7], 2.5, 4.8, -0.38, 1 - glow);
    prism(context, [11.9, 8.7], 2.5, 4.8, 0.38, glow);
    // The upright crystal comes last so that it overlaps the inner sides of the tilted ones.
    prism(context, [8, 8], 3.6, 6.6, 0, glow);
  },
};

/**
 * In units of the badge's 20 by 20 grid and symmetric about x = 10, such as 2.2 and 17.8.
 */
const shield = shape([
  [10, 1.1],
  [15.7, 4.1],
  [17.8, 10],
  [14, 16],
  [10, 18.7],
  [6, 16],
  [2.2, 10],
  [4.3, 4.1],
]);

const svipCrystalBadge: Painter = {
  steps: svipSteps,
  paint(context, width, height, progress) {
    const glow = pulse(progress);
    context.scale(width / 20, height / 20);
    context.fillStyle = withStops(context.createLinearGradient(2, 1, 18, 19), ['#4699ec', '#172e68']);
    context.fill(shield);
    context.strokeStyle = sky;
    context.lineWidth = 0.7;
    context.stroke(shield);
    prism(context, [4.4, 9.6], 2.2, 5.3, -0.38, 1 - glow);
    prism(context, [15.6, 9.6], 2.2, 5.3, 0.38, glow);
    prism(context, [10, 10], 4.4, 7.4, 0, glow);
    // Sits just above the tip of the middle crystal, which ends at 10 - 7.4 = 2.6.
    spark(context, [10, 2], 1.8, 0.65 + 0.3 * glow);
  },
};

/** A border of ice with a group of crystals at its end. */
const svipCrystalBubbleTrim: Trim = trim(0.8, (context, outline, progress, size) => {
  const glow = pulse(progress);
  const { path, width, height } = outline;
  stillGround(context, 'crystal', (ground) => {
    edge(ground, outline, size(1.05, 1.25), [
      [0, ice],
      [0.27, sapphire],
      [0.56, sky],
      [0.78, deep],
      [1, ice],
    ]);
    // The edge is drawn before the clip so that the clip does not cut it; the soft glow and the
    // highlight after it stay inside the path.
    ground.clip(path);
    strokeSoftly(ground, path, 3, 2, faint(sapphire, 0.35));
    const corner = size(11, 15.5);
    ground.strokeStyle = faint(sky, 0.6);
    ground.lineWidth = 0.45;
    ground.beginPath();
    // A highlight 2.5 inside the top left corner, from its leftmost point to slightly past the
    // top, about 95 degrees.
    ground.arc(2.5 + corner, 2.5 + corner, corner, Math.PI, 1.53 * Math.PI);
    ground.stroke();
  });
  const inner = outline.innerHalf(size(1.4, 1.7));
  context.lineWidth = size(0.7, 0.85);
  context.lineCap = 'round';
  for (const { from, part, color } of glints) {
    context.strokeStyle = color;
    // The outline takes shares of a lap, so the table's values are used as they are.
    fading(context, progress + from, part, (start, length) =>
      inner.run(context, start, length, () => context.stroke(inner.path)),
    );
  }
  context.lineCap = 'butt';

  const scale = size(1, 1.35);
  const [x, y] = [width - size(7.4, 10), 0.53 * height];
  // Going down, the three crystals step left and tilt further, by 0.35, 0.52 and 0.78, which bends
  // the group into a curve.
  prism(context, [x + 1.6 * scale, y - 6 * scale], 2.5 * scale, 6.1 * scale, 0.35, glow);
  prism(context, [x - 0.4 * scale, y + 3.2 * scale], 2.9 * scale, 6.5 * scale, 0.52, 1 - glow);
  prism(context, [x - 2.7 * scale, y + 10.2 * scale], 2.2 * scale, 4.6 * scale, 0.78, glow);
  // The top crystal reaches at most 6 + 6.1 = 12.1 units above the anchor, so at 15 the spark's
  // center is clear of it.
  spark(context, [x - 1.5 * scale, y - 15 * scale], 1.8 * scale, 0.55 + 0.4 * glow);
});

export const crystalArt: LevelArt = {
  emblem: svipCrystalBadge,
  ornament: svipCrystalNameOrnament,
  portrait: svipCrystalPortraitFrame,
  trim: svipCrystalBubbleTrim,
};
