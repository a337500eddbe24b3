/** A value over time or along a line. Both run from 0 to 1 unless stated otherwise. */
export type Course = (t: number) => number;

export const turn = Math.PI * 2;

export const clamp = (value: number, low = 0, high = 1): number => Math.max(low, Math.min(high, value));

export const mix = (from: number, to: number, part: number): number => from + (to - from) * part;

/** A smooth step: 0 up to `from`, 1 beyond `to`. `from` can be greater than `to`. */
export function ease(from: number, to: number, value: number): number {
  const part = clamp((value - from) / (to - from));
  return part * part * (3 - 2 * part);
}

/** A bell curve of height 1 around `middle`. */
export const bell = (middle: number, width: number, value: number): number =>
  Math.exp(-(((value - middle) / width) ** 2));

/** Pseudo-random numbers, the same ones for the same seed, so that artwork is reproducible. */
export function seeded(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** A smooth curve through points [time, value] that doesn't overshoot. */
export function curve(...points: [number, number][]): Course {
  const last = points.length - 1;
  const slopes = points.slice(1).map(([x, y], i) => (y - points[i]![1]) / (x - points[i]![0]));
  const tangents = points.map((_, i) => {
    const before = slopes[i - 1] ?? slopes[0]!;
    const after = slopes[i] ?? slopes[last - 1]!;
    return before * after <= 0 ? 0 : (2 * before * after) / (before + after);
  });
  return (x) => {
    if (x <= points[0]![0]) return points[0]![1];
    if (x >= points[last]![0]) return points[last]![1];
    const i = points.findIndex((_, at) => x <= points[at + 1]![0]);
    const [x0, y0] = points[i]!;
    const [x1, y1] = points[i + 1]!;
    const span = x1 - x0;
    const t = (x - x0) / span;
    const s = 1 - t;
    const bend = span * t * s * (s * tangents[i]! - t * tangents[i + 1]!);
    return s * s * (1 + 2 * t) * y0 + t * t * (3 - 2 * t) * y1 + bend;
  };
}
