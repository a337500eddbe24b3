import { expect, test } from 'vitest';
import { HeadMotion } from './head_motion.ts';

const straight = { x: 300, y: 200, size: 80, roll: 0, yaw: 0, pitch: 0 };

/**
 * Detects the head ten times a second and draws it thirty times a second. Returns the drawn position and opacity of
 * each frame.
 */
function follow(seconds: number, poseAt: (time: number) => typeof straight | undefined) {
  const motion = new HeadMotion();
  return Array.from({ length: seconds * 30 }, (_, frame) => {
    const time = 10 + frame / 30;
    if (frame % 3 === 0) motion.see(poseAt(time - 10), time);
    const head = motion.at(time);
    return { time: time - 10, x: head?.pose.x ?? Number.NaN, strength: head?.strength ?? 0 };
  });
}

test('predicts the position of a moving head, and doesn’t tremble on a resting one', () => {
  const way = (time: number) => 300 + 60 * Math.sin(time * 2);
  const moving = follow(6, (time) => ({ ...straight, x: way(time) })).slice(30);
  expect(Math.max(...moving.map(({ time, x }) => Math.abs(x - way(time))))).toBeLessThan(6);
  const resting = follow(6, (time) => ({ ...straight, x: 300 + Math.sin(time * 777) })).slice(60);
  const steps = resting.slice(1).map(({ x }, i) => Math.abs(x - resting[i]!.x));
  expect(Math.max(...steps)).toBeLessThan(0.5);
});

test('hides the effect without a face and when it is turned too far, but not for a single missed detection', () => {
  const strengthAt = (seconds: number, pose: (time: number) => typeof straight | undefined) =>
    follow(seconds, pose).at(-1)!.strength;
  expect(strengthAt(2, () => undefined)).toBe(0);
  expect(strengthAt(2, () => ({ ...straight, yaw: 1.2 }))).toBe(0);
  expect(strengthAt(2, (time) => (time > 1.8 ? undefined : straight))).toBe(1);
  expect(strengthAt(2, (time) => (time > 1 ? undefined : straight))).toBe(0);
});
