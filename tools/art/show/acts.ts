import { ease, mix, seeded, turn } from '../studio/numbers.ts';
import type { Pose, Role, Show } from './show.ts';

/** From 0 to 1 with a swing beyond, as things with weight arrive. */
export function spring(t: number, length = 0.7, swings = 1.4): number {
  if (t <= 0) return 0;
  return 1 - Math.exp((-6 * t) / length) * Math.cos((swings * turn * t) / length);
}

/** Broad and low at the blow, then back through a smaller swing the other way. Multiplies the size. */
export function squash(t: number, strength = 0.16): [number, number] {
  if (t <= 0) return [1, 1];
  const bend = strength * Math.exp(-7 * t) * Math.cos(t * 17);
  return [1 + bend, 1 - bend];
}

/** 1, until the end comes near. */
export const untilEnd = (t: number, end: number, length = 0.35): number => ease(end, end - length, t);

type Range = [from: number, to: number];

interface Burst {
  pictures: readonly string[];
  count: number;
  /** When the first ones start, and over how long the others follow. */
  at: number;
  over?: number;
  x: number;
  y: number;
  /** Half the size of the place from which they come. */
  area?: [number, number];
  /** Pixels a second. */
  speed: Range;
  /** Degrees; 0 flies right, -90 up. */
  angle?: Range;
  gravity?: number;
  /** How soon the air stops them. */
  drag?: number;
  life: Range;
  size: Range;
  /** Turns a second. */
  spin?: number;
  /** Shows its thin side again and again, as paper does. */
  flutters?: boolean;
  seed?: number;
}

/** Sparks, petals, coins or confetti: each flies on its own, and the same at every run. */
export function burst(show: Show, all: Burst): void {
  const { over = 0, area = [0, 0], angle = [0, 360], gravity = 0, drag = 2, spin = 0, seed = 1 } = all;
  const dice = seeded(seed);
  const within = ([from, to]: Range) => mix(from, to, dice());
  for (let i = 0; i < all.count; i++) {
    const born = all.at + over * dice();
    const heading = (within(angle) * turn) / 360;
    const speed = within(all.speed);
    const life = within(all.life);
    const size = within(all.size);
    const start = { x: all.x + area[0] * (dice() * 2 - 1), y: all.y + area[1] * (dice() * 2 - 1) };
    const [tilt, whirl, phase] = [dice() * 360, spin * (dice() - 0.5) * 720, dice() * turn];
    show.add(all.pictures[i % all.pictures.length]!, (t) => {
      const age = t - born;
      if (age < 0 || age > life) return undefined;
      const way = (speed * (1 - Math.exp(-drag * age))) / drag;
      const grown = size * ease(0, 0.08, age) * (all.flutters ? 1 : ease(life, life * 0.4, age));
      return {
        x: start.x + Math.cos(heading) * way + (all.flutters ? 8 * Math.sin(age * 5 + phase) : 0),
        y: start.y + Math.sin(heading) * way + (gravity * age * age) / 2,
        size: all.flutters ? [grown * Math.cos(age * 9 + phase), grown] : grown,
        turn: spin ? tilt + whirl * age : 0,
        alpha: ease(life, life * 0.7, age),
      };
    });
  }
}

/** A band of light runs over a polished thing, each time that `at` names. */
export function shine(show: Show, picture: string, role: Role, at: readonly number[], length = 0.6): void {
  const { width } = show.size(picture);
  show.matte(picture, role);
  for (const start of at) {
    show.add(
      'sweep',
      (t) => {
        const pose = role(t);
        const part = (t - start) / length;
        if (!pose || part < 0 || part > 1) return undefined;
        const size = typeof pose.size === 'object' ? pose.size[0] : (pose.size ?? 1);
        return { ...pose, x: pose.x + mix(-0.85, 0.85, part) * width * size };
      },
      picture,
    );
  }
}

interface Glint {
  /** Pixels from the middle of the thing on which it sits. */
  x: number;
  y: number;
  size: number;
  at: number;
}

/** Stars that flare up on a thing, and go with it. */
export function glints(show: Show, role: Role, spots: readonly Glint[], length = 0.5): void {
  for (const spot of spots) {
    show.add('glint', (t) => {
      const pose = role(t);
      const part = (t - spot.at) / length;
      if (!pose || part < 0 || part > 1) return undefined;
      const power = Math.sin(part * Math.PI) ** 1.5;
      return { ...carried(pose, spot.x, spot.y), size: spot.size * power, turn: 30 * part, alpha: power };
    });
  }
}

/** Where a spot of a thing is when the thing has this pose. */
export function carried({ x, y, size = 1, turn: degrees = 0 }: Pose, alongX: number, alongY: number): Pose {
  const [sizeX, sizeY] = typeof size === 'object' ? size : [size, size];
  const angle = (degrees * turn) / 360;
  const [dx, dy] = [alongX * sizeX, alongY * sizeY];
  return { x: x + dx * Math.cos(angle) - dy * Math.sin(angle), y: y + dx * Math.sin(angle) + dy * Math.cos(angle) };
}

/** A drawn ring that runs outwards and thins out: a blow that one sees. */
export function shockRing(show: Show, { at, x, y, radius, color, flat = 1, length = 0.5 }: ShockRing): void {
  show.draw(
    (t) => {
      const part = ease(0, length, t - at) ** 0.5;
      const reach = Math.max(1, radius * part);
      return [{ ellipse: [reach, reach * flat], stroke: color, width: Math.max(0.5, radius * 0.09 * (1 - part)) }];
    },
    (t) => (t < at || t > at + length ? undefined : { x, y, alpha: ease(at + length, at + length * 0.3, t) }),
  );
}

interface ShockRing {
  at: number;
  x: number;
  y: number;
  radius: number;
  color: string;
  /** Below 1 it lies on the ground. */
  flat?: number;
  length?: number;
}
