import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, tinted, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, topaz } from '../studio/stones.ts';
import { around, band, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const night = enamel('#1420a8');
const needles: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.4,
  clearcoat: 0.6,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
const snow: Look = { color: '#f4faff', metalness: 0, roughness: 0.5, emissive: '#a8c8ff', emissiveIntensity: 0.2 };
const polar: Look = { ...coldSilver, emissive: '#d8fff0', emissiveIntensity: 0.8 };

/** A snowy fir, one unit tall, its foot on the origin. */
function addFir(stage: Stage): void {
  const [dark, green, white] = ['#04463c', '#12a078', '#ffffff'].map((color) => new Color(color)) as [
    Color,
    Color,
    Color,
  ];
  for (let i = 0; i < 4; i++) {
    const wide = 0.34 - i * 0.066;
    const foot = 0.08 + i * 0.21;
    const skirt = turned(
      [
        [wide * 0.5, foot + 0.03],
        [wide, foot],
        [wide * 0.62, foot + 0.14],
        [0.02, foot + 0.34],
      ],
      40,
    );
    stage.add(
      needles,
      tinted(skirt, (at) => {
        const up = (at.y - foot) / 0.34;
        const ripple = 0.08 * Math.sin(Math.atan2(at.x, at.z) * 9);
        return dark
          .clone()
          .lerp(green, ease(0, 0.25, up))
          .lerp(white, ease(0.3, 0.42, up + ripple));
      }),
    );
  }
  stage.add(polar, star(4, 0.35, 0.3), place(0, 1.08, 0, { size: 0.1 }));
}

/** Curtains of light that hang in an arch over the portrait: their hems wave, and rays rise from them. */
function curtains(x: number, y: number): Point {
  const light: Point = [0, 0, 0];
  const height = y + 0.62 * x * x;
  for (const [hem, slope, phase, power] of [
    [0.5, 0.12, 0.4, 1],
    [0.76, -0.14, 2.1, 1.1],
    [0.98, 0.1, 4, 1],
  ] as const) {
    const up =
      (height - hem - slope * x - 0.05 * Math.sin(x * 6 + phase) - 0.025 * Math.sin(x * 13 + phase * 3)) / 0.42;
    const rays = 0.64 + 0.22 * Math.sin(x * 44 + 3 * Math.sin(x * 9 + phase)) + 0.14 * Math.sin(x * 87 + phase);
    const shine = power * rays * ease(-0.06, 0.07, up) * Math.exp(-2.3 * Math.max(0, up));
    light[0] += shine * (0.04 + 0.85 * ease(0.1, 0.7, up));
    light[1] += shine * (1 - 0.82 * ease(0.1, 0.7, up));
    light[2] += shine * (0.42 + 0.7 * ease(0.1, 0.6, up));
  }
  const inside =
    ease(0.99, 0.6, Math.abs(x)) * ease(1, 0.62, y) * ease(1.2, 0.78, Math.hypot(x, y)) * ease(-0.1, 0.3, y);
  return light.map((part) => part * inside * 3.4) as Point;
}

/** Northern lights over a winter night. */
export default function aurora(): Subject {
  const stage = frameStage(dayLight, 220);
  band(stage, night, 0.64, 0.745, 0.04);
  hoop(stage, coldSilver, 0.643, 0.023, 0.03);
  hoop(stage, coldSilver, 0.748, 0.018, 0.02);
  stones(stage, [topaz, diamond], 0.694, { count: 30, size: 0.024, z: 0.05, metal: coldSilver });
  // Snow lies on the lower half of the ring.
  for (let i = 0; i < 25; i++) {
    const angle = 108 + i * 6;
    const size = 0.035 + 0.055 * Math.sin((Math.PI * (i + 0.5)) / 25) + (i % 3) * 0.008;
    stage.add(snow, ball(1, 24), around(angle, 0.775, 0.02, { size: [size * 1.5, size, size] }));
  }
  for (const [x, y, z, size, lean] of [
    [-0.68, -0.82, 0.12, 0.5, 4],
    [-0.83, -0.74, 0.02, 0.4, 5],
    [-0.48, -0.9, 0.2, 0.32, -2],
    [0.72, -0.8, 0.12, 0.36, -5],
    [0.55, -0.88, 0.2, 0.24, -3],
  ] as const) {
    addFir(stage.at(place(x, y, z, { turn: [14, 0, lean], size })));
    stage.add(snow, ball(1, 24), place(x, y, z, { size: [size * 0.36, size * 0.12, size * 0.3] }));
  }
  const north = around(32, 0.86, 0.06, { lean: -32 });
  stage.add(polar, star(4, 0.24, 0.3), within(north, place(0, 0, 0, { size: 0.14 })));
  return framed(stage, { glow: 1.5, sky: curtains }, [{ at: [0.46, 0.73, 0.1], size: 44, phase: 0 }]);
}
