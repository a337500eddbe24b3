import { onAnimationFrame } from '../../toolkit/animation_loop.ts';
import type { DecodedGift } from '../gifts/decoded_gift.ts';
import { refuse } from '../gifts/gift_refusal.ts';
import type { GiftSound } from '../gifts/gift_worker_messages.ts';
import { maxSoundSize } from '../gifts/max_file_sizes.ts';
import { contentBounds } from './content_bounds.ts';
import { inflate } from './inflate.ts';
import { readMovie, type SvgaMovie } from './svga_movie.ts';
import { SvgaPainter } from './svga_painter.ts';
import { decodePictures } from './svga_pictures.ts';

export async function openSvga(bytes: Uint8Array<ArrayBuffer>): Promise<DecodedGift> {
  const movie = readMovie(await inflate(bytes));
  const sound = soundOf(movie);
  const pictures = await decodePictures(movie);
  const painter = new SvgaPainter(movie, pictures);
  const { width, height, fps, frameCount } = movie;
  const duration = (frameCount * 1_000) / fps;
  let shown = 0;

  return {
    info: { width, height, bounds: contentBounds(movie, pictures), duration, sound },

    play(onPicture) {
      const startedAt = performance.now();
      shown = 0;
      onPicture();
      return new Promise((resolve) => {
        const stop = onAnimationFrame(() => {
          const elapsed = performance.now() - startedAt;
          const index = Math.min(frameCount - 1, Math.floor((elapsed * fps) / 1_000));
          if (index !== shown) {
            shown = index;
            onPicture();
          }
          if (elapsed < duration) return;
          stop();
          resolve();
        });
      });
    },

    paint: (context) => painter.paint(context, shown),
  };
}

/** Returns the first sound in the file. */
function soundOf({ files, sounds, fps }: SvgaMovie): GiftSound | undefined {
  const embedded = [...files].filter(([key]) => sounds.has(key));
  if (embedded.some(([, bytes]) => bytes.length > maxSoundSize)) refuse('sound');
  const [first] = embedded;
  if (!first) return undefined;
  const { startFrame = 0, startTime = 0 } = sounds.get(first[0])!;
  const delay = Math.round((startFrame * 1_000) / fps);
  // A copy, so that only the sound is sent to the page and not the whole file.
  return { bytes: first[1].slice(), mimeType: 'audio/mpeg', delay, start: startTime };
}
