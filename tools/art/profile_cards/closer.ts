/** How far something reaches from the person's middle. */
export interface Room {
  beside: number;
  above: number;
  below: number;
}

interface Target {
  from: Room;
  /** Size of the result in pixels, and how far below its upper edge the person's middle lies. */
  width: number;
  height: number;
  up: number;
  /** Pixels that one unit of the crest has near the person. */
  unit: number;
}

/** Up to here the crest keeps its size: the ring and what touches it. */
const ring = 0.8;

/**
 * The right half of a crest, drawn towards the person as far as it takes to fit. Across and along the ring it shrinks by nearly
 * the same part, so that a lion stays a lion.
 */
export function drawnCloser(crest: ImageBitmap, { from, width, height, up, unit }: Target): OffscreenCanvas {
  const source = new OffscreenCanvas(crest.width, crest.height).getContext('2d')!;
  source.drawImage(crest, 0, 0);
  const { data } = source.getImageData(0, 0, crest.width, crest.height);
  const own = crest.width / from.beside;
  const top = from.above * own;

  const fits = (power: number): boolean => {
    for (let y = 0; y < crest.height; y += 3) {
      for (let x = 0; x < crest.width; x += 3) {
        if (data[(y * crest.width + x) * 4 + 3]! < 130) continue;
        const away = Math.hypot(x, y - top) / own;
        const shrunk = away > ring ? (ring * (away / ring) ** power) / away : 1;
        if ((x / own) * shrunk * unit > width - 6 || ((top - y) / own) * shrunk * unit > up - 4) return false;
      }
    }
    return true;
  };
  let power = 1;
  while (power > 0.5 && !fits(power)) power -= 0.02;

  const result = new ImageData(width, height);
  const fine = 3;
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const sum = [0, 0, 0, 0];
      for (let i = 0; i < fine * fine; i++) {
        const across = (x + ((i % fine) + 0.5) / fine) / unit;
        const down = (y + (Math.floor(i / fine) + 0.5) / fine - up) / unit;
        const away = Math.hypot(across, down);
        const grown = own * (away > ring ? (ring * (away / ring) ** (1 / power)) / away : 1);
        add(sum, data, crest.width, crest.height, across * grown - 0.5, down * grown + top - 0.5);
      }
      const alpha = sum[3]!;
      if (!alpha) continue;
      const at = (y * width + x) * 4;
      for (let c = 0; c < 3; c++) result.data[at + c] = sum[c]! / alpha;
      result.data[at + 3] = alpha / (fine * fine);
    }
  }
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.putImageData(result, 0, 0);
  return canvas;
}

/** Adds the colour between four pixels, weighted by its alpha. */
function add(sum: number[], data: Uint8ClampedArray, width: number, height: number, x: number, y: number): void {
  const [left, above] = [Math.floor(x), Math.floor(y)];
  for (const [column, row] of [
    [left, above],
    [left + 1, above],
    [left, above + 1],
    [left + 1, above + 1],
  ] as const) {
    if (row < 0 || row >= height || column >= width) continue;
    const part = (1 - Math.abs(x - column)) * (1 - Math.abs(y - row));
    const at = (row * width + Math.max(column, 0)) * 4;
    const alpha = data[at + 3]! * part;
    for (let c = 0; c < 3; c++) sum[c]! += data[at + c]! * alpha;
    sum[3]! += alpha;
  }
}
