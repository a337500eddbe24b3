/*
 * Paints the night sky level: a portrait frame with tilted orbits, circling gems and gently moving
 * wings on top, an ornament with a star on its orbit, and separate wings of stars for an entrance.
 * Shared factories provide emblem, frame and trim. The other parts are computed from progress at
 * each paint, usually around a pivot that turned makes the origin.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { faint, fullTurn, rhombus, stroke, svipSteps } from './canvas_tools.ts';
import {
  curvedWings,
  facet,
  gemEmblem,
  gilt,
  jewelledFrame,
  sides,
  spark,
  type TierColors,
  turned,
} from './jewelled_parts.ts';
import { approvedTrim } from './levels_7_to_10_bubbles.ts';
import type { LevelArt } from './load_level_art.ts';
import { SpriteAtlas } from './sprite_atlas.ts';

const colors: TierColors = { light: '#e8f7ff', mid: '#8be7ff', dark: '#17326a', accent: '#2b85f0' };

/**
 * The wing boxes lie within the frame's box and share its outer edges at 482 and 866, so the
 * moving wings repeat parts of the frame picture.
 */
const atlas = new SpriteAtlas('/assets/orvik/svip/svip9_celestial_atlas.png', {
  frame: [482, 481, 866, 840],
  leftWing: [482, 578, 562, 736],
  rightWing: [787, 578, 866, 736],
  gem: [957, 503, 1257, 839],
  crest: [1014, 503, 1198, 659],
});

const orbit = (wide: number, tall: number): Path2D => {
  const path = new Path2D();
  path.ellipse(0, 0, wide, tall, 0, 0, fullTurn);
  return path;
};

/** The art of level 9: a dragon of the night sky within its orbits. */
export const celestialDragonArt = {
  emblem: gemEmblem(colors, atlas),
  trim: approvedTrim(9),

  portrait: jewelledFrame({
    colors,
    atlas,
    above(context, side, progress) {
      const angle = fullTurn * progress;
      const middle = [0.5 * side, 0.5 * side] as const;
      for (const direction of sides) {
        turned(context, middle, direction * (0.36 + 0.05 * Math.sin(angle)), () => {
          stroke(context, orbit(0.45 * side, 0.4 * side), 0.009 * side, faint(gilt, 0.78));
          // The gems run in opposite directions and start at different angles, 0.5 and 2.1.
          const place = direction * angle + (direction < 0 ? 0.5 : 2.1);
          const [width, height] = [0.055 * side, 0.07 * side];
          // The radii 0.45 and 0.4 must match the orbit stroked above, or the gem leaves its line.
          // Half of its size is subtracted to centre it.
          const x = 0.45 * side * Math.cos(place) - width / 2;
          const y = 0.4 * side * Math.sin(place) - height / 2;
          facet(context, colors, { x, y, width, height }, (progress + 0.5) % 1);
        });
      }
      /** Rotates a part of the frame slightly around a point, so that it seems alive. */
      const sway = (
        piece: 'leftWing' | 'rightWing' | 'crest',
        [left, top, width, height]: readonly number[],
        [x, y]: readonly [number, number],
        by: number,
      ) =>
        turned(context, [x * side, y * side], by, () => {
          // The pivot is the origin here, so it is subtracted from the corner. For the left wing
          // this gives 0.015 - 0.18 = -0.165 and 0.2 - 0.7 = -0.5; without a turn, the piece would
          // lie at its given place.
          const box = { x: (left! - x) * side, y: (top! - y) * side, width: width! * side, height: height! * side };
          atlas.drawPiece(context, piece, box);
        });
      // Turns between -0.06 and 0.03. The right wing mirrors this, 0.85 radians ahead; the crest
      // has a fixed turn of 0.2.
      sway('leftWing', [0.015, 0.2, 0.2, 0.52], [0.18, 0.7], -0.015 - 0.045 * Math.sin(angle));
      sway('rightWing', [0.785, 0.2, 0.2, 0.52], [0.82, 0.7], 0.015 + 0.045 * Math.sin(angle + 0.85));
      sway('crest', [0.63, 0.005, 0.31, 0.255], [0.77, 0.24], 0.2);
    },
  }),

  ornament: {
    steps: svipSteps,
    paint(context, width, height, progress) {
      const side = Math.min(width, height);
      const angle = fullTurn * progress;
      curvedWings(context, colors, side, progress);
      facet(context, colors, { x: 0.35 * side, y: 0.1 * side, width: 0.3 * side, height: 0.8 * side }, progress);
      turned(context, [0.5 * side, 0.52 * side], 0.15 * Math.sin(angle) - 0.3, () => {
        stroke(context, orbit(0.4 * side, 0.225 * side), 0.45, faint(gilt, 0.85));
        // Uses the radii of the orbit and its tilted coordinates, so the star stays on the line.
        const star = [0.4 * side * Math.cos(angle), 0.225 * side * Math.sin(angle)] as const;
        spark(context, colors, star, 0.07 * side, 0.8);
      });
    },
  },
} satisfies Partial<LevelArt>;

/**
 * Points of one wing from the inside outwards and back: x is the distance from the middle as a
 * share of the width, y a share of the height.
 */
const wing = [
  [0.12, 0.65],
  [0.23, 0.35],
  [0.31, 0.46],
  [0.43, 0.18],
  [0.39, 0.53],
  [0.28, 0.68],
] as const;

/** Constellations in the shape of wings, which flap once around the car of an entrance. */
export const celestialWings: Painter = {
  paint(context, width, height, progress) {
    // Rises from 0 to 1 at half of the progress and returns to 0, hence a single flap.
    const lift = (1 - Math.cos(fullTurn * progress)) / 2;
    const size = Math.min(6, 0.042 * height);
    context.strokeStyle = '#91c9fc';
    context.lineWidth = 1.5;
    context.lineJoin = 'round';
    for (const side of sides) {
      // The lift grows with the distance from the middle. 0.43 is the largest x in the wing, so
      // the tip rises by the full 5.5 % of the height, and the innermost point by about 1.5 %.
      const spots = wing.map(([x, y]) => [width * (0.5 + side * x), height * (y - (0.055 * lift * x) / 0.43)] as const);
      context.beginPath();
      // The first lineTo on an empty path only sets the starting point, so no moveTo is needed.
      for (const spot of spots) context.lineTo(...spot);
      context.stroke();
      context.fillStyle = '#ebfbff';
      for (const [i, [x, y]] of spots.entries()) {
        // The second point becomes a small star and the tip a large one, which grows by 40 % with
        // the lift. Zero marks the points that become dots.
        const star = i === 1 ? 0.7 * size : i === 3 ? size * (1 + 0.4 * lift) : 0;
        if (star > 0) {
          context.fill(rhombus(x, y, 0.55 * star, star));
          continue;
        }
        // Without a new path, the fill would also include the wing line or the previous dots.
        context.beginPath();
        context.arc(x, y, 0.32 * size, 0, fullTurn);
        context.fill();
      }
    }
  },
};
