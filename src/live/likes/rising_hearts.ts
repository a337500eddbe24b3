import { onFrame } from '../../toolkit/animation_loop.ts';
import type { Painter } from '../../toolkit/painting.tsx';
import { prefersStillness } from '../../toolkit/screen_settings.ts';
import { goldHeart, supremeHeart } from '../like_heart_painter.ts';
import { type HeartArea, type HeartPose, ownHeart, ownHeartLife, roomHeart } from './heart_flight.ts';
import { HeartSprites } from './heart_sprites.ts';
import type { LikeBatches } from './like_batches.ts';
import type { OwnLike, OwnLikes } from './own_likes.ts';
import { flatHeart, redHeart } from './red_heart_painter.ts';

/** No heart leaves this corner of the free picture, so only it is ever painted. */
const reach = { width: 176, height: 330 };
const ownColors = [redHeart, flatHeart('#ff6f8f'), flatHeart('#ff4f9e')];

/** Draws the small hearts into a canvas. It works only while one flies, and hides the canvas when none does. */
export class RisingHearts {
  private readonly context: CanvasRenderingContext2D;
  private readonly sprites: HeartSprites;
  private readonly isMirrored: boolean;
  private readonly endings: Array<() => void>;
  private stopClock: (() => void) | undefined;

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private readonly batches: LikeBatches,
    private readonly ownLikes: OwnLikes,
    private readonly area: HeartArea,
    private readonly pixelRatio: number,
  ) {
    this.context = canvas.getContext('2d')!;
    this.sprites = new HeartSprites(pixelRatio);
    this.isMirrored = getComputedStyle(canvas).direction === 'rtl';
    const width = Math.min(area.width, reach.width);
    const height = Math.min(area.height, reach.height);
    canvas.width = Math.ceil(width * pixelRatio);
    canvas.height = Math.ceil(height * pixelRatio);
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
    this.endings = [batches.addListener(() => this.wake()), ownLikes.addListener(() => this.wake())];
    this.wake();
  }

  private wake(): void {
    if (this.stopClock || !this.paint()) return;
    this.canvas.hidden = false;
    this.stopClock = onFrame(() => {
      if (!this.paint()) this.sleep();
    });
  }

  private sleep(): void {
    this.stopClock?.();
    this.stopClock = undefined;
    this.canvas.hidden = true;
  }

  /** Tells whether there was something to paint. */
  private paint(): boolean {
    const { batches, area } = this;
    const now = performance.now();
    const own = this.ownLikes.inFlight(now);
    const risesInRoom = batches.batch.length > 0 && batches.batch[0]!.style !== 'legendary';
    this.context.reset();
    if (risesInRoom) {
      const isStill = prefersStillness();
      for (const [index, { style }] of batches.batch.entries()) {
        const isGolden = style === 'golden';
        const phase = isGolden && !isStill ? batches.progress : 0;
        this.draw(isGolden ? goldHeart : redHeart, phase, roomHeart(index, batches.progress, area, isStill));
      }
    }
    for (const heart of own) {
      const progress = (now - heart.releasedAt) / ownHeartLife(heart.number);
      const pose = ownHeart(heart.number, progress, area);
      // The golden ones leave room for their glow.
      const size = heart.style === 'standard' ? pose.size : 1.4 * pose.size;
      this.draw(ownPainter(heart), 0, { ...pose, size });
    }
    return risesInRoom || own.length > 0;
  }

  private draw(painter: Painter, phase: number, { fromEnd, fromBottom, size, tilt, opacity }: HeartPose): void {
    const { canvas, context, pixelRatio, isMirrored } = this;
    const x = isMirrored ? fromEnd * pixelRatio : canvas.width - fromEnd * pixelRatio;
    const turned = isMirrored ? -tilt : tilt;
    const cos = Math.cos(turned) * pixelRatio;
    const sin = Math.sin(turned) * pixelRatio;
    context.setTransform(cos, sin, -sin, cos, x, canvas.height - fromBottom * pixelRatio);
    context.globalAlpha = opacity;
    this.sprites.draw(context, painter, phase, size);
  }

  dispose(): void {
    for (const end of this.endings) end();
    this.sleep();
  }
}

function ownPainter({ style, number }: OwnLike): Painter {
  if (style === 'golden') return goldHeart;
  if (style === 'legendary') return supremeHeart;
  return ownColors[number % ownColors.length]!;
}
