/*
 * Adds a sculpted nose and six whiskers to a stage, at fixed positions that suit a face already
 * there. The nose is one smooth solid with its own scale, while the whiskers are thin rods
 * mirrored by the sign of `side`. `size` does not affect the whiskers.
 */
import { candy, type Look } from '../studio/looks.ts';
import { type Point, place } from '../studio/places.ts';
import { egg, roll, Sculpture } from '../studio/sculpture.ts';
import { ball, rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

interface Muzzle {
  nose: string;
  whiskers: string;
  /** The size of the nose. */
  size?: number;
}

/** An animal's nose and whiskers, worn on a human face. */
export function addMuzzle(stage: Stage, { nose, whiskers, size = 1 }: Muzzle): void {
  const shape = new Sculpture()
    .add(0.12, egg([0, 0.05, 0], [0.2, 0.1, 0.13]), egg([0.12, 0.04, -0.03], [0.12, 0.1, 0.12]))
    .add(
      0.1,
      roll([
        [0, 0, 0.03, 0.1],
        [0, -0.11, 0.01, 0.045],
      ]),
    )
    .carve(0.04, egg([0.15, -0.04, 0.08], [0.055, 0.028, 0.08], 0.2))
    .shape([-0.36, -0.3, -0.3], [0.36, 0.3, 0.3], 0.011);
  stage.add(candy(nose), shape, place(0, -0.66, 0.42, { size }));
  const hair: Look = { color: whiskers, metalness: 0, roughness: 0.4, emissive: whiskers, emissiveIntensity: 0.25 };
  const root: Look = { color: '#5a3a34', metalness: 0, roughness: 0.6 };
  for (const side of [-1, 1])
    for (const [i, [y, rise, long]] of (
      [
        [-0.72, 0.26, 1.05],
        [-0.84, 0.06, 1.14],
        [-0.96, -0.16, 1],
      ] as const
    ).entries()) {
      // The middle root sits 0.03 further out, so the three do not form a straight column.
      const from: Point = [side * (0.42 + 0.03 * (i % 2)), y, 0.1];
      // The top whisker on the positive side rises from y -0.72 to -0.52 and ends at x 1.47.
      const line: Point[] = [
        from,
        [side * (0.42 + long * 0.45), y + rise * 0.7, 0.24],
        [side * (0.42 + long), y + rise - 0.06, 0.1],
      ];
      // Tapers from 0.02 to 0.003, so the tip keeps some thickness.
      stage.add(
        hair,
        rod(line, (t) => 0.017 * (1 - t) ** 0.7 + 0.003, { along: 40, around: 8 }),
      );
      stage.add(root, ball(0.024, 12), place(...from));
    }
}
