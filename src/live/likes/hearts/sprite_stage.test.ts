import { expect, test } from 'vitest';
import { redHeart } from './red_heart_painter.ts';
import { SpritePictures } from './sprite_stage.ts';

test('a heart is left out while the picture is too low for it', () => {
  const context = document.createElement('canvas').getContext('2d')!;
  const still = { x: 0, y: 0, scale: 1, turn: 0, opacity: 1 };
  const heart = { painter: redHeart, size: -16, poseAt: () => still };
  const frame = { width: 100, height: 0, pixelRatio: 2, origin: { x: 0, y: 0 } };
  expect(() => new SpritePictures().draw(context, heart, still, frame)).not.toThrow();
});
