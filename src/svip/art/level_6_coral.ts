/*
 * Paints the coral look of one level in four parts: portrait frame, name ornament, badge and
 * bubble trim. They share one atlas and one brush and pass on the atlas's onChange, so that what
 * was painted before the pictures arrived can be painted again. Badge and bubble test isThere at
 * each paint and draw simple shapes until then. Parts that stand still go through stillGround; the
 * others follow from progress and are painted in the order in which they overlap.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { BlossomBrush } from './blossom_brush.ts';
import { clearWords, edge, type Trim, trim } from './bubble_trims.ts';
import {
  type Canvas,
  clearOpening,
  faint,
  fullTurn,
  type Place,
  pulse,
  shape,
  strokeSoftly,
  svipSteps,
} from './canvas_tools.ts';
import type { LevelArt } from './load_level_art.ts';
import { metalRing } from './metal_ring.ts';
import { RoundedOutline } from './rounded_outline.ts';
import { type Box, SpriteAtlas } from './sprite_atlas.ts';
import { stamp, stillGround } from './still_layers.ts';

const gold = '#ffcf77';
const coral = '#f2694f';
const red = '#5c191d';
const cream = '#fff2c5';

/**
 * The boxes hold left, top, right and bottom in pixels of the atlas, not width and height: the
 * petal is 1177 - 1074 = 103 wide and 272 - 105 = 167 high.
 */
const svipCoralAtlas = new SpriteAtlas('/assets/orvik/svip/svip6_coral_atlas.png', {
  petal: [1074, 105, 1177, 272],
  lightPetal: [947, 294, 1005, 406],
  gem: [891, 842, 1026, 1030],
  portrait: [55, 638, 598, 1211],
  emblem: [732, 673, 1164, 1178],
  branch: [713, 35, 1235, 611],
  crown: [65, 48, 645, 590],
});
/**
 * Taken off its object, so it has to work without a receiver.
 */
const { onChange } = svipCoralAtlas;
const brush = new BlossomBrush({ bright: gold, body: coral, dark: red, pale: cream }, svipCoralAtlas);

type Piece = 'emblem' | 'branch' | 'crown';

/** Draws a part of the atlas into a box. */
function sprite(context: Canvas, piece: Piece, { x, y, width, height }: Box, angle = 0): void {
  // Rounds to multiples of 0.006, so that a swaying part needs few different pictures. The branch
  // sways by up to 0.018 either way, which leaves seven angles; 0.010, for example, becomes 0.012.
  const turn = Math.round(angle / 0.006) * 0.006;
  // Leaves a margin, because a rotated part needs slightly more space.
  const room = 1;
  const box = { left: -width / 2 - room, top: -height / 2 - room, width: width + 2 * room, height: height + 2 * room };
  // The key has to name whatever changes the picture: piece, size and rounded angle. It does not
  // say whether the atlas is there, so callers check isThere first.
  stamp(context, `coral ${piece} ${width} ${height} ${turn.toFixed(3)}`, [x + width / 2, y + height / 2], box, (own) =>
    svipCoralAtlas.drawPiece(own, piece, { x: -width / 2, y: -height / 2, width, height }, turn),
  );
}

/** A ring of coral and gold with three gems. */
const svipCoralPortraitFrame: Painter = {
  steps: svipSteps,
  onChange,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const [x, y, glow] = [width / 2, height / 2, pulse(progress)];
    // Turns an angle and a radius, given as a share of the side, into a point. As y grows
    // downwards, π / 2 points to the bottom.
    const at = (radius: number, angle: number): Place => [
      x + radius * side * Math.cos(angle),
      y + radius * side * Math.sin(angle),
    ];
    // The key changes once the atlas is there, so that a ground without the portrait picture is
    // not mistaken for the finished one. Nothing in here may depend on progress.
    stillGround(context, `coral ${svipCoralAtlas.isThere}`, (ground) => {
      metalRing(ground, x, y, 0.432 * side, 0.047 * side, [cream, gold, red, coral, gold, cream]);
      const inset = 0.006 * side;
      const box = { x: inset, y: inset, width: width - 2 * inset, height: height - 2 * inset };
      svipCoralAtlas.drawPiece(ground, 'portrait', box);
    });
    for (const aside of [-0.62, 0, 0.62]) {
      const [gemX, gemY] = at(0.437, Math.PI / 2 + aside);
      // Subtracts half of the gem's size to centre it on the ring. In a square frame the lowest
      // gem ends at 0.5 + 0.437 + 0.0525 = 0.9895 of the side, just within the edge.
      brush.gem(context, gemX - 0.0425 * side, gemY - 0.0525 * side, 0.085 * side, 0.105 * side, glow);
    }
    for (const ahead of [0, 0.5]) {
      brush.spark(context, at(0.44, fullTurn * (progress + ahead)), 0.023 * side, 0.45 + 0.3 * glow);
    }
    // Comes last, so that it applies to the ring, the gems and the sparks alike.
    clearOpening(context, x, y, side);
  },
};

const svipCoralNameOrnament: Painter = {
  steps: svipSteps,
  onChange,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const glow = pulse(progress);
    const petal = { length: 0.58 * side, width: 0.17 * side, isLight: true };
    brush.petal(context, [0.48 * side, 0.8 * side], { ...petal, angle: -0.7, glow });
    // Gets the opposite glow, so that one petal brightens while the other fades. The gem follows,
    // because it covers the place where both petals meet.
    brush.petal(context, [0.52 * side, 0.8 * side], { ...petal, angle: 0.7, glow: 1 - glow });
    brush.gem(context, 0.32 * side, 0.08 * side, 0.36 * side, 0.8 * side, glow);
  },
};

const svipCoralBadge: Painter = {
  steps: svipSteps,
  onChange,
  paint(context, width, height, progress) {
    const glow = pulse(progress);
    if (!svipCoralAtlas.isThere) {
      brush.gem(context, 1, 1, width - 2, height - 2, glow);
      return;
    }
    sprite(context, 'emblem', { x: 0.2, y: 0.2, width: width - 0.4, height: height - 0.4 });
    // The spark moves between 32 % and 58 % of the height as the glow goes from 0 to 1.
    const place: Place = [0.5 * width, height * (0.32 + 0.26 * glow)];
    brush.spark(context, place, 0.1 * Math.min(width, height), 0.45 + 0.4 * glow);
  },
};

/** Returns the position of the crown on a bubble of this width. */
function svipCoralCrownBounds(width: number, isCompact: boolean) {
  // Both sizes end 2 pixels before the right edge (25 - 23 and 32 - 30) and rise 7 or 9 pixels
  // above the bubble.
  return isCompact ? { x: width - 25, y: -7, width: 23, height: 21 } : { x: width - 32, y: -9, width: 30, height: 27 };
}

/** A coral border with a growing branch at its end and a golden crown on top. */
const svipCoralBubbleTrim: Trim = trim(
  1,
  (context, outline, progress, size) => {
    const { path, width, height, corner } = outline;
    const glow = pulse(progress);
    const sway = Math.sin(fullTurn * progress);
    const scale = size(1, 1.3);
    const crown = size(svipCoralCrownBounds(width, true), svipCoralCrownBounds(width, false));
    const crownX = crown.x + crown.width / 2;
    // Holds what depends on the size alone; progress, glow and sway must stay out of it.
    stillGround(context, `coral ${scale}`, (ground) => {
      strokeSoftly(ground, path, 2.6, 1.35, faint(coral, 0.66));
      edge(ground, outline, 1.35, [
        [0, cream],
        [0.24, coral],
        [0.51, gold],
        [0.76, coral],
        [1, cream],
      ]);
      ground.strokeStyle = faint(gold, 0.48);
      ground.lineWidth = 0.55;
      ground.stroke(new RoundedOutline(width, height, 2.6, corner - 1.6).path);
      const vine = new Path2D();
      // The vine starts 2 scaled pixels above the lower edge of the crown, so that the crown,
      // painted later, hides its end. It runs down the right side and then left along the bottom.
      vine.moveTo(width - 10 * scale, crown.y + crown.height - 2 * scale);
      vine.bezierCurveTo(
        width - 3 * scale,
        0.46 * height,
        width - scale,
        height - 7 * scale,
        width - 17 * scale,
        height - 2,
      );
      vine.quadraticCurveTo(width - 29 * scale, height + 1, width - 46 * scale, height - 1);
      ground.strokeStyle = faint(gold, 0.9);
      ground.lineWidth = 1.5;
      ground.stroke(vine);
    });
    brush.cornerLight(context, outline, {
      aside: 8 * scale,
      above: 14 * scale,
      radius: 12 * scale,
      opacity: 0.24 + 0.08 * glow,
    });

    context.strokeStyle = cream;
    context.lineWidth = 1.55;
    context.lineCap = 'round';
    // The second light runs 0.56 of a cycle ahead, so outline.light receives values up to 1.56,
    // not wrapped here.
    for (const ahead of [0, 0.56]) outline.light(context, progress + ahead, 21 * scale);
    if (svipCoralAtlas.isThere) {
      const box = { x: width - 24 * scale, y: height - 29 * scale, width: 25 * scale, height: 29 * scale };
      sprite(context, 'branch', box, 0.018 * sway);
    } else {
      const tall = { length: 24 * scale, width: 6 * scale, angle: -0.35, glow };
      brush.petal(context, [width - 4 * scale, height - 3], tall);
      const low = { length: 20 * scale, width: 5 * scale, angle: -0.9, glow: 1 - glow };
      brush.petal(context, [width - 8 * scale, height - 2], low);
    }
    const lying = { length: 22 * scale, width: 2.4 * scale, angle: -1.46 + 0.008 * sway, glow, isLight: true };
    brush.petal(context, [width - 22 * scale, height + 0.4], lying);
    // Stands after the border, lights and branch but before the crown and the last sparks, so it
    // affects the former and leaves the latter whole.
    clearWords(context, outline, size);

    if (svipCoralAtlas.isThere) {
      sprite(context, 'crown', crown);
    } else {
      // The substitute crown has outer points at 30 % of its height, dips at 50 % and its peak at
      // the top. For the regular size, 27 high from -9, these lie at -0.9, 4.5 and -9.
      const top = (part: number): Place => [crown.x + part * crown.width, crown.y + 0.3 * crown.height];
      const dip = (part: number): Place => [crown.x + part * crown.width, crown.y + 0.5 * crown.height];
      const bottom = crown.y + crown.height;
      context.fillStyle = gold;
      context.fill(
        shape([
          top(0),
          dip(0.28),
          [crownX, crown.y],
          dip(0.72),
          top(1),
          [crown.x + crown.width - 2, bottom],
          [crown.x + 2, bottom],
        ]),
      );
    }
    brush.spark(context, [crownX, crown.y + 2 * scale], 1.2 * scale, 0.45 + 0.45 * glow);
    brush.spark(context, [width - 9 * scale, height - 17 * scale], 1.5 * scale, 0.4 + 0.4 * (1 - glow));
    // Starts a quarter ahead and wraps to stay below 1. The spark thus runs from 20 % to 70 % of
    // the width and begins again at the left when progress reaches 0.75.
    const way = (progress + 0.25) % 1;
    brush.spark(context, [width * (0.2 + 0.5 * way), height - 0.8], 1.2 * scale, 0.5);
  },
  onChange,
);

export const coralArt: LevelArt = {
  emblem: svipCoralBadge,
  ornament: svipCoralNameOrnament,
  portrait: svipCoralPortraitFrame,
  trim: svipCoralBubbleTrim,
};
