/*
 * Composes a night sky around the ring: a star of broad rays, fine beams behind it, tilted orbits
 * with planets, and a crescent moon. Depth orders the layers, with the orbits and beams at
 * negative z and the jewels in front. Rays and beams use angles in degrees from the top, but
 * planets use radians along their orbit. The corner and the border repeat the rays and stones, and
 * the canvas functions paint the sky itself.
 */
import { lightUp } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { dayLight } from '../../studio/lamps.ts';
import { enamel, gold, type Look } from '../../studio/looks.ts';
import { type Point, place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { ball, ring, rod } from '../../studio/shapes.ts';
import { star } from '../../studio/signs.ts';
import { diamond, type Stone, sapphire } from '../../studio/stones.ts';
import { arc, around, band, blade, coldSilver, hoop, polar, stones } from '../../subjects/portrait.ts';
import { besides, constellations, stars } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const ice: Stone = { color: '#eef6ff', depth: '#5c8cf0', fire: 0.05 };
const ground = enamel('#141c6c');
const blue = enamel('#2438c8');
const bright: Look = { ...coldSilver, color: '#ffffff', emissive: '#a8c8ff', emissiveIntensity: 0.35 };

/** A star of diamonds, orbits with planets, and the moon. */
export const heavens: Level = {
  accent: '#a9daff',
  light: '#4a6cff',
  night: '#070a26',
  lighting: dayLight,
  exposure: 0.95,
  closer: 0.65,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.75, 0.04, 0.14);
    hoop(stage, coldSilver, 0.643, 0.024, 0.16);
    hoop(stage, coldSilver, 0.756, 0.026, 0.15);
    stones(stage, [ice], 0.698, { count: 34, size: 0.034, z: 0.19, metal: coldSilver, cut: roundCut });
    // The width falls from about 1 at the base to 0.01 at the tip; the added 0.01 keeps the end
    // from shrinking to nothing.
    const ray = blade(0.15, { wide: (t) => (1 - t) ** 0.8 + 0.01, ridge: 0.2, thick: 0.5 });
    for (const [i, angle] of [0, 22.5, 45, 67.5, 90, 112.5, 135, 157.5, 180].entries()) {
      // Leaves space for the badge.
      if (angle > 150) continue;
      // The list has seven lengths for the seven angles up to 135. The two angles above 150 are
      // skipped before this lookup, so raising that limit requires more entries here.
      const long = [0.3, 0.24, 0.5, 0.44, 1.02, 0.44, 0.48][i]!;
      stage.add(
        i % 2 ? gold : bright,
        ray,
        around(angle, 0.7, i % 2 ? -0.06 : 0, { size: [0.7 + long * 0.5, long, 0.6] }),
      );
      // Odd rays stay plain gold and lie further back. Even ones continue and receive the blue
      // inlay and three stones.
      if (i % 2) continue;
      stage.add(blue, ray, around(angle, 0.72, 0.035, { size: [(0.7 + long * 0.5) * 0.62, long * 0.86, 0.6] }));
      // The first number is the share of the ray's length, the second the size before scaling. On
      // the ray at 90 degrees, 1.02 long, the first stone sits at 0.72 + 0.22 * 1.02 = 0.94 and
      // measures 0.075 * 1.157 = 0.087.
      for (const [part, size] of [
        [0.22, 0.075],
        [0.52, 0.05],
        [0.76, 0.034],
      ] as const)
        setStone(stage, grandCut, ice, around(angle, 0.72 + long * part, 0.24, { size: size * (0.8 + long * 0.35) }), {
          metal: coldSilver,
          rim: 0.18,
        });
    }
    // Fine rays behind the star, every other one with a diamond at its end.
    const beam = blade(0.05, { wide: (t) => (1 - t) ** 0.5 + 0.02, ridge: 0.3, thick: 0.4 });
    for (let i = 0; i < 30; i++) {
      const angle = 3 + i * 6;
      const up = Math.cos((angle / 180) * Math.PI);
      // The space is smaller below the centre, 0.85 against 0.98 above it. The beam at 177 degrees
      // gets only about 0.11, while those near the side reach their full 0.5 or 0.72.
      const room = (up > 0 ? 0.98 : 0.85) / Math.max(0.05, Math.abs(up)) - 0.74;
      const long = Math.min(room, i % 2 ? 0.5 : 0.72);
      if (long < 0.1) continue;
      stage.add(i % 2 ? coldSilver : gold, beam, around(angle, 0.72, -0.16, { size: [0.8, long, 0.5] }));
      if (i % 2) continue;
      setStone(stage, roundCut, ice, around(angle, 0.74 + long, -0.1, { size: 0.028 }), {
        metal: coldSilver,
        rim: 0.2,
      });
    }
    // The orbits, seen from the side.
    for (const { radius, lean, tall, z, planets } of [
      {
        radius: 1.72,
        lean: 12,
        tall: 0.38,
        z: -0.25,
        planets: [
          [0.35, 0.09],
          [5.3, 0.1],
        ],
      },
      // This orbit carries the moon.
      { radius: 2.1, lean: -13, tall: 0.32, z: -0.3, planets: [] },
    ] as const) {
      // Flattening a circle by tall makes it look tilted: the orbit with radius 1.72 is only 1.72
      // * 0.38 = 0.65 high. The lean then turns the finished ellipse.
      const orbit = place(0, 0.03, z, { turn: [0, 0, lean], size: [1, tall, 0.2] });
      stage.add(gold, ring(radius, 0.014, 260), orbit);
      stage.add(coldSilver, ring(radius * 1.035, 0.007, 260), orbit);
      for (const [at, size] of planets) {
        const spot = within(orbit, place(Math.cos(at) * radius, Math.sin(at) * radius, 0));
        // Elements 12 and 13 of the matrix hold the x and y of its position. Only these are kept,
        // since a stone placed within the orbit would be flattened with it. The planet at 0.35
        // radians lands near 1.53, 0.59.
        const [x, y] = [spot.elements[12]!, spot.elements[13]!];
        setStone(stage, grandCut, at > 1 ? sapphire : ice, place(x, y, 0.02, { size }), { metal: gold, rim: 0.16 });
      }
    }
    // The crescent moon.
    const moon = place(1.5, -0.49, 0.1, { turn: [0, 0, 14] });
    const night = stage.whole(moon);
    // The crescent is 0.103 thick in the middle and 0.003 at both ends, so the horns are fine but
    // never vanish.
    const thick = (t: number) => 0.1 * Math.sin(Math.PI * t) ** 1.2 + 0.003;
    night.add(
      bright,
      arc(
        10,
        170,
        () => 0.3,
        (t) => [thick(t), thick(t) * 0.7],
      ),
      moon,
    );
    // The stones use the arc's own radius of 0.3 and are placed within the moon, so they follow
    // when it is moved or turned.
    for (const [angle, size] of [
      [60, 0.03],
      [90, 0.04],
      [120, 0.03],
    ] as const)
      setStone(
        night,
        roundCut,
        sapphire,
        within(within(moon, place(...polar(angle, 0.3, 0.07))), place(0, 0, 0, { size })),
        {
          metal: coldSilver,
          rim: 0.2,
        },
      );
    // Unlike the sapphires, this star has a place of its own in the hollow of the crescent and
    // must be moved along with the moon.
    night.add(gold, star(5, 0.45, 0.3), place(1.55, -0.51, 0.1, { size: 0.12, turn: [0, 0, 12] }));
    for (const [x, y, size] of [
      [0.98, 0.8, 0.1],
      [1.9, 0.72, 0.12],
      [2.06, -0.5, 0.08],
    ] as const)
      stage.add(bright, star(4, 0.26, 0.3), place(x, y, 0.05, { size }));
    setStone(stage, grandCut, diamond, around(148, 0.81, 0.32, { size: 0.08 }), {
      metal: coldSilver,
      rim: 0.16,
      beads: true,
    });
  },
  corner: (stage) => {
    addScrolls(stage, coldSilver, true);
    const ray = blade(0.18, { wide: (t) => (1 - t) ** 0.8 + 0.01, ridge: 0.2, thick: 0.5 });
    // The size also picks the metal: the three rays above 1 are bright, the two at 0.6 are gold.
    for (const [lean, size] of [
      [0, 1.2],
      [90, 1.2],
      [22, 0.6],
      [68, 0.6],
      [45, 1.05],
    ] as const)
      stage.add(size > 1 ? bright : gold, ray, place(0.3, 0.3, 0.16, { turn: [0, 0, -lean], size }));
    setStone(stage, grandCut, ice, place(0.3, 0.3, 0.34, { size: 0.2 }), { metal: coldSilver, rim: 0.15, beads: true });
    // The two sapphires lie 0.56 from the centre of the corner star, one on each of its straight
    // rays.
    for (const way of [0, 90])
      setStone(stage, roundCut, sapphire, place(way ? 0.86 : 0.3, way ? 0.3 : 0.86, 0.24, { size: 0.075 }), {
        metal: coldSilver,
        rim: 0.2,
      });
  },
  border: (stage) => {
    for (const [x, thick] of [
      [0.06, 0.03],
      [0.26, 0.02],
    ] as const)
      stage.add(
        coldSilver,
        rod(
          [
            [x, -0.5, 0],
            [x, 0.5, 0],
            [x, 1.5, 0],
          ] as Point[],
          thick,
        ),
      );
    for (const y of [-0.25, 0.25, 0.75, 1.25]) {
      setStone(stage, roundCut, y === 0.25 || y === 1.25 ? ice : sapphire, place(0.16, y, 0.02, { size: 0.055 }), {
        metal: coldSilver,
        rim: 0.2,
      });
      // The three beads fill the gap of 0.5 to the next stone evenly, the largest in the middle.
      // Those after the stone at 1.25 reach 1.62, beyond the rods, and so fill the gap before the
      // first stone of the next piece.
      for (const off of [0.13, 0.25, 0.37])
        stage.add(gold, ball(off === 0.25 ? 0.026 : 0.017, 12), place(0.16, y + off, 0.02));
    }
  },
  cloth: (canvas, tall) => besides(canvas, 0.34, (layer) => constellations(layer, '#7c9cff', tall)),
  lights: (canvas) => {
    const { width, height } = canvas.canvas;
    stars(canvas, ['#4a6cff', '#7a4cff', '#2c9cff']);
    // Painted after the stars, so the glow from the bottom edge lies over them. It scales with the
    // canvas: a width of 1000 gives a radius of 700.
    lightUp(canvas, { x: width / 2, y: height, radius: width * 0.7, color: '#2c50c0', power: 0.45 });
  },
};
