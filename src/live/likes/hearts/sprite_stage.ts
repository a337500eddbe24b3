import { onAnimationFrame } from '../../../toolkit/animation_loop.ts';
import type { Painter } from '../../../toolkit/painting.tsx';

/** Where a sprite is at one moment: its centre, in pixels from the origin of its stage. */
export interface SpritePose {
  x: number;
  y: number;
  scale: number;
  /** Clockwise, in radians. */
  turn: number;
  opacity: number;
}

export interface Sprite {
  painter: Painter;
  size: number;
  /** The moment of the painter that it shows all the way. */
  phase?: number;
  poseAt(progress: number): SpritePose;
}

export interface StageFrame {
  width: number;
  height: number;
  pixelRatio: number;
  /** What the poses are measured from. */
  origin: { x: number; y: number };
  /** Right is left, for languages that are read that way; the pictures themselves stay as they are. */
  isMirrored?: boolean;
}

interface Flight {
  sprite: Sprite;
  startedAt: number;
  duration: number;
  /** Without motion it stays where it is at this moment. */
  stillAt?: number;
}

/** Moves small pictures over a canvas. It works only while one flies. */
export class SpriteStage {
  private readonly context: CanvasRenderingContext2D;
  private flights: Flight[] = [];
  private readonly pictures = new SpritePictures();
  private frame: StageFrame = { width: 0, height: 0, pixelRatio: 1, origin: { x: 0, y: 0 } };
  private stopClock: (() => void) | undefined;

  constructor(private readonly canvas: OffscreenCanvas) {
    this.context = paintingContext(canvas);
  }

  resize(frame: StageFrame): void {
    this.frame = frame;
    this.canvas.width = Math.ceil(frame.width * frame.pixelRatio);
    this.canvas.height = Math.ceil(frame.height * frame.pixelRatio);
  }

  get flying(): number {
    return this.flights.length;
  }

  /** Gives the operation that takes them away before their time. */
  fly(sprites: readonly Sprite[], duration: number, stillAt?: number): () => void {
    const startedAt = performance.now();
    const flights: Flight[] = sprites.map((sprite) => ({ sprite, startedAt, duration, stillAt }));
    this.flights = [...this.flights, ...flights];
    this.stopClock ??= onAnimationFrame(() => this.paint());
    return () => {
      this.flights = this.flights.filter((flight) => !flights.includes(flight));
    };
  }

  private paint(): void {
    const now = performance.now();
    this.flights = this.flights.filter(({ startedAt, duration }) => now - startedAt < duration);
    this.context.reset();
    for (const { sprite, startedAt, duration, stillAt } of this.flights) {
      const pose = sprite.poseAt(stillAt ?? (now - startedAt) / duration);
      this.pictures.draw(this.context, sprite, pose, this.frame);
    }
    if (this.flights.length > 0) return;
    this.stopClock?.();
    this.stopClock = undefined;
    this.pictures.clear();
  }
}

/** Every look of a sprite is painted once; a frame only copies it. */
export class SpritePictures {
  private pictures: Array<{ painter: Painter; size: number; phase: number; image: OffscreenCanvas }> = [];

  draw(context: CanvasRenderingContext2D, sprite: Sprite, pose: SpritePose, frame: StageFrame): void {
    const { pixelRatio, origin } = frame;
    const { y, scale, opacity } = pose;
    if (opacity <= 0 || scale <= 0) return;
    const image = this.take(sprite, pixelRatio);
    const direction = frame.isMirrored ? -1 : 1;
    const x = direction * pose.x;
    const cos = Math.cos(pose.turn) * scale;
    const sin = Math.sin(pose.turn) * scale * direction;
    context.setTransform(cos, sin, -sin, cos, (origin.x + x) * pixelRatio, (origin.y + y) * pixelRatio);
    context.globalAlpha = opacity;
    context.drawImage(image, -image.width / 2, -image.height / 2);
  }

  private take({ painter, size, phase = 0 }: Sprite, pixelRatio: number): OffscreenCanvas {
    const known = this.pictures.find(
      (picture) => picture.painter === painter && picture.size === size && picture.phase === phase,
    );
    if (known) return known.image;
    const { margin = 0 } = painter;
    const side = Math.ceil((size + 2 * margin) * pixelRatio);
    const image = new OffscreenCanvas(side, side);
    const context = paintingContext(image);
    context.scale(pixelRatio, pixelRatio);
    context.translate(margin, margin);
    painter.paint(context, size, size, phase);
    this.pictures.push({ painter, size, phase, image });
    return image;
  }

  clear(): void {
    this.pictures = [];
  }
}

/** Painters use only what the contexts of both kinds of canvas have. */
function paintingContext(canvas: OffscreenCanvas): CanvasRenderingContext2D {
  return canvas.getContext('2d') as unknown as CanvasRenderingContext2D;
}
