import { onAnimationFrame } from '../../../toolkit/animation_loop.ts';
import type { Painter } from '../../../toolkit/painting.tsx';

/** The position of a sprite at one time. `x` and `y` are its centre, in pixels from the stage's origin. */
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
  /** The `progress` that the painter is called with. It stays the same during the flight. */
  phase?: number;
  poseAt(progress: number): SpritePose;
}

export interface StageFrame {
  width: number;
  height: number;
  pixelRatio: number;
  /** The point that poses are relative to. */
  origin: { x: number; y: number };
  /** Mirrors positions for right-to-left languages. The pictures themselves aren't mirrored. */
  isMirrored?: boolean;
}

interface Flight {
  sprite: Sprite;
  startedAt: number;
  duration: number;
  /** With reduced motion, the sprite keeps its pose at this progress. */
  stillAt?: number;
}

/** Moves sprites over a canvas. Its animation loop runs only while a sprite is flying. */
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

  /** Returns a function that removes the sprites early. */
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

/** Caches the painted picture of every sprite, so that an animation frame only copies it. */
export class SpritePictures {
  private pictures: Array<{ painter: Painter; size: number; phase: number; image: OffscreenCanvas }> = [];

  draw(context: CanvasRenderingContext2D, sprite: Sprite, pose: SpritePose, frame: StageFrame): void {
    const { pixelRatio, origin } = frame;
    const { y, scale, opacity } = pose;
    // Above the keyboard of a phone in landscape, the picture has no space for hearts.
    if (opacity <= 0 || scale <= 0 || sprite.size <= 0) return;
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

/** Safe to cast, because painters use only what both kinds of context have. */
function paintingContext(canvas: OffscreenCanvas): CanvasRenderingContext2D {
  return canvas.getContext('2d') as unknown as CanvasRenderingContext2D;
}
