import { type Canvas, disc, faint, type Place, shape, withStops } from './canvas_tools.ts';
import { RoundedOutline } from './rounded_outline.ts';
import type { SpriteAtlas } from './sprite_atlas.ts';
import { halo, stamp } from './still_layers.ts';

interface Colors {
  bright: string;
  body: string;
  dark: string;
  pale: string;
}

/** The textures that the atlas of a level must contain. */
export type Texture = 'petal' | 'lightPetal' | 'gem';

interface Petal {
  length: number;
  width: number;
  /** The rotation in radians; 0 points up. */
  angle: number;
  glow: number;
  isLight?: boolean;
}

interface CornerLight {
  /** The distance of the centre from the corner. */
  aside: number;
  above: number;
  radius: number;
  opacity: number;
}

/** Angles are rounded to this step, so that each of the few positions is painted once and cached. */
const turnStep = 0.006;
/** The width that an outline adds on each side. */
const rim = 0.8;

/** Returns the bounding box of a petal that is rotated around its base. */
function boundsOf(length: number, width: number, angle: number) {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const corners = [-width, width].flatMap((x) => [-length, 0].map((y) => [x * cos - y * sin, x * sin + y * cos]));
  const [xs, ys] = [corners.map(([x]) => x!), corners.map(([, y]) => y!)];
  const [left, top] = [Math.min(...xs) - rim, Math.min(...ys) - rim];
  return { left, top, width: Math.max(...xs) + rim - left, height: Math.max(...ys) + rim - top };
}

/**
 * Paints the petals, gems and sparks of a level in its colours, with the textures of its atlas as soon as they are
 * loaded.
 */
export class BlossomBrush<Piece extends string = Texture> {
  constructor(
    private readonly colors: Colors,
    readonly atlas: SpriteAtlas<Piece | Texture>,
  ) {}

  /** A star with curved sides and a soft glow. */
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

  /** `[x, y]` is the base of the petal. */
  petal(context: Canvas, [x, y]: Place, { length, width, angle, glow, isLight = false }: Petal): void {
    const turn = Math.round(angle / turnStep) * turnStep;
    const key = `petal ${length.toFixed(2)} ${width.toFixed(2)} ${turn.toFixed(3)} ${isLight}`;
    stamp(context, this.lookOf(key), [x, y], boundsOf(length, width, turn), (own) => {
      own.rotate(turn);
      this.paintPetal(own, length, width, isLight);
    });
    context.save();
    context.translate(x, y);
    context.rotate(turn);
    context.strokeStyle = faint(this.colors.pale, 0.4 + 0.35 * glow);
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
    outline.moveTo(0, 0);
    outline.bezierCurveTo(-0.75 * width, -0.18 * length, -width, -0.6 * length, 0, -length);
    outline.bezierCurveTo(0.5 * width, -0.6 * length, 0.78 * width, -0.28 * length, 0, 0);
    outline.closePath();
    // A dark outline separates the petal from what is below it.
    context.strokeStyle = faint(dark, 0.6);
    context.lineWidth = 2 * rim;
    context.stroke(outline);
    context.fillStyle = withStops(context.createLinearGradient(-width, -length, width, 0), [bright, body, dark]);
    context.fill(outline);
    if (this.atlas.isThere) {
      const box = { x: -width, y: -length, width: 2 * width, height: length };
      context.save();
      context.clip(outline);
      this.atlas.drawPiece(context, isLight ? 'lightPetal' : 'petal', box);
      context.fillStyle = faint(body, 0.15);
      context.fillRect(box.x, box.y, box.width, box.height);
      context.restore();
    }
    context.strokeStyle = faint(bright, 0.95);
    context.lineWidth = 0.55;
    context.stroke(outline);
  }

  /** A cut gem with a moving highlight. */
  gem(context: Canvas, x: number, y: number, width: number, height: number, glow: number): void {
    const box = { left: -rim, top: -rim, width: width + 2 * rim, height: height + 2 * rim };
    const key = this.lookOf(`gem ${width.toFixed(2)} ${height.toFixed(2)}`);
    stamp(context, key, [x, y], box, (own) => this.paintGem(own, width, height));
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
    this.atlas.drawPiece(context, 'gem', { x: 0, y: 0, width, height });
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

  /** A glow in the lower right corner of a bubble, clipped to the inside of its border. */
  cornerLight(context: Canvas, { width, height, corner }: RoundedOutline, light: CornerLight): void {
    const { aside, above, radius, opacity } = light;
    const { body } = this.colors;
    const box = { left: -aside - radius, top: -above - radius, width: aside + radius, height: above + radius };
    context.globalAlpha = opacity;
    stamp(context, `light ${body} ${radius}`, [width, height], box, (own) => {
      const room = 4 * radius;
      own.translate(-room, -room);
      own.clip(new RoundedOutline(room, room, 2, corner - 1).path);
      own.translate(room - aside, room - above);
      own.fillStyle = withStops(own.createRadialGradient(0, 0, 0, 0, 0, radius), [body, faint(body, 0)]);
      own.fill(disc(0, 0, radius));
    });
    context.globalAlpha = 1;
  }

  private lookOf(piece: string): string {
    return `${this.colors.body} ${this.atlas.isThere} ${piece}`;
  }
}
