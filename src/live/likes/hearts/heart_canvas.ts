import { createContext, type RefCallback } from 'react';
import { prefersReducedMotion } from '../../../toolkit/media_queries.ts';
import type { HeartMessage } from './heart_worker.ts';
import type { HeartArea } from './how_hearts_rise.ts';
import type { LiveLikeEffect, LiveLikeStyle } from './live_like_effects.ts';

/** The area that small hearts can reach, from the lower end corner. Only this part has a canvas. */
const reach = { width: 176, height: 330 };

/** At most 2: hearts are soft and moving, so more pixels would cost time without a visible difference. */
const pixelRatio = () => Math.min(devicePixelRatio, 2);

/** Controls the worker that paints the hearts. */
export class HeartCanvas {
  private worker: Worker | undefined;
  private canvas: HTMLCanvasElement | undefined;

  /** The `ref` for the element in whose lower end corner the hearts rise. */
  readonly attach: RefCallback<HTMLElement> = (corner) => {
    if (!corner) return;
    const worker = new Worker(new URL('./heart_worker.ts', import.meta.url), { type: 'module' });
    const canvas = document.createElement('canvas');
    corner.append(canvas);
    this.worker = worker;
    this.canvas = canvas;
    this.send({ kind: 'open', canvas: canvas.transferControlToOffscreen() });
    return () => {
      worker.terminate();
      canvas.remove();
      this.worker = undefined;
    };
  };

  resize(area: HeartArea): void {
    const { canvas } = this;
    if (!canvas) return;
    const width = Math.min(area.width, reach.width);
    const height = Math.min(area.height, reach.height);
    const isMirrored = getComputedStyle(canvas).direction === 'rtl';
    canvas.style.cssText = `width: ${width}px; height: ${height}px`;
    const origin = { x: isMirrored ? 0 : width, y: height };
    this.send({ kind: 'resize', area, frame: { width, height, pixelRatio: pixelRatio(), origin, isMirrored } });
  }

  showBatch(batch: readonly LiveLikeEffect[]): void {
    const styles = batch.map(({ style }) => style).filter((style) => style !== 'legendary');
    this.send({ kind: 'batch', styles, isStill: prefersReducedMotion() });
  }

  /** Shows the user's own like at once, without waiting for the back-end. */
  readonly releaseOwn = (style: LiveLikeStyle) => {
    if (!prefersReducedMotion()) this.send({ kind: 'own', style });
  };

  /** Returns a new canvas with the animated supreme heart. */
  paintBurst(side: number, titleHeight: number): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.style.cssText = `width: ${side}px; height: ${side}px`;
    this.send({
      kind: 'burst',
      canvas: canvas.transferControlToOffscreen(),
      side,
      titleHeight,
      pixelRatio: pixelRatio(),
      isStill: prefersReducedMotion(),
    });
    return canvas;
  }

  private send(message: HeartMessage): void {
    this.worker?.postMessage(message, 'canvas' in message ? [message.canvas] : []);
  }
}

/**
 * Shows a heart when the like button is pressed. Does nothing by default, so that the button works without a
 * `HeartCanvas`.
 */
export const ReleaseHeart = createContext<HeartCanvas['releaseOwn']>(() => {});
