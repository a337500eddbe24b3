/*
 * Paints the rose level: a portrait frame with two pairs of swaying petals behind it, an ornament
 * of wings and a gem, and separate petals that circle at both sides of an entrance. Shared
 * factories provide emblem, frame and trim from the colors, the atlas or the level number. The
 * motion follows from progress through sines of whole turns, so the end of a cycle meets its
 * start.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { faint, fullTurn, shape, stroke, svipSteps, withStops } from './canvas_tools.ts';
import {
  curvedWings,
  facet,
  gemEmblem,
  gilt,
  jewelledFrame,
  sides,
  type TierColors,
  turned,
} from './jewelled_parts.ts';
import { approvedTrim } from './levels_7_to_10_bubbles.ts';
import type { LevelArt } from './load_level_art.ts';
import { SpriteAtlas } from './sprite_atlas.ts';

const colors: TierColors = { light: '#f5efff', mid: '#ff84d2', dark: '#6f245e', accent: '#dc349e' };

const atlas = new SpriteAtlas('/assets/orvik/svip/svip8_rose_atlas.png', {
  frame: [536, 503, 1070, 1000],
  gem: [1154, 549, 1504, 967],
});

/** The art of level 8: a dragon between rose petals. */
export const roseDragonArt = {
  emblem: gemEmblem(colors, atlas),
  trim: approvedTrim(8),

  portrait: jewelledFrame({
    colors,
    atlas,
    // Excludes the upper corners, which show the neighbouring pictures of the atlas.
    bodyShape: [
      [0.3, 0],
      [0.7, 0],
      [1, 0.26],
      [1, 1],
      [0, 1],
      [0, 0.26],
    ],
    beneath(context, side, progress) {
      const { light, mid, accent, dark } = colors;
      const petal = shape([
        [0, 0],
        [-0.08 * side, -0.08 * side],
        [-0.06 * side, -0.2 * side],
        [0.012 * side, -0.08 * side],
      ]);
      // Uses three of the petal's four points, hence the part on one side of the vein, which is
      // darkened to suggest a fold.
      const shaded = shape([
        [0, 0],
        [-0.06 * side, -0.2 * side],
        [0.012 * side, -0.08 * side],
      ]);
      const vein = new Path2D();
      vein.moveTo(0, 0);
      vein.lineTo(-0.06 * side, -0.2 * side);
      for (const direction of sides) {
        for (const i of [0, 1]) {
          // Goes from -0.07 to 0.23. The lower pair is 0.85 radians ahead, so the pairs do not
          // move in step.
          const sway = 0.15 * Math.sin(fullTurn * progress + 0.85 * i) + 0.08;
          const away = 0.36 - 0.03 * i;
          // The upper petals start at 0.14 and 0.86 of the side, the lower ones at 0.17 and 0.83.
          // The lower petal is painted later and lies on top where they overlap.
          const base = [(0.5 + direction * away) * side, (0.65 + 0.13 * i) * side] as const;
          turned(context, base, direction * sway, () => {
            // The petal is drawn leaning left; this mirrors it on the right. The gradient is
            // created afterwards in the same coordinates and is mirrored with it.
            context.scale(-direction, 1);
            const silk = context.createLinearGradient(-0.08 * side, -0.2 * side, 0.02 * side, 0);
            context.fillStyle = withStops(silk, [light, mid, accent, dark]);
            context.fill(petal);
            context.fillStyle = faint(dark, 0.5);
            context.fill(shaded);
            stroke(context, petal, 0.01 * side, faint(gilt, 0.9));
            stroke(context, vein, 0.006 * side, light);
          });
        }
      }
    },
  }),

  ornament: {
    steps: svipSteps,
    paint(context, width, height, progress) {
      const side = Math.min(width, height);
      curvedWings(context, colors, side, progress);
      facet(context, colors, { x: 0.35 * side, y: 0.1 * side, width: 0.3 * side, height: 0.8 * side }, progress);
    },
  },
} satisfies Partial<LevelArt>;

/** Petals circling around the car of an entrance. */
export const rosePetals: Painter = {
  paint(context, width, height, progress) {
    // Grows with the height up to 8 pixels: a height of 100 gives 5.5, and from about 146 on the
    // limit applies.
    const size = Math.min(8, 0.055 * height);
    // The path is centred on the origin, so that the rotation below tilts a petal in its place.
    const petal = new Path2D();
    petal.moveTo(0, size);
    petal.bezierCurveTo(-1.7 * size, 0.3 * size, -size, -1.1 * size, 0, -size);
    petal.bezierCurveTo(0.9 * size, -0.65 * size, 0.8 * size, 0.4 * size, 0, size);
    for (const side of sides) {
      for (let i = 0; i < 5; i++) {
        // Neighbours are 1.2 radians apart, and the two sides differ by 0.9, which keeps the
        // petals from moving as one.
        const angle = fullTurn * progress + 1.2 * i + 0.45 * side;
        context.save();
        // Petals stand further out and lower as i grows: from 22 % to 38.8 % of the width from the
        // middle, and from 24 % to 60 % of the height. Around that point each circles
        // counterclockwise with a radius of its own size.
        context.translate(
          width * (0.5 + side * (0.22 + 0.042 * i)) + size * Math.sin(angle),
          height * (0.24 + 0.09 * i) + size * Math.cos(angle),
        );
        context.rotate(side * (0.65 + 0.7 * Math.sin(angle)));
        context.fillStyle = i % 2 ? '#ffd6e6' : '#fa81bb';
        context.fill(petal);
        context.restore();
      }
    }
  },
};
