import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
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
const polarStar: Look = { ...coldSilver, emissive: '#d8fff0', emissiveIntensity: 0.8 };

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
  stage.add(polarStar, star(4, 0.35, 0.3), place(0, 1.08, 0, { size: 0.1 }));
}

const [green, cyan, violet, rose] = ['#2cffa0', '#22d0ff', '#9458ff', '#ff68dc'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
  Color,
];

const hemLight = new Color('#f0fff8');

/** One curtain of light: where its hem runs, how high it may reach, and how its folds lie. */
const curtains = [
  { hem: 0.775, tall: 0.5, folds: 29, phase: 0.4, power: 1 },
  { hem: 0.86, tall: 0.4, folds: 21, phase: 2.2, power: 0.75 },
] as const;

/** Bright and sharp at their hem, the curtains fade upwards in rays; they hang over the upper half of the ring. */
function northernLights(x: number, y: number): [number, number, number, number] {
  const angle = Math.atan2(x, y);
  const away = Math.hypot(x, y);
  // Rays end before the picture does.
  const room = 0.985 / Math.max(Math.abs(Math.sin(angle)), Math.abs(Math.cos(angle)));
  const reach = ease(1.95, 1.5, Math.abs(angle));
  let [light, seen] = [new Color(0, 0, 0), 0];
  for (const { hem, tall, folds, phase, power } of curtains) {
    const foot = hem + 0.014 * Math.sin(angle * 5 + phase);
    const ray = 0.5 + 0.5 * Math.sin(angle * folds + phase + 1.6 * Math.sin(angle * 4 + phase));
    const up = (away - foot) / (Math.min(tall, room - foot) * (0.8 + 0.2 * ray));
    if (up < -0.08 || up > 1) continue;
    const alpha =
      Math.min(1, power * ease(-0.08, 0.02, up) * (1 - up) ** 0.9 * (0.72 + 0.5 * ray)) * reach * (1 - seen);
    const color = green
      .clone()
      .lerp(cyan, ease(0.12, 0.36, up))
      .lerp(violet, ease(0.34, 0.6, up))
      .lerp(rose, ease(0.62, 0.95, up))
      .lerp(hemLight, 0.6 * Math.exp(-((up / 0.08) ** 2)));
    light = light.add(color.multiplyScalar(alpha));
    seen += alpha;
  }
  return seen ? [light.r / seen, light.g / seen, light.b / seen, seen] : [0, 0, 0, 0];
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
    [-0.71, -0.88, 0.16, 0.68, 3],
    [0.73, -0.88, 0.16, 0.6, -4],
  ] as const) {
    addFir(stage.at(place(x, y, z, { turn: [14, 0, lean], size })));
    stage.add(snow, ball(1, 24), place(x, y, z, { size: [size * 0.36, size * 0.12, size * 0.3] }));
  }
  const north = around(-45, 1.12, 0.2, { lean: 45 });
  stage.add(polarStar, star(4, 0.24, 0.3), within(north, place(0, 0, 0, { size: 0.15 })));
  return framed(stage, { glow: 1, veil: northernLights }, [{ at: [-0.79, 0.79, 0.24], size: 40, phase: 0 }]);
}
