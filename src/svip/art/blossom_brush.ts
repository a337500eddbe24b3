import { type Canvas, faint, shape, withStops } from './canvas_tools.ts';
import type { SpriteAtlas } from './sprite_atlas.ts';
import { halo, stamp } from './still_layers.ts';

interface Colors {
  bright: string;
  body: string;
  dark: string;
  pale: string;
}

/** What the packed picture of a level must hold for it. */
export type Texture = 'petal' | 'lightPetal' | 'gem';
export type Place = readonly [x: number, y: number];

interface Petal {
  length: number;
  width: number;
  /** It points up, unless it is turned. */
  angle: number;
  glow: number;
  isLight?: boolean;
}

/**
 * Draws the petals, gems and sparks of a level: in its colours, and with the textures of its packed picture as soon as that
 * is there.
 */
export class BlossomBrush<Piece extends string = Texture> {
  constructor(
    private readonly colors: Colors,
    readonly atlas: SpriteAtlas<Piece | Texture>,
  ) {}

  /** A star with curved sides in a soft light. */
  spark(context: Canvas, [x, y]: Place, radius: number, opacity: number): void {
    const { body, pale } = this.colors;
    const { globalAlpha } = context;
    context.globalAlpha = 0.25 * opacity * globalAlpha;
    halo(context, x, y, 5.6 * radius, body);
    context.globalAlpha = globalAlpha;
    const waist = 0.12 * radius;
    context.fillStyle = faint(pale, opacity);
    context.beginPath();
    context.moveTo(x, y - radius);
    context.quadraticCurveTo(x + waist, y - waist, x + radius, y);
    context.quadraticCurveTo(x + waist, y + waist, x, y + radius);
    context.quadraticCurveTo(x - waist, y + waist, x - radius, y);
    context.quadraticCurveTo(x - waist, y - waist, x, y - radius);
    context.fill();
  }

  /** Grows from its base. */
  petal(context: Canvas, [x, y]: Place, { length, width, angle, glow, isLight = false }: Petal): void {
    const { pale } = this.colors;
    context.save();
    context.translate(x, y);
    context.rotate(angle);
    const key = this.lookOf(`petal ${length.toFixed(2)} ${width.toFixed(2)} ${isLight}`);
    const edge = 0.5;
    const box = { left: -width - edge, top: -length - edge, width: 2 * (width + edge), height: length + 2 * edge };
    stamp(context, key, box, (own) => this.paintPetal(own, length, width, isLight));
    context.strokeStyle = faint(pale, 0.4 + 0.35 * glow);
    context.lineWidth = 0.45;
    context.beginPath();
    context.moveTo(0, -0.09 * length);
    context.quadraticCurveTo(-0.2 * width, -0.5 * length, 0, -0.96 * length);
    context.stroke();
    context.restore();
  }

  private paintPetal(context: Canvas, length: number, width: number, isLight: boolean): void {
    const { bright, body, dark } = this.colors;
    const outline = new Path2D();
    outline.bezierCurveTo(-0.75 * width, -0.18 * length, -width, -0.6 * length, 0, -length);
    outline.bezierCurveTo(0.5 * width, -0.6 * length, 0.78 * width, -0.28 * length, 0, 0);
    outline.closePath();
    context.fillStyle = withStops(context.createLinearGradient(-width, -length, width, 0), [bright, body, dark]);
    context.fill(outline);
    if (this.atlas.isThere) {
      const box = { x: -width, y: -length, width: 2 * width, height: length };
      context.save();
      context.clip(outline);
      this.atlas.draw(context, isLight ? 'lightPetal' : 'petal', box);
      context.fillStyle = faint(body, 0.15);
      context.fillRect(box.x, box.y, box.width, box.height);
      context.restore();
    }
    context.strokeStyle = faint(bright, 0.95);
    context.lineWidth = 0.55;
    context.stroke(outline);
  }

  /** A cut stone over which a glint slides. */
  gem(context: Canvas, x: number, y: number, width: number, height: number, glow: number): void {
    const edge = 0.5;
    const box = { left: -edge, top: -edge, width: width + 2 * edge, height: height + 2 * edge };
    context.save();
    context.translate(x, y);
    const key = this.lookOf(`gem ${width.toFixed(2)} ${height.toFixed(2)}`);
    stamp(context, key, box, (own) => this.paintGem(own, width, height));
    context.restore();
    this.spark(context, [x + width / 2, y + height * (0.2 + 0.5 * glow)], 0.13 * width, 0.6);
  }

  private paintGem(context: Canvas, width: number, height: number): void {
    const { body, dark, pale } = this.colors;
    const middle = width / 2;
    const waist = 0.37 * height;
    const kite = shape([
      [middle, 0],
      [width, waist],
      [middle, height],
      [0, waist],
    ]);
    context.save();
    context.clip(kite);
    context.fillStyle = body;
    context.fillRect(0, 0, width, height);
    this.atlas.draw(context, 'gem', { x: 0, y: 0, width, height });
    context.fillStyle = faint(dark, 0.18);
    context.fill(
      shape([
        [middle, 0],
        [middle, height],
        [width, waist],
      ]),
    );
    context.restore();
    context.strokeStyle = faint(pale, 0.8);
    context.lineWidth = 0.6;
    context.stroke(kite);
  }

  private lookOf(piece: string): string {
    return `${this.colors.body} ${this.atlas.isThere} ${piece}`;
  }
}
