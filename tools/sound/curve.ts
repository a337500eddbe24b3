/** A value over time in seconds. */
export type Curve = (time: number) => number;

/** Interpolates smoothly between points of time and value. The first and last values continue outside of them. */
export function curve(...points: [time: number, value: number][]): Curve {
  return (time) => {
    const next = points.findIndex((point) => time < point[0]);
    if (next === 0) return points[0]![1];
    if (next < 0) return points.at(-1)![1];
    const [start, from] = points[next - 1]!;
    const [end, to] = points[next]!;
    const share = (time - start) / (end - start);
    return from + (to - from) * share * share * (3 - 2 * share);
  };
}
