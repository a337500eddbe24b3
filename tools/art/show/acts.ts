import { ease, mix, seeded, turn } from '../studio/numbers.ts';
import type { Pose, Role, Show } from './show.ts';

/** A spring movement from 0 to 1 that overshoots. */
export function spring(t: number, length = 0.7, swings = 1.4): number {
  if (t <= 0) return 0;
  return 1 - Math.exp((-6 * t) / length) * Math.cos((swings * turn * t) / length);
}

/** Returns factors for width and height after an impact: wide and low first, then a smaller swing back. */
export function squash(t: number, strength = 0.16): [number, number] {
  if (t <= 0) return [1, 1];
  const bend = strength * Math.exp(-7 * t) * Math.cos(t * 17);
  return [1 + bend, 1 - bend];
}

/**
 * The movement of a picture that falls to its place, with `fallen` from 0 to 1. It starts small and far away inside the
 * picture, because the animation is shown in the middle of a screen and a picture that enters over its edge would look
 * cut off.
 */
export function fallIn(show: Show, picture: string, lands: { y: number; size: number }, fallen: number) {
  const far = 0.35;
  const top = 8 + (show.size(picture).height * lands.size * far) / 2;
  return {
    y: mix(top, lands.y, fallen),
    size: lands.size * mix(far, 1, fallen),
    alpha: Math.min(1, 4 * Math.sqrt(fallen)),
  };
}

/** 1, fading to 0 at the end. */
export const untilEnd = (t: number, end: number, length = 0.35): number => ease(end, end - length, t);

type Range = [from: number, to: number];

interface Burst {
  pictures: readonly string[];
  count: number;
  /** When the first ones start, and within which time the others follow. */
  at: number;
  over?: number;
  x: number;
  y: number;
  /** Half the size of the area where they start. */
  area?: [number, number];
  /** Pixels per second. */
  speed: Range;
  /** In degrees: 0 is right, -90 up. */
  angle?: Range;
  gravity?: number;
  /** The air resistance. */
  drag?: number;
  life: Range;
  size: Range;
  /** Turns per second. */
  spin?: number;
  /** Whether they point in the direction of their flight. */
  darts?: boolean;
  /** Whether they flip over repeatedly, like paper. */
  flutters?: boolean;
  seed?: number;
}

/** Sparks, petals, coins or confetti. Each flies independently, and the same at every run. */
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
        turn: all.darts ? (heading * 360) / turn : spin ? tilt + whirl * age : 0,
        alpha: ease(life, life * 0.7, age),
      };
    });
  }
}

/** A band of light that moves over a polished object at the given times. */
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
  /** Pixels from the middle of the object. */
  x: number;
  y: number;
  size: number;
  at: number;
}

/** Sparkling stars that move with an object. */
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

/** The position of a point on an object with this pose. */
export function carried({ x, y, size = 1, turn: degrees = 0 }: Pose, alongX: number, alongY: number): Pose {
  const [sizeX, sizeY] = typeof size === 'object' ? size : [size, size];
  const angle = (degrees * turn) / 360;
  const [dx, dy] = [alongX * sizeX, alongY * sizeY];
  return { x: x + dx * Math.cos(angle) - dy * Math.sin(angle), y: y + dx * Math.sin(angle) + dy * Math.cos(angle) };
}

/**
 * The pose of an object on a hinge. `x` and `y` are the position of the hinge, which stays there while the object
 * turns.
 */
export function hinged(pose: Pose, hinge: { x: number; y: number }): Pose {
  return { ...pose, ...carried(pose, -hinge.x, -hinge.y) };
}

/** Expanding rings of light, one after another. Requires the picture `halo`. */
export function halos(show: Show, at: number, middle: { x: number; y: number }, size: number, count = 3): void {
  for (let i = 0; i < count; i++) {
    show.add('halo', (t) => {
      const part = (t - at - i * 0.15) / 0.9;
      if (part < 0 || part > 1) return undefined;
      return { ...middle, size: 0.3 + size * part ** 0.6, alpha: (1 - part) ** 1.3 };
    });
  }
}

/** An expanding ring that gets thinner, for an impact. */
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
  /** Values below 1 make it lie on the ground. */
  flat?: number;
  length?: number;
}

interface Smoke {
  pictures: readonly string[];
  count: number;
  at: number;
  over: number;
  /** When each particle starts, by its position in the sequence. Evenly distributed by default. */
  when?: (part: number) => number;
  /** The starting point at a time. */
  from: (seconds: number) => { x: number; y: number };
  area?: [number, number];
  /** Pixels per second. */
  drift: { x: Range; y: Range };
  life: Range;
  size: Range;
  alpha?: number;
  /** Whether it shrinks at its end instead of fading, as fire does. */
  burns?: boolean;
  /** The maximum random rotation, in degrees. */
  tilt?: number;
  seed?: number;
}

/** Clouds that grow while they fade. */
export function smoke(show: Show, all: Smoke): void {
  const { area = [0, 0], alpha = 0.9, burns = false, tilt: tilted = 180, seed = 7 } = all;
  const dice = seeded(seed);
  const within = ([from, to]: Range) => mix(from, to, dice());
  for (let i = 0; i < all.count; i++) {
    const born = all.when?.(i / all.count) ?? all.at + (all.over * i) / all.count;
    const start = all.from(born);
    const [x, y] = [start.x + area[0] * (dice() * 2 - 1), start.y + area[1] * (dice() * 2 - 1)];
    const [driftX, driftY, life, size] = [within(all.drift.x), within(all.drift.y), within(all.life), within(all.size)];
    const [tilt, whirl] = [(dice() * 2 - 1) * tilted, (dice() - 0.5) * 60];
    show.add(all.pictures[i % all.pictures.length]!, (t) => {
      const age = t - born;
      if (age < 0 || age > life) return undefined;
      const slowed = 1 - Math.exp(-1.6 * age);
      return {
        x: x + driftX * slowed,
        y: y + driftY * slowed,
        size: size * mix(0.35, 1, slowed) * (burns ? ease(life, life * 0.3, age) : 1),
        turn: tilt + whirl * age,
        alpha: alpha * ease(0, 0.12, age) * ease(life, life * (burns ? 0.8 : 0.35), age),
      };
    });
  }
}

interface Firework {
  at: number;
  x: number;
  y: number;
  radius: number;
  /** Names of round lights in the firework's colours. */
  pictures: readonly string[];
  count?: number;
  seed?: number;
}

/**
 * A firework of lights that end in a sparkle, with a flash in the middle. Requires the pictures `glint` and `flash`.
 */
export function firework(show: Show, { at, x, y, radius, pictures, count = 36, seed = 1 }: Firework): void {
  show.add('flash', (t) => {
    const part = (t - at) / 0.45;
    return part < 0 || part > 1 ? undefined : { x, y, size: (radius / 50) * (0.5 + part), alpha: (1 - part) ** 2 };
  });
  const dice = seeded(seed);
  for (let i = 0; i < count; i++) {
    // Evenly distributed on a sphere, so the outer ring looks densest.
    const angle = ((i + dice() * 0.6) / count) * turn * 5;
    const reach = radius * Math.sqrt(1 - (((i + 0.5) / count) * 2 - 1) ** 2 * 0.92) * (0.92 + 0.16 * dice());
    const life = 1.1 + 0.5 * dice();
    const size = 0.75 + 0.5 * dice();
    const place = (age: number) => {
      const way = reach * (1 - Math.exp(-4.2 * age));
      return { x: x + Math.cos(angle) * way, y: y + Math.sin(angle) * way + 60 * age * age };
    };
    show.add(pictures[i % pictures.length]!, (t) => {
      const age = t - at;
      if (age < 0 || age > life) return undefined;
      const long = 1 + 5 * Math.exp(-5 * age);
      const [now, before] = [place(age), place(Math.max(0, age - 0.03))];
      const heading = (Math.atan2(now.y - before.y, now.x - before.x) * 360) / turn;
      const flicker = age > life * 0.55 ? 0.55 + 0.45 * Math.sin(age * 50 + i * 2) : 1;
      return {
        ...now,
        size: [size * long, size * ease(life, life * 0.3, age) + 0.1],
        turn: heading,
        alpha: flicker * ease(life, life * 0.6, age),
      };
    });
  }
}
