/*
 * Paints violet petals, gems and sparks for a portrait ring, a name ornament, a badge and a bubble
 * border, with one brush that works from one picture atlas. All four carry the atlas's onChange
 * because what they show depends on that picture. Motion comes from two values of the progress: a
 * pulse for the glow and a sine for the sway. The order of painting matters most in the border,
 * where petals are laid down first, then erased around the text, and the last sparks are added
 * after that.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import { BlossomBrush } from './blossom_brush.ts';
import { clearWords, edge, type Trim, trim } from './bubble_trims.ts';
import {
  clearOpening,
  disc,
  faint,
  fullTurn,
  type Place,
  pulse,
  strokeSoftly,
  svipSteps,
  withStops,
} from './canvas_tools.ts';
import type { LevelArt } from './load_level_art.ts';
import { metalRing } from './metal_ring.ts';
import { RoundedOutline } from './rounded_outline.ts';
import { SpriteAtlas } from './sprite_atlas.ts';
import { stillGround } from './still_layers.ts';

const lilac = '#d8a1ff';
const violet = '#9656e5';
const plum = '#40215f';
const pale = '#f5dfff';
const sides = [-1, 1] as const;

const svipAmethystAtlas = new SpriteAtlas('/assets/orvik/svip/svip5_amethyst_atlas.png', {
  petal: [326, 86, 391, 195],
  lightPetal: [350, 239, 428, 332],
  gem: [1014, 940, 1105, 1099],
});
/**
 * Taken off the atlas and handed on as a bare function, so it has to work without `this` being the
 * atlas.
 */
const { onChange } = svipAmethystAtlas;
const brush = new BlossomBrush({ bright: lilac, body: violet, dark: plum, pale }, svipAmethystAtlas);

/** A wreath of petals along the lower half of the ring, with a gem where they begin. */
const svipAmethystPortraitFrame: Painter = {
  steps: svipSteps,
  onChange,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const [x, y, glow, sway] = [width / 2, height / 2, pulse(progress), Math.sin(fullTurn * progress)];
    const at = (radius: number, angle: number): Place => [
      x + radius * side * Math.cos(angle),
      y + radius * side * Math.sin(angle),
    ];
    stillGround(context, 'amethyst', (ground) => {
      metalRing(ground, x, y, 0.435 * side, 0.045 * side, [lilac, plum, violet, pale, plum, lilac]);
      ground.strokeStyle = faint(lilac, 0.8);
      ground.lineWidth = 0.009 * side;
      ground.stroke(disc(x, y, 0.401 * side));
    });
    for (const aside of sides) {
      for (let i = 0; i < 3; i++) {
        const angle = aside * (0.19 + 0.32 * i) + Math.PI / 2;
        // The extra half turn on one side makes the two rows mirror each other: without sway the
        // first petals get 1.38 and 4.90 radians, and 4.90 is the same as -1.38. The sway is
        // multiplied by `aside` to keep that symmetry. Lengths fall from 0.16 to 0.14 of the side.
        brush.petal(context, at(0.428, angle), {
          length: (0.16 - 0.01 * i) * side,
          width: 0.035 * side,
          angle: angle + (aside > 0 ? Math.PI : 0) + 0.025 * aside * sway,
          glow: i === 1 ? 1 - glow : glow,
          isLight: i === 1,
        });
      }
    }
    const [gemX, gemY] = at(0.435, Math.PI / 2);
    // The gem is placed by its corner, so half its width and height come off to center it. It is
    // painted after the petals to cover where the two rows begin.
    brush.gem(context, gemX - 0.0435 * side, gemY - 0.045 * side, 0.087 * side, 0.09 * side, glow);
    // A small spray at the upper left of the ring. The middle petal is found by comparing with
    // -2.35, so that number has to change in both places.
    for (const angle of [-2.55, -2.35, -2.15]) {
      brush.petal(context, at(0.428, angle), {
        length: 0.12 * side,
        width: 0.028 * side,
        angle: angle + Math.PI + 0.025 * sway,
        glow,
        isLight: angle === -2.35,
      });
    }
    for (const ahead of [0, 0.5]) {
      brush.spark(context, at(0.438, fullTurn * (progress + ahead)), 0.023 * side, 0.6);
    }
    // Has to stay last so that it also acts on petals and sparks that reach into the opening.
    clearOpening(context, x, y, side);
  },
};

const svipAmethystNameOrnament: Painter = {
  steps: svipSteps,
  onChange,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const glow = pulse(progress);
    const petal = { length: 0.55 * side, width: 0.16 * side };
    brush.petal(context, [0.5 * side, 0.8 * side], { ...petal, angle: -0.65, glow });
    brush.petal(context, [0.5 * side, 0.8 * side], { ...petal, angle: 0.65, glow: 1 - glow });
    // The gem is centered, as 0.31 + 0.38 / 2 = 0.5, and reaches down to 0.88 of the side, so it
    // hides the shared base of the petals at 0.8.
    brush.gem(context, 0.31 * side, 0.08 * side, 0.38 * side, 0.8 * side, glow);
  },
};

const svipAmethystBadge: Painter = {
  steps: svipSteps,
  onChange,
  paint(context, width, height, progress) {
    const side = Math.min(width, height);
    const glow = pulse(progress);
    const petal = { length: 0.55 * side, width: 0.15 * side };
    brush.petal(context, [0.39 * side, 0.84 * side], { ...petal, angle: -0.35, glow });
    brush.petal(context, [0.61 * side, 0.84 * side], { ...petal, angle: 0.35, glow: 1 - glow });
    // Also centered and painted last. Here the petals start apart, at 0.39 and 0.61, and lean
    // less, so they stand closer to the gem.
    brush.gem(context, 0.27 * side, 0.07 * side, 0.46 * side, 0.82 * side, glow);
  },
};

/** A violet border with petals along it and a bouquet at its end. */
const svipAmethystBubbleTrim: Trim = trim(
  1,
  (context, outline, progress, size) => {
    const { path, width, height, corner } = outline;
    const glow = pulse(progress);
    const sway = Math.sin(fullTurn * progress);
    const scale = size(1, 1.3);
    // The scale is part of the key because the vine's curves depend on it. Nothing in here may use
    // the progress, the glow or the sway.
    stillGround(context, `amethyst ${scale}`, (ground) => {
      // The soft glow goes under the edge, which keeps the border crisp.
      strokeSoftly(ground, path, 2.6, 1.4, faint(violet, 0.7));
      edge(ground, outline, 1.3, [
        [0, pale],
        [0.24, violet],
        [0.52, lilac],
        [0.76, violet],
        [1, pale],
      ]);
      ground.strokeStyle = faint(lilac, 0.5);
      ground.lineWidth = 0.55;
      // The 2.6 exceeds the trim's own 1 by the same 1.6 that comes off the corner, so the gap
      // between the two lines stays even in the bends.
      ground.stroke(new RoundedOutline(width, height, 2.6, corner - 1.6).path);
      const vine = new Path2D();
      vine.moveTo(width - 5 * scale, 8 * scale);
      vine.bezierCurveTo(
        width - scale,
        0.48 * height,
        width - 2 * scale,
        height - 2 * scale,
        width - 20 * scale,
        height - 0.3,
      );
      // Stops the vine before the bottom left corner in a short bubble: with a scale of 1, a width
      // of 80 and a corner of 16 it ends at 16, not at 12.
      vine.quadraticCurveTo(width - 44 * scale, height + 0.5, Math.max(corner, width - 68 * scale), height - 1);
      vine.moveTo(12 * scale, 2.5 * scale);
      vine.quadraticCurveTo(29 * scale, 1.5 * scale, 48 * scale, 2.2 * scale);
      ground.strokeStyle = lilac;
      ground.lineWidth = 1.1;
      ground.stroke(vine);
    });
    brush.cornerLight(context, outline, {
      aside: 8 * scale,
      above: 16 * scale,
      radius: 13 * scale,
      opacity: 0.32 + 0.1 * glow,
    });

    context.strokeStyle = pale;
    context.lineWidth = 1.6;
    context.lineCap = 'round';
    for (const ahead of [0, 0.51]) outline.light(context, progress + ahead, size(19, 28));
    const low = height - 4;
    // Lengths are already scaled, while widths are multiplied by the scale when drawn. Later rows
    // lie over earlier ones; the last two start at the left along the top edge. The first petal is
    // capped by the room above its base: with a height of 40 and a scale of 1 it gets 25 and not
    // 26.
    const petals: ReadonlyArray<
      readonly [x: number, y: number, length: number, width: number, angle: number, glow: number, isLight?: boolean]
    > = [
      [width - 4 * scale, low - 11 * scale, Math.min(low - 11 * scale, 26 * scale), 5.7, -0.12 + 0.035 * sway, glow],
      [width - 4 * scale, low, 27 * scale, 6.3, -0.57 - 0.035 * sway, 1 - glow, true],
      [width - 8 * scale, low + 2, 22 * scale, 5.2, -1.07 + 0.03 * sway, glow],
      [width - 23 * scale, height + 1, 25 * scale, 2.8, -1.43 + 0.012 * sway, glow],
      [width - 47 * scale, height + 0.7, 18 * scale, 2.2, -1.48 - 0.012 * sway, 1 - glow, true],
      [31 * scale, 3 * scale, 18 * scale, 2.5, -1.5 + 0.015 * sway, glow, true],
      [45 * scale, 2 * scale, 14 * scale, 1.8, -1.53 - 0.015 * sway, 1 - glow],
    ];
    // The names x, y and glow belong to the row here, and this glow hides the one of the whole
    // trim.
    for (const [x, y, length, wide, angle, glow, isLight] of petals) {
      // Skips petals that would be cut off in a very short bubble.
      if (x < length) continue;
      brush.petal(context, [x, y], { length, width: wide * scale, angle, glow, isLight });
    }
    // Comes after the petals and before the last sparks, so those sparks are not affected by it.
    clearWords(context, outline, size);
    // Fades the tips of petals that reach the text. Otherwise they would look cut off.
    const words = width - size(24, 30);
    // In this mode paint removes what is below it in proportion to its opacity: everything at
    // `words`, half after 3.5 pixels and nothing after 7.
    context.globalCompositeOperation = 'destination-out';
    context.fillStyle = withStops(context.createLinearGradient(words, 0, words + 7, 0), ['#000', '#0000']);
    context.fillRect(words, size(5, 7), 7, height - 2 * size(5, 7));
    // Without this reset the sparks below would erase instead of paint.
    context.globalCompositeOperation = 'source-over';

    for (const [i, y] of [1.3, height - 0.8].entries()) {
      // The remainder wraps the second spark: at a progress of 0.75 it is at 0.22 of its way, or
      // 0.33 of the width. The jump from 0.72 back to 0.22 of the width happens when the opacity
      // is at its lowest, 0.25.
      const way = (progress + 0.47 * i) % 1;
      brush.spark(context, [width * (0.22 + 0.5 * way), y], 1.15 * scale, 0.25 + 0.5 * Math.sin(Math.PI * way));
    }
    brush.spark(context, [width - 9 * scale, low - 20 * scale], 2.2 * scale, 0.45 + 0.35 * glow);
  },
  onChange,
);

export const amethystArt: LevelArt = {
  emblem: svipAmethystBadge,
  ornament: svipAmethystNameOrnament,
  portrait: svipAmethystPortraitFrame,
  trim: svipAmethystBubbleTrim,
};
