/*
 * Paints a crowned, winged jewel as the ornament, plays a ready-made film as the portrait, and
 * leaves the emblem and the trim to shared helpers. The ornament measures everything as a share of
 * the shorter side and takes its swing from one sine of the progress, so its wings end a loop
 * where they began. The portal is a separate painter that sizes its rings by the height alone.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { artMeasures } from './art_measures.ts';
import { faint, fullTurn, rhombus, shape, svipSteps } from './canvas_tools.ts';
import { facet, gemEmblem, plate, sides, spark, type TierColors, turned } from './jewelled_parts.ts';
import { approvedFilm, approvedTrim } from './levels_7_to_10_bubbles.ts';
import type { LevelArt } from './load_level_art.ts';
import { SpriteAtlas } from './sprite_atlas.ts';

const colors: TierColors = { light: '#ffe9c2', mid: '#ffb65e', dark: '#4f0c1b', accent: '#e62f42' };
const gold = '#ffcc68';

const atlas = new SpriteAtlas('/assets/orvik/svip/svip10_imperial_atlas.png', { gem: [766, 765, 1093, 1055] });

const portraitFilm = approvedFilm('frame-10', artMeasures.portrait.frames, 192, 192);

/** The dragon around the portrait. */
const portrait: Painter = {
  onChange: portraitFilm.onChange,
  paint: (context, width, height, progress) => portraitFilm.draw(context, progress, { x: 0, y: 0, width, height }),
};

/** The art of level 10: a dragon with a crown. */
export const imperialDragonArt = {
  emblem: gemEmblem(colors, atlas),
  portrait,
  trim: approvedTrim(10),

  ornament: {
    steps: svipSteps,
    paint(context, width, height, progress) {
      const side = Math.min(width, height);
      const swing = Math.sin(fullTurn * progress);
      for (const direction of sides) {
        // The direction multiplies both the angle and the x scale, so a negative one gives the
        // mirror image of its positive counterpart. With swing between -1 and 1 the angle factor
        // runs from 0.02 to 0.34, so a wing never tips over to the other side.
        turned(context, [0.5 * side, 0.59 * side], direction * (0.16 * swing + 0.18), () => {
          context.scale(direction, 1);
          const wing = new Path2D();
          wing.moveTo(0, 0.21 * side);
          wing.quadraticCurveTo(0.45 * side, 0.11 * side, 0.45 * side, -0.27 * side);
          wing.lineTo(0.22 * side, -0.12 * side);
          wing.lineTo(0.3 * side, -0.35 * side);
          wing.quadraticCurveTo(0.08 * side, -0.12 * side, 0, 0.21 * side);
          wing.closePath();
          plate(context, colors, wing, gold, colors.light, 0.45);
        });
      }
      const crown = [
        [0.31, 0.35],
        [0.24, 0.08],
        [0.42, 0.19],
        [0.5, 0],
        [0.58, 0.19],
        [0.76, 0.08],
        [0.69, 0.35],
      ] as const;
      context.fillStyle = gold;
      // The crown goes over the wings and under the facet, which starts at 0.3 of the side and so
      // covers the crown's base at 0.35.
      context.fill(shape(crown.map(([x, y]) => [x * side, y * side])));
      facet(context, colors, { x: 0.34 * side, y: 0.3 * side, width: 0.32 * side, height: 0.63 * side }, progress);
      spark(context, colors, [0.5 * side, side * (0.16 + 0.04 * swing)], 0.065 * side, 0.8);
    },
  },
} satisfies Partial<LevelArt>;

/** Two rings rotating within a wreath of gems, behind the car of an entrance. */
export const celestialPortal: Painter = {
  paint(context, width, height, progress) {
    const color = '#ffbd69';
    const radius = 0.35 * height;
    context.translate(width / 2, height / 2);
    context.rotate(0.6 * Math.PI * progress);
    context.strokeStyle = faint(color, 0.7);
    context.lineWidth = 1.8;
    // Inside this loop `turned` is an angle and hides the imported function of that name.
    for (const turned of [0, Math.PI / 2]) {
      context.beginPath();
      context.ellipse(0, 0, 1.25 * radius, 0.75 * radius, turned, 0, fullTurn);
      context.stroke();
    }
    context.fillStyle = faint(color, 0.85);
    for (let i = 0; i < 12; i++) {
      const angle = (i * Math.PI) / 6;
      const away = 1.12 * radius;
      // Even gems get 4 and odd ones 2, in pixels that do not grow with the radius.
      context.fill(rhombus(away * Math.cos(angle), away * Math.sin(angle), i % 2 ? 2 : 4));
    }
  },
};
