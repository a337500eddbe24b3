import { withTimeout } from '../../device/timeout.ts';
import type { DecodedGift } from '../gifts/decoded_gift.ts';
import { refuse } from '../gifts/gift_refusal.ts';
import { WebpFrameDecoder } from './webp_frames.ts';
import { inspectWebp } from './webp_profile.ts';

const decodingTimeout = 2_000;

type Decode = (frameIndex: number) => Promise<VideoFrame | ImageBitmap>;

/** Opens an animated WebP. Only files that `inspectWebp` accepts reach the browser's decoder. */
export async function openWebp(bytes: Uint8Array<ArrayBuffer>): Promise<DecodedGift> {
  const { width, height, durations } = inspectWebp(bytes);
  let decode: Decode;
  if ('ImageDecoder' in self) {
    decode = await openDecoder(bytes, width, height, durations.length);
  } else {
    const frames = new WebpFrameDecoder(bytes, width, height);
    decode = (frameIndex) => frames.decode(frameIndex);
  }
  let shown = await decode(0);
  let shownIndex = 0;

  return {
    info: {
      width,
      height,
      bounds: { x: 0, y: 0, width, height },
      duration: durations.reduce((sum, duration) => sum + duration, 0),
    },

    async play(onPicture) {
      // Each frame has a fixed time from the start. A late frame is shown at once and doesn't delay the next ones.
      let endsAt = performance.now();
      for (const [index, duration] of durations.entries()) {
        if (index !== shownIndex) {
          const next = await withTimeout(decode(index), decodingTimeout);
          await until(endsAt);
          shown.close();
          shown = next;
          shownIndex = index;
        }
        onPicture();
        endsAt += duration;
      }
      await until(endsAt);
    },

    paint(context) {
      context.drawImage(shown, 0, 0);
    },
  };
}

async function openDecoder(
  bytes: Uint8Array<ArrayBuffer>,
  width: number,
  height: number,
  frameCount: number,
): Promise<Decode> {
  const decoder = new ImageDecoder({ data: bytes, type: 'image/webp', preferAnimation: true });
  await decoder.tracks.ready;
  await decoder.completed;
  const track = decoder.tracks.selectedTrack;
  if (track?.frameCount !== frameCount || track.repetitionCount !== 0) refuse('unreadable');
  return async (frameIndex) => {
    const { image } = await decoder.decode({ frameIndex });
    if (image.displayWidth === width && image.displayHeight === height) return image;
    image.close();
    refuse('unreadable');
  };
}

function until(moment: number): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, moment - performance.now()));
}
