import { Color } from 'three';
import { clamp } from './numbers.ts';
import { drawStar, type Star } from './stars.ts';

type Air = (x: number, y: number) => readonly [red: number, green: number, blue: number];
type Veil = (x: number, y: number) => readonly [red: number, green: number, blue: number, alpha: number];

/** Settings for converting a scene's raw light into a picture. */
export interface Finish {
  exposure?: number;
  saturation?: number;
  /** Whether to use a filmic tone curve with deep shadows, for lacquer. Gold needs the softer default. */
  film?: boolean;
  /** The strength of the glow around bright light, and the brightness at which it starts. */
  glow?: number;
  threshold?: number;
  /** Light behind the subject. Coordinates are from -1 to 1. */
  sky?: Air;
  /** Coloured cloth behind the subject. Unlike light, it is also visible on white pages. */
  veil?: Veil;
  /**
   * A dark outline that separates the subject from its background: the colour, and the width relative to the picture's.
   */
  rim?: readonly [color: string, width: number];
  /** Light in front of the subject, such as beams. */
  light?: Air;
  /** A transparent ellipse for a portrait: its middle and half axes, relative to the width. */
  hole?: [x: number, y: number, halfWide: number, halfTall: number];
}

export interface Photo {
  width: number;
  height: number;
  /** Red, green, blue and non-premultiplied alpha, row by row from the top. */
  pixels: Uint8ClampedArray;
}

/** Converts raw light to a picture. `light` is larger by the factor `fine`, upside down, and premultiplied by alpha. */
export function develop(
  light: Float32Array,
  { width, height, fine }: { width: number; height: number; fine: number },
  finish: Finish,
  stars: readonly Star[],
): Photo {
  const {
    exposure = 1,
    saturation = 1.12,
    glow = 1,
    threshold = 1.6,
    film = false,
    sky,
    veil,
    rim,
    light: before,
    hole,
  } = finish;
  const { color, hot } = gather(light, { width, height, fine, exposure, threshold, film });
  const near = blurred(hot, width, height, width * 0.008);
  const wide = blurred(hot, width, height, width * 0.035);
  // Limits the glow, because an endless haze would make light pages look grey and the file larger.
  const shine = near.map((value, i) => Math.max(0, glow * (value * 0.22 + wide[i]! * 0.3) - 0.008));
  const dark = rim && rimmed(color, width, height, rim);
  for (const star of stars) drawStar(shine, width, height, star);

  const pixels = new Uint8ClampedArray(width * height * 4);
  const mixed = [0, 0, 0];
  for (let i = 0; i < width * height; i++) {
    const [x, y] = [i % width, Math.floor(i / width)];
    const border = clamp(Math.min(x, y, width - 1 - x, height - 1 - y) / (width * 0.03));
    const covered = color[i * 4 + 3]!;
    const spot = [((x + 0.5) / width) * 2 - 1, 1 - ((y + 0.5) / height) * 2] as const;
    const [air, beam] = [sky?.(...spot), before?.(...spot)];
    let brightest = 0;
    for (let c = 0; c < 3; c++) {
      const added =
        border * (1 - Math.exp(-shine[i * 3 + c]! - (air ? air[c]! * (1 - covered) : 0) - (beam?.[c] ?? 0)));
      brightest = Math.max(brightest, added);
      mixed[c] = color[i * 4 + c]! + added * (1 - color[i * 4 + c]!);
    }
    let alpha = covered + (1 - covered) * brightest;
    const cloth = veil?.(...spot) ?? dark?.(i);
    if (cloth) {
      const seen = cloth[3] * border * (1 - alpha);
      for (let c = 0; c < 3; c++) mixed[c]! += cloth[c]! * seen;
      alpha += seen;
    }
    if (alpha < 0.004) continue;
    const grey = mixed[0]! * 0.3 + mixed[1]! * 0.59 + mixed[2]! * 0.11;
    for (let c = 0; c < 3; c++) {
      pixels[i * 4 + c] = encoded(clamp((grey + (mixed[c]! - grey) * saturation) / alpha));
    }
    pixels[i * 4 + 3] = 255 * alpha * (hole ? outside(hole, x, y, width) : 1) + 0.5;
  }
  return { width, height, pixels };
}

/**
 * Returns the average of each pixel's samples after the tone curve, and the excess brightness for the glow. The nearest
 * samples of neighbouring pixels count by half, because edges would otherwise look jagged when the picture is enlarged.
 */
function gather(
  light: Float32Array,
  {
    width,
    height,
    fine,
    exposure,
    threshold,
    film,
  }: Record<'width' | 'height' | 'fine' | 'exposure' | 'threshold', number> & { film: boolean },
) {
  const color = new Float32Array(width * height * 4);
  const hot = new Float32Array(width * height * 3);
  const row = width * fine;
  const sample = [0, 0, 0];
  const whole = 1 / (fine + 1) ** 2;
  const touched = Array.from({ length: row }, (_, x) => pixelsAround(x, fine, width));
  for (let y = 0; y < height * fine; y++) {
    const rows = pixelsAround(y, fine, height);
    for (let x = 0; x < row; x++) {
      const from = (y * row + x) * 4;
      const alpha = Math.min(1, light[from + 3]!);
      if (!(alpha > 0)) continue;
      for (let c = 0; c < 3; c++) sample[c] = Math.min((light[from + c]! * exposure) / alpha, 60) || 0;
      const columns = touched[x]!;
      for (const up of rows) {
        for (const across of columns) {
          const part = whole * (up === rows[0] ? 1 : 0.5) * (across === columns[0] ? 1 : 0.5);
          const to = (height - 1 - up) * width + across;
          // Compresses the light before averaging, because a single very bright sample would dominate its pixel and
          // make edges jagged.
          const squeezed = (alpha * part) / (1 + Math.max(...sample));
          for (let c = 0; c < 3; c++) {
            color[to * 4 + c]! += sample[c]! * squeezed;
            hot[to * 3 + c]! += clamp(sample[c]! - threshold, 0, 6) * alpha * part;
          }
          color[to * 4 + 3]! += alpha * part;
        }
      }
    }
  }
  for (let i = 0; i < color.length; i += 4) {
    const alpha = color[i + 3]!;
    if (!alpha) continue;
    const [red, green, blue] = [color[i]!, color[i + 1]!, color[i + 2]!];
    const open = 1 / alpha / Math.max(0.02, 1 - Math.max(red, green, blue) / alpha);
    // Very bright light loses some of its colour: gold becomes cream, while red stays red.
    const bleach = film ? 0 : 0.1 * Math.max(0, ((red + green) / 2) * open - 1.2);
    const tone = film ? filmTone : softTone;
    for (let c = 0; c < 3; c++) color[i + c] = tone(color[i + c]! * open + bleach) * alpha;
  }
  return { color, hot };
}

/** Returns the colour of the outline for each pixel, and its opacity. */
function rimmed(color: Float32Array, width: number, height: number, [tint, reach]: NonNullable<Finish['rim']>) {
  const covered = new Float32Array(width * height * 3);
  for (let i = 0; i < covered.length; i += 3) covered[i] = color[(i / 3) * 4 + 3]!;
  const around = blurred(covered, width, height, width * reach);
  const { r, g, b } = new Color(tint);
  return (i: number) => [r, g, b, clamp(around[i * 3]! * 3.5 - 0.35)] as const;
}

const softTone = (light: number): number => 1 - Math.exp(-light * 1.25);
const filmTone = (light: number): number =>
  Math.min(1, (light * (2.51 * light + 0.03)) / (light * (2.43 * light + 0.59) + 0.14));

/** Returns the pixel that contains a sample, and the neighbour that it touches. */
function pixelsAround(at: number, fine: number, count: number): number[] {
  const own = Math.floor(at / fine);
  const beside = [at % fine === 0 && own - 1, (at + 1) % fine === 0 && own + 1];
  return [own, ...(beside.filter((pixel) => pixel !== false && pixel >= 0 && pixel < count) as number[])];
}

const encoded = (light: number): number =>
  255 * (light <= 0.0031308 ? light * 12.92 : 1.055 * light ** (1 / 2.4) - 0.055);

function outside([x, y, halfWide, halfTall]: NonNullable<Finish['hole']>, column: number, row: number, width: number) {
  const away = Math.hypot((column + 0.5 - x * width) / halfWide, (row + 0.5 - y * width) / halfTall) - width;
  return clamp((away * (halfWide + halfTall)) / 2);
}

/** Three box blurs in each direction, which approximate a Gaussian blur quickly. */
export function blurred(source: Float32Array, width: number, height: number, sigma: number): Float32Array {
  let from = source.slice();
  let to = new Float32Array(from.length);
  const reach = Math.max(1, Math.round(sigma));
  const part = 1 / (2 * reach + 1);
  const pass = (lines: number, length: number, line: number, step: number) => {
    for (let i = 0; i < lines; i++) {
      for (let c = 0; c < 3; c++) {
        const start = i * line * 3 + c;
        let sum = 0;
        for (let k = 0; k < Math.min(reach, length); k++) sum += from[start + k * step * 3]!;
        for (let k = 0; k < length; k++) {
          if (k + reach < length) sum += from[start + (k + reach) * step * 3]!;
          if (k - reach - 1 >= 0) sum -= from[start + (k - reach - 1) * step * 3]!;
          to[start + k * step * 3] = sum * part;
        }
      }
    }
    [from, to] = [to, from];
  };
  for (let i = 0; i < 3; i++) {
    pass(height, width, width, 1);
    pass(width, height, 1, width);
  }
  return from;
}
