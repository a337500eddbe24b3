// Applies effects to the camera's frames outside the main thread, and at full speed while the page is hidden.

import type { FromEffectsWorker, ToEffectsWorker } from './effects_messages.ts';
import { FaceEffect } from './face_effect.ts';
import { FrameConverter } from './frame_converter.ts';

const opening = FaceEffect.open((reason) => post({ kind: 'failed', reason }));
const converter = new FrameConverter();
let output: WritableStreamDefaultWriter<VideoFrame> | undefined;
let camera: ReadableStreamDefaultReader<VideoFrame> | undefined;
let following = Promise.resolve();
let reportedAt = 0;
const pictureTime = 1_000 / 30;
let nextTick = 0;
let ticking: ReturnType<typeof setTimeout> | undefined;

self.onmessage = async ({ data }: MessageEvent<ToEffectsWorker>) => {
  switch (data.kind) {
    case 'effect': {
      const { id } = data;
      const effect = await opening;
      const failed = await effect.choose(id).then(
        () => false,
        () => true,
      );
      post({ kind: 'effect', id, failed });
      break;
    }
    case 'output':
      output = data.pictures.getWriter();
      // Reports the first frame at once, because the page waits for it.
      reportedAt = 0;
      break;
    case 'camera': {
      const reader = data.pictures.getReader();
      change(reader);
      following = following
        .then(() => follow(reader))
        .catch((error) => post({ kind: 'failed', reason: String(error) }));
      break;
    }
    case 'picture': {
      const picture = await (await opening).putOn(data.picture);
      post({ kind: 'picture', picture }, [picture]);
      reportAlive();
      break;
    }
    case 'tick': {
      const now = performance.now();
      nextTick = Math.max(now, nextTick + pictureTime);
      clearTimeout(ticking);
      ticking = setTimeout(() => post({ kind: 'tick' }), nextTick - now);
      break;
    }
    case 'rest':
      change(undefined);
      void output?.close().catch(() => {});
      output = undefined;
  }
};

function change(next: typeof camera): void {
  void camera?.cancel().catch(() => {});
  camera = next;
}

async function follow(reader: ReadableStreamDefaultReader<VideoFrame>): Promise<void> {
  const effect = await opening;
  while (reader === camera) {
    const { value: picture } = await reader.read();
    if (!picture) return;
    const changed = await converter.convert(await effect.putOn(picture));
    if (reader !== camera || !output) return changed.close();
    const isTaken = await output.write(changed).then(
      () => true,
      () => false,
    );
    // The page has usually ended the track and is about to say so. If there is another reason, it notices that no
    // frames come.
    if (!isTaken) return changed.close();
    reportAlive();
  }
}

function reportAlive(): void {
  const now = performance.now();
  if (now - reportedAt < 500) return;
  reportedAt = now;
  post({ kind: 'alive' });
}

function post(message: FromEffectsWorker, transfer: Transferable[] = []): void {
  self.postMessage(message, { transfer });
}

void opening.then(() => post({ kind: 'ready' }));
