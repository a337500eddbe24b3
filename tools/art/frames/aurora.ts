import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { ball, tinted, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, topaz } from '../studio/stones.ts';
import { arc, around, band, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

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

const glass: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.18,
  clearcoat: 1,
  clearcoatRoughness: 0.04,
  emissive: '#ffffff',
  emissiveIntensity: 0.34,
};

interface Band {
  from: number;
  to: number;
  away: number;
  /** How far it swings to and fro, and where in its swing it begins. */
  swing: number;
  phase: number;
  half: number;
  colors: readonly [string, string, string];
}

/** A band of light, as a ribbon of coloured glass that flows over the ring. */
function ribbon({ from, to, away, swing, phase, half, colors }: Band): ReturnType<typeof arc> {
  const [first, middle, last] = colors.map((color) => new Color(color)) as [Color, Color, Color];
  const body = arc(
    from,
    to,
    (t) => away + swing * Math.sin(t * turn * 1.6 + phase),
    (t) => {
      const part = Math.sin(Math.PI * t) ** 0.6 * (0.85 + 0.25 * Math.sin(t * turn * 2.4 + phase)) + 0.02;
      return [half * part, 0.6 * half * part];
    },
    160,
  );
  return tinted(body, (at) => {
    const t = ((Math.atan2(at.x, at.y) / turn) * 360 - from) / (to - from);
    return t < 0.5 ? first.clone().lerp(middle, ease(0, 0.5, t)) : middle.clone().lerp(last, ease(0.5, 1, t));
  });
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
  for (const [i, light] of (
    [
      { from: -97, to: 72, away: 0.905, swing: 0.025, phase: 3, half: 0.05, colors: ['#2c6cff', '#8a3cff', '#ff4cc0'] },
      {
        from: -84,
        to: 96,
        away: 0.85,
        swing: 0.03,
        phase: 0.6,
        half: 0.055,
        colors: ['#1ce0d0', '#1ca8ff', '#7a4cff'],
      },
      {
        from: -100,
        to: 84,
        away: 0.795,
        swing: 0.012,
        phase: 4.4,
        half: 0.045,
        colors: ['#8cff6a', '#2cf0a0', '#18c8f0'],
      },
    ] satisfies Band[]
  ).entries())
    stage.add(glass, ribbon(light), place(0, 0, i * 0.05 - 0.1));
  for (const [x, y, z, size, lean] of [
    [-0.71, -0.88, 0.16, 0.68, 3],
    [0.73, -0.88, 0.16, 0.6, -4],
  ] as const) {
    addFir(stage.at(place(x, y, z, { turn: [14, 0, lean], size })));
    stage.add(snow, ball(1, 24), place(x, y, z, { size: [size * 0.36, size * 0.12, size * 0.3] }));
  }
  const north = around(-45, 1.12, 0.2, { lean: 45 });
  stage.add(polarStar, star(4, 0.24, 0.3), within(north, place(0, 0, 0, { size: 0.15 })));
  return framed(stage, { glow: 1 }, [{ at: [-0.79, 0.79, 0.24], size: 40, phase: 0 }]);
}
