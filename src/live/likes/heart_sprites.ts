import type { Painter } from '../../toolkit/painting.tsx';

/** Drawn larger than most hearts fly, so that none gets blurred. */
const drawnSize = 40;
const margin = 6;
const phases = 12;

/** Hearts as ready pictures, each painted when it is first needed: a frame only copies them. */
export class HeartSprites {
  private readonly pictures = new Map<Painter, HTMLCanvasElement[]>();

  constructor(private readonly pixelRatio: number) {}

  /** Draws the heart around the origin. */
  draw(context: CanvasRenderingContext2D, painter: Painter, phase: number, size: number): void {
    const step = Math.floor(phase * phases) % phases;
    const pictures = this.pictures.get(painter) ?? [];
    this.pictures.set(painter, pictures);
    pictures[step] ??= this.paint(painter, step / phases);
    const side = (size * (drawnSize + 2 * margin)) / drawnSize;
    context.drawImage(pictures[step], -side / 2, -side / 2, side, side);
  }

  private paint(painter: Painter, phase: number): HTMLCanvasElement {
    const picture = document.createElement('canvas');
    picture.width = picture.height = Math.ceil((drawnSize + 2 * margin) * this.pixelRatio);
    const context = picture.getContext('2d')!;
    context.scale(this.pixelRatio, this.pixelRatio);
    context.translate(margin, margin);
    painter.paint(context, drawnSize, drawnSize, phase);
    return picture;
  }
}
