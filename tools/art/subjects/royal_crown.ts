import type { Matrix4 } from 'three';
import { grandCut, hexCut, roundCut } from '../studio/cuts.ts';
import { gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, ruby, type Stone, sapphire } from '../studio/stones.ts';
import { polar } from './portrait.ts';

interface RoyalCrown {
  /** How far the base extends along the ring to each side, in degrees. */
  reach?: number;
  /** The distance of the outer points from the middle. */
  wide?: number;
  z?: number;
  cap?: Look;
  /** From the middle outwards. */
  stones?: readonly Stone[];
}

/** Plain cloth for the cap, because velvet would have a pink sheen at its edges. */
export const capCloth = (color: string): Look => ({ color, metalness: 0, roughness: 0.5, specularIntensity: 0.5 });
const red = capCloth('#c80a1c');
const foot = 0.648;
const tip = 0.872;
/**
 * The positions of the points, from the middle to the right end. The outer ones are narrower, because they face away.
 */
const tips = [0, 0.43, 0.82];
const valleys = [0.215, 0.63, 1];

/**
 * A crown on a portrait's ring, seen from slightly below, so that it needs less space above the ring. It has five
 * points with pearls and only a few stones, so that it is recognisable at forty pixels.
 */
export function addRoyalCrown(stage: Stage, options: RoyalCrown = {}): void {
  const { reach = 41, wide = 0.6, z = 0.1, cap = red, stones = [ruby, sapphire, ruby] } = options;
  const deep = wide * 0.75;
  /** `across` is from -1 to 1, and `up` from 0 at the base to 1 at the tips. */
  const on = (across: number, up: number, out = 0): Point => {
    const [x, y] = polar(across * reach, foot);
    const high = tip - 0.05 * across * across;
    const round = Math.sqrt(1 - (0.88 * across) ** 2);
    return [
      mix(x, across * wide, up ** 1.25) + out * across,
      mix(y, high, up),
      z + deep * round + 0.05 * up + out * round,
    ];
  };
  const edge = (across: number): number => {
    const at = Math.abs(across);
    const i = valleys.findIndex((valley) => at <= valley + 1e-6);
    const middle = tips[i]!;
    const low = at < middle ? valleys[i - 1]! : valleys[i]!;
    return mix(1, 0.4, Math.min(1, Math.abs(at - middle) / Math.abs(low - middle)) ** 0.86);
  };
  const facing = (across: number, up: number, out: number, size: number | Point): Matrix4 =>
    place(...on(across, up, out), { turn: [0, 38 * across, -reach * across * (1 - up)], size });

  stage.add(
    cap,
    surface(120, 24, (u, v) => {
      const across = (u * 2 - 1) * 0.97;
      const [x, y, depth] = on(across, v * (0.74 - 0.4 * across ** 8));
      return [x, y, depth - 0.07 - 0.12 * v ** 3 + 0.03 * Math.cos(across * 26)];
    }),
  );
  stage.add(
    warmGold,
    surface(400, 20, (u, v) => on(u * 2 - 1, v * edge(u * 2 - 1))),
  );
  const line = (up: (across: number) => number, out: number) =>
    Array.from({ length: 161 }, (_, i) => on(i / 80 - 1, up(i / 80 - 1), out));
  stage.add(warmGold, rod(line(edge, 0), 0.0115, { along: 640, around: 12 }));
  for (const end of [-1, 1]) {
    const post = [0, 0.15, 0.3, 0.41].map((up) => on(end, up, 0.01));
    stage.add(
      warmGold,
      rod(post, (t) => 0.02 - 0.008 * t),
    );
  }
  // A curved band between two rims.
  stage.add(
    warmGold,
    surface(200, 12, (u, v) => on(u * 2 - 1, 0.33 * v, 0.012 + 0.02 * Math.sin(v * Math.PI))),
  );
  for (const [up, thick] of [
    [0, 0.023],
    [0.33, 0.013],
  ] as const)
    stage.add(
      gold,
      rod(
        line(() => up, 0.016),
        thick,
        { along: 240, around: 14 },
      ),
    );
  for (const side of [-1, 1])
    for (const [i, at] of tips.entries()) {
      if (side < 0 && !i) continue;
      const across = side * at;
      const [x, y, depth] = on(across, 1);
      const size = 0.05 - 0.002 * i;
      stage.add(pearl, ball(size, 40), place(x, y + size * 0.85, depth));
      const narrow = 1 - 0.35 * ease(0.4, 0.9, at);
      setStone(
        stage,
        i ? hexCut : grandCut,
        stones[i]!,
        facing(across * 0.98, 0.17, 0.036, i ? [0.042 * narrow, 0.039, 0.03] : 0.052),
        { rim: 0.17, claws: 4 },
      );
      setStone(stage, roundCut, diamond, facing(across, i ? 0.58 : 0.67, 0.006, [0.027 * narrow, 0.028, 0.028]), {
        rim: 0.22,
        claws: 4,
      });
    }
}
