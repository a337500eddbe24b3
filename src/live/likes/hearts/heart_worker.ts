// Paints the hearts in a worker, so that they rise smoothly while the main thread is busy.

import { supremeSprites } from '../supreme/supreme_sprites.ts';
import { burstTime, type HeartArea } from './how_hearts_rise.ts';
import type { LiveLikeStyle } from './live_like_effects.ts';
import { SmallHearts } from './small_hearts.ts';
import { SpriteStage, type StageFrame } from './sprite_stage.ts';

export type HeartMessage =
  | { kind: 'open'; canvas: OffscreenCanvas }
  | { kind: 'resize'; area: HeartArea; frame: StageFrame }
  | { kind: 'batch'; styles: readonly LiveLikeStyle[]; isStill: boolean }
  | { kind: 'own'; style: LiveLikeStyle }
  | {
      kind: 'burst';
      canvas: OffscreenCanvas;
      side: number;
      titleHeight: number;
      pixelRatio: number;
      isStill: boolean;
    };

let hearts: SmallHearts | undefined;

function showBurst({ canvas, side, titleHeight, pixelRatio, isStill }: HeartMessage & { kind: 'burst' }): void {
  const stage = new SpriteStage(canvas);
  stage.resize({ width: side, height: side, pixelRatio, origin: { x: side / 2, y: side / 2 } });
  stage.fly(supremeSprites(side, titleHeight), burstTime, isStill ? 0.5 : undefined);
}

self.onmessage = ({ data }: MessageEvent<HeartMessage>) => {
  switch (data.kind) {
    case 'open':
      hearts = new SmallHearts(data.canvas);
      break;
    case 'resize':
      hearts?.resize(data.area, data.frame);
      break;
    case 'batch':
      hearts?.showBatch(data.styles, data.isStill);
      break;
    case 'own':
      hearts?.releaseOwn(data.style);
      break;
    case 'burst':
      showBurst(data);
  }
};
