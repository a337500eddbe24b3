/*
 * Paints the golden level: a portrait frame with two swaying feathers behind it, and an ornament
 * with two wings behind a gem. Emblem, frame and trim come from shared factories, which receive
 * the colors, the atlas or the level number. The code here adds the moving parts, computed anew
 * from progress at each paint and mirrored by a direction of -1 or 1.
 */
import { faint, fullTurn, shape, stroke, svipSteps, withStops } from './canvas_tools.ts';
import { facet, gemEmblem, jewelledFrame, plate, sides, type TierColors, turned } from './jewelled_parts.ts';
import { approvedTrim } from './levels_7_to_10_bubbles.ts';
import type { LevelArt } from './load_level_art.ts';
import { SpriteAtlas } from './sprite_atlas.ts';

const colors: TierColors = { light: '#fff3c7', mid: '#ffcf68', dark: '#694019', accent: '#e58a26' };

const atlas = new SpriteAtlas('/assets/orvik/svip/svip7_auric_atlas.png', {
  frame: [24, 556, 491, 1000],
  gem: [1184, 630, 1496, 957],
});

/** The art of level 7: golden feathers. */
export const auricArt = {
  emblem: gemEmblem(colors, atlas),
  trim: approvedTrim(7),

  portrait: jewelledFrame({
    colors,
    atlas,
    beneath(context, side, progress) {
      const { light, mid, accent, dark } = colors;
      // The feather has its base at the origin and its tip at (-0.075, -0.25) of the side, so that
      // turning it moves the tip and not the base.
      const feather = new Path2D();
      feather.moveTo(0, 0);
      feather.bezierCurveTo(-0.105 * side, -0.06 * side, -0.12 * side, -0.17 * side, -0.075 * side, -0.25 * side);
      feather.bezierCurveTo(-0.06 * side, -0.14 * side, 0.015 * side, -0.09 * side, 0, 0);
      const vein = new Path2D();
      vein.moveTo(0, 0);
      vein.quadraticCurveTo(-0.06 * side, -0.08 * side, -0.075 * side, -0.25 * side);
      const barbs = new Path2D();
      for (let i = 1; i < 9; i++) {
        const part = i / 9;
        // This is the curve of the vein written out as a polynomial, so both must change together.
        // At part 1 it gives -0.12 + 0.045 = -0.075 and -0.16 - 0.09 = -0.25, the tip. The loop
        // leaves out both ends.
        const [x, y] = [-0.12 * part + 0.045 * part ** 2, -0.16 * part - 0.09 * part ** 2];
        for (const away of [-0.05, 0.05]) {
          barbs.moveTo(x * side, y * side);
          barbs.lineTo((x + away) * side, (y - 0.045) * side);
        }
      }
      const sway = 0.18 * Math.sin(fullTurn * progress) + 0.08;
      for (const direction of sides) {
        turned(context, [(0.5 + 0.34 * direction) * side, 0.76 * side], direction * sway, () => {
          // The path leans left, so the left feather keeps it and the right one is mirrored.
          context.scale(-direction, 1);
          const gold = context.createLinearGradient(-0.12 * side, -0.25 * side, 0.02 * side, 0);
          context.fillStyle = withStops(gold, [light, mid, accent, accent, dark]);
          context.fill(feather);
          // The barbs reach beyond the feather and need the clip. It is lifted before the outline
          // is stroked, which would otherwise lose its outer half.
          context.save();
          context.clip(feather);
          stroke(context, barbs, 0.006 * side, faint(dark, 0.5));
          context.restore();
          stroke(context, feather, 0.007 * side, faint(light, 0.9));
          stroke(context, vein, 0.009 * side, light);
        });
      }
    },
  }),

  ornament: {
    steps: svipSteps,
    paint(context, width, height, progress) {
      const side = Math.min(width, height);
      // Swings between 0.15 and 0.41, so the wings never close completely.
      const spread = 0.13 * Math.sin(fullTurn * progress) + 0.28;
      for (const direction of sides) {
        turned(context, [0.5 * side, 0.52 * side], direction * spread, () => {
          const wing = shape([
            [0, 0.28 * side],
            [0.4 * direction * side, -0.35 * side],
            [0.3 * direction * side, 0.1 * side],
          ]);
          plate(context, colors, wing, colors.mid, colors.light, 0.55);
        });
      }
      facet(context, colors, { x: 0.35 * side, y: 0.1 * side, width: 0.3 * side, height: 0.8 * side }, progress);
    },
  },
} satisfies Partial<LevelArt>;
