/*
 * Paints a material on three canvases of equal size: colour, surface and glow. `fill` and `stroke`
 * send one path through `each`, which decides from the ink which canvases it touches, so the
 * properties stay aligned. `look` finally wraps the canvases in textures, so drawing belongs
 * before it: three.js doesn't notice later changes to a canvas by itself. The functions at the end
 * build the paths.
 */
import { CanvasTexture, CatmullRomCurve3, type MeshPhysicalMaterialParameters, SRGBColorSpace, Vector3 } from 'three';
import type { Look } from './looks.ts';

/** What drawing changes: colour, roughness, metalness, glow, clear coat, or a hole. */
export interface Ink {
  color?: string;
  /**
   * Without it, `metal` and `coat` have no effect, because the surface canvas is left as it was.
   */
  rough?: number;
  metal?: number;
  glow?: string;
  coat?: number;
  /**
   * Takes precedence: the other fields are then ignored.
   */
  hole?: boolean;
}

type Sheet = 'color' | 'surface' | 'glow';
/**
 * In the car's coordinates for `line`, which converts it, but in canvas pixels for `disc`.
 */
export type Spot = readonly [number, number];
/** Converts a point on the car to texture coordinates. */
export type OnSkin = (x: number, y: number) => [number, number];

/** A canvas for materials instead of colours. Door lines, lamps, scales and windows are drawn instead of modelled. */
export class Lacquer {
  private readonly sheets: Record<Sheet, CanvasRenderingContext2D>;

  constructor(width: number, height: number, base: Ink) {
    const sheet = () => {
      const context = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
      context.lineJoin = 'round';
      context.lineCap = 'round';
      return context;
    };
    this.sheets = { color: sheet(), surface: sheet(), glow: sheet() };
    const all = new Path2D();
    all.rect(0, 0, width, height);
    // Black glow is the default, so that nothing shines until an ink asks for it.
    this.fill(all, { glow: '#000', ...base });
  }

  fill(path: Path2D, ink: Ink): void {
    this.each(ink, (context) => context.fill(path));
  }

  stroke(path: Path2D, width: number, ink: Ink): void {
    this.each(ink, (context) => {
      context.lineWidth = width;
      context.stroke(path);
    });
  }

  /** Draws freely on one layer, for example gradients. */
  on(sheet: Sheet, draw: (context: CanvasRenderingContext2D) => void): void {
    const context = this.sheets[sheet];
    // Keeps styles, transforms and clipping set by `draw` from leaking into later strokes.
    context.save();
    draw(context);
    context.restore();
  }

  look(more: MeshPhysicalMaterialParameters = {}): Look {
    const map = (sheet: Sheet) => {
      const texture = new CanvasTexture(this.sheets[sheet].canvas);
      texture.anisotropy = 4;
      // The surface canvas stores plain numbers, and decoding them as sRGB would shift the
      // roughness and metalness.
      if (sheet !== 'surface') texture.colorSpace = SRGBColorSpace;
      return texture;
    };
    // One texture serves three maps, because three.js reads clear coat from red, roughness from
    // green and metalness from blue. The factors of 1 below leave the drawn values unscaled.
    const surface = map('surface');
    return {
      color: '#fff',
      map: map('color'),
      roughnessMap: surface,
      metalnessMap: surface,
      roughness: 1,
      metalness: 1,
      emissiveMap: map('glow'),
      emissive: '#fff',
      clearcoat: 1,
      clearcoatMap: surface,
      clearcoatRoughness: 0.03,
      alphaTest: 0.5,
      ...more,
    };
  }

  private each(ink: Ink, draw: (context: CanvasRenderingContext2D) => void): void {
    const use = (sheet: Sheet, style?: string) => {
      if (style === undefined) return;
      const context = this.sheets[sheet];
      context.fillStyle = style;
      context.strokeStyle = style;
      draw(context);
    };
    // Erases the colour canvas's alpha, which `alphaTest` in `look` then turns into a real
    // opening. The mode must be reset afterwards, or later colours would erase too.
    if (ink.hole) {
      this.sheets.color.globalCompositeOperation = 'destination-out';
      use('color', '#000');
      this.sheets.color.globalCompositeOperation = 'source-over';
      return;
    }
    use('color', ink.color);
    const isSurface = ink.rough !== undefined;
    // Roughness 0.4 alone gives `rgb(255,102,0)`: full clear coat and no metal.
    if (isSurface) use('surface', `rgb(${(ink.coat ?? 1) * 255},${ink.rough! * 255},${(ink.metal ?? 0) * 255})`);
    // A colour with roughness counts as new material and covers any glow below it with black. A
    // colour alone only tints and leaves the glow.
    use('glow', ink.glow ?? (ink.color && isSurface ? '#000' : undefined));
  }
}

/** A line or an area through the given points. */
export function line(spots: readonly Spot[], onSkin: OnSkin, closed = false): Path2D {
  const path = new Path2D();
  // On an empty path, the first `lineTo` just sets the starting point, so no `moveTo` is needed.
  for (const spot of spots) path.lineTo(...onSkin(...spot));
  if (closed) path.closePath();
  return path;
}

/**
 * Filling would close the path anyway, but a stroke needs this for its last edge.
 */
export const area = (spots: readonly Spot[], onSkin: OnSkin): Path2D => line(spots, onSkin, true);

/** The same points as a smooth curve. */
export const smooth = (spots: readonly Spot[], closed = false, steps = 12): Spot[] =>
  new CatmullRomCurve3(
    spots.map(([x, y]) => new Vector3(x, y, 0)),
    closed,
    'centripetal',
  )
    .getPoints(spots.length * steps)
    .map(({ x, y }) => [x, y] as const);

export function disc([x, y]: Spot, radius: number): Path2D {
  const path = new Path2D();
  path.arc(x, y, radius, 0, 2 * Math.PI);
  return path;
}
