import { Color } from 'three';
import { bell, clamp, ease, mix, seeded, turn } from './numbers.ts';

/**
 * A picture of light, computed by a function with coordinates from -1 to 1. A single colour with smooth alpha
 * compresses to a few kilobytes.
 */
export interface Light {
  width: number;
  height: number;
  color: (x: number, y: number) => readonly [red: number, green: number, blue: number, alpha: number];
}

const channels = (color: string) => {
  const { r, g, b } = new Color(color).convertLinearToSRGB();
  return [r * 255, g * 255, b * 255] as const;
};

/** `white` is how white the brightest part becomes. */
function shine(
  size: number | [number, number],
  color: string,
  white: number,
  formula: (x: number, y: number) => number,
) {
  const [width, height] = typeof size === 'number' ? [size, size] : size;
  const own = channels(color);
  return {
    width,
    height,
    color: (x, y) => {
      const strength = clamp(formula(x, y));
      // Only a few colour steps, because more would make the file larger.
      const bleach = white * Math.round(strength ** 2 * 12) * (1 / 12);
      return [mix(own[0], 255, bleach), mix(own[1], 255, bleach), mix(own[2], 255, bleach), strength * 255];
    },
  } satisfies Light;
}

/** A soft round light. */
export const glow = (color: string, size = 192, white = 0): Light =>
  shine(size, color, white, (x, y) => {
    const away = Math.hypot(x, y);
    return Math.exp(-away * away * 4.5) * ease(1, 0.75, away);
  });

/** A four-rayed star. */
export const glint = (color = '#fff3cf', size = 128): Light =>
  shine(size, color, 1, (x, y) => {
    const [u, v] = [Math.abs(x), Math.abs(y)];
    const ray = (along: number, beside: number) =>
      Math.max(0, 1 - along) ** 2 * Math.exp(-((beside / (0.012 + 0.03 * (1 - along))) ** 2));
    return (
      1.5 * (ray(u, v) + ray(v, u)) + 1.3 * bell(0, 0.09, Math.hypot(x, y)) + 0.22 * bell(0, 0.3, Math.hypot(x, y))
    );
  });

/** Irregular rays from the middle. */
export const beams = (color: string, count = 16, size = 360): Light => {
  const dice = seeded(count);
  const rays = Array.from({ length: count }, (_, i) => ({
    angle: ((i + 0.6 * (dice() - 0.5)) / count) * turn,
    half: (0.25 + dice() * 0.5) * (turn / count) * 0.6,
    length: 0.62 + 0.38 * dice(),
  }));
  return shine(size, color, 0.3, (x, y) => {
    const away = Math.hypot(x, y);
    const angle = Math.atan2(y, x);
    let light = 0;
    for (const ray of rays) {
      const off = Math.abs(((angle - ray.angle + 1.5 * turn) % turn) - turn / 2) / ray.half;
      light = Math.max(light, ease(1, 0.2, off) * ease(ray.length, 0.05, away));
    }
    return light * 0.8 + 0.75 * bell(0, 0.22, away);
  });
};

/** A ring of light, which seems to expand when it is scaled up. */
export const halo = (color: string, size = 256): Light =>
  shine(size, color, 0.4, (x, y) => {
    const away = Math.hypot(x, y);
    return (away < 0.86 ? bell(0.86, 0.2, away) * 0.5 : 0) + bell(0.86, 0.035, away) * 0.95;
  });

/** A slanted band of light that moves over polished objects. */
export const sweep = (size: [number, number] = [160, 360]): Light =>
  shine(size, '#fffbe8', 0, (x, y) => {
    const across = x + 0.28 * y;
    return (0.55 * bell(0, 0.26, across) + 0.3 * bell(0.58, 0.08, across)) * ease(1, 0.7, Math.abs(across));
  });

/** The trail of an object that flies to the right. */
export const trail = (color: string, size: [number, number] = [256, 48]): Light =>
  shine(size, color, 0.9, (x, y) => {
    const along = (x + 1) / 2;
    const thick = 0.08 + 0.75 * along ** 2;
    return along ** 1.6 * Math.exp(-((y / thick) ** 2) * 3) * ease(1, 0.93, along) * ease(1, 0.8, Math.abs(y));
  });

/** Soft balls lit from above. Many of them form smoke, dust or clouds. */
export const puff = (color: string, shade: string, seed = 1, size = 192): Light => {
  const dice = seeded(seed);
  const balls = Array.from({ length: 16 }, () => {
    const angle = dice() * turn;
    const away = dice() ** 0.6 * 0.52;
    return { x: Math.cos(angle) * away, y: Math.sin(angle) * away * 0.8, radius: 0.2 + dice() * 0.24 };
  });
  const [light, dark] = [channels(color), channels(shade)];
  return {
    width: size,
    height: size,
    color: (x, y) => {
      let [clear, lit] = [1, 0];
      for (const ball of balls) {
        const [dx, dy] = [(x - ball.x) / ball.radius, (y - ball.y) / ball.radius];
        const cover = ease(1, 0.35, Math.hypot(dx, dy));
        const bright = clamp(0.55 - 0.5 * dy - 0.2 * dx);
        lit = mix(lit, bright, cover);
        clear *= 1 - cover * 0.85;
      }
      const part = Math.round(clamp(lit) * 24) / 24;
      return [
        mix(dark[0], light[0], part),
        mix(dark[1], light[1], part),
        mix(dark[2], light[2], part),
        (1 - clear) * 255,
      ];
    },
  };
};

/** A small gemstone for bursts of many. */
export const gem = (color: string, size = 36): Light => {
  const own = channels(color);
  return {
    width: size,
    height: size,
    color: (x, y) => {
      const facet = Math.floor(((Math.atan2(y, x) + turn) / turn) * 6 + 0.5) % 6;
      const side = (facet / 6) * turn;
      const away = x * Math.cos(side) + y * Math.sin(side);
      const bright = away < 0.42 ? 1.25 : [0.75, 0.5, 0.65, 1.5, 1.9, 1.2][facet]!;
      const light = (value: number) => (bright > 1 ? mix(value, 255, (bright - 1) * 0.75) : value * bright);
      return [light(own[0]), light(own[1]), light(own[2]), 255 * ease(0.86, 0.78, away)];
    },
  };
};

/** A flame that points up: coloured at the edge, yellow inside and white only in the middle. */
export const flame = (color: string, size: [number, number] = [96, 192]): Light => {
  const own = channels(color);
  return {
    width: size[0],
    height: size[1],
    color: (x, y) => {
      const up = (1 - y) / 2;
      const half = 0.95 * Math.sin(Math.PI * clamp(up) ** 0.55) ** 1.1 + 0.001;
      const bend = 0.16 * Math.sin(up * 5);
      const inside = 1 - Math.abs(x - bend * up) / half;
      const heat = Math.round(clamp(inside * 1.25 * (1 - up * 0.75)) * 24) / 24;
      const towards = (from: number, yellow: number) =>
        heat < 0.62 ? mix(from, yellow, heat / 0.62) : mix(yellow, 255, (heat - 0.62) / 0.5);
      const alpha = 235 * ease(0, 0.55, inside) * ease(1, 0.6, up);
      return [towards(own[0], 255), towards(own[1], 190), towards(own[2], 50), alpha];
    },
  };
};

/** A piece of confetti with a fold. */
export const paper = (color: string): Light => {
  const [red, green, blue] = channels(color);
  return {
    width: 12,
    height: 18,
    color: (_, y) => {
      const folded = (value: number) => mix(value, y < 0 ? 255 : 0, 0.16);
      return [folded(red), folded(green), folded(blue), 255];
    },
  };
};
