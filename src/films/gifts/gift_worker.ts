// Decodes and paints a gift outside the main thread, so that video and chat stay smooth.

import { openSvga } from '../svga/svga_player.ts';
import { openWebp } from '../webp/webp_player.ts';
import type { DecodedGift } from './decoded_gift.ts';
import { RefusedGift } from './gift_refusal.ts';
import type { FromGiftWorker, ToGiftWorker } from './gift_worker_messages.ts';

let player: DecodedGift | undefined;
let context: OffscreenCanvasRenderingContext2D | undefined;
let place: (ToGiftWorker & { kind: 'place' }) | undefined;
let isPlaying = false;

self.onmessage = async ({ data }: MessageEvent<ToGiftWorker>) => {
  switch (data.kind) {
    case 'open':
      await open(data);
      break;
    case 'canvas':
      context = data.canvas.getContext('2d') ?? undefined;
      place = undefined;
      break;
    case 'place':
      place = data;
      if (context) Object.assign(context.canvas, data.pixels);
      paint();
      break;
    case 'play':
      await play();
  }
};

async function open({ format, bytes }: ToGiftWorker & { kind: 'open' }): Promise<void> {
  try {
    player = await (format === 'svga' ? openSvga(bytes) : openWebp(bytes));
    post({ kind: 'ready', info: player.info });
  } catch (error) {
    post({ kind: 'refused', reason: error instanceof RefusedGift ? error.reason : 'unreadable' });
  }
}

async function play(): Promise<void> {
  if (!player || isPlaying) return;
  isPlaying = true;
  let hasStarted = false;
  const onPicture = () => {
    paint();
    if (!hasStarted) post({ kind: 'started' });
    hasStarted = true;
  };
  try {
    await player.play(onPicture);
    post({ kind: 'ended' });
  } catch {
    post({ kind: 'failed' });
  }
  isPlaying = false;
}

function paint(): void {
  if (!player || !context || !place) return;
  const { source, pixels } = place;
  const scale = pixels.width / source.width;
  context.reset();
  context.scale(scale, pixels.height / source.height);
  context.translate(-source.x, -source.y);
  player.paint(context);
}

function post(message: FromGiftWorker): void {
  self.postMessage(message);
}
