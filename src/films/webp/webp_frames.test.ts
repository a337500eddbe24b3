import { expect, test } from 'vitest';
import { colouredPicture, webpFile } from '../../testing/webp_file.ts';
import { WebpFrameDecoder } from './webp_frames.ts';

function pixels(picture: CanvasImageSource): number[] {
  const context = new OffscreenCanvas(8, 8).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  return [...context.getImageData(0, 0, 8, 8).data];
}

test("decodes each frame like the browser's decoder, in any order", async () => {
  const whole = { width: 8, height: 8 };
  const part = { x: 2, y: 4, width: 4, height: 2 };
  const bytes = webpFile({
    ...whole,
    frames: [
      { ...whole, picture: await colouredPicture(8, 8, '#f008') },
      { ...part, picture: await colouredPicture(4, 2, '#0f08') },
      { ...part, flags: 3, picture: await colouredPicture(4, 2, '#00f8') },
      { ...part, x: 4, picture: await colouredPicture(4, 2, '#fff8') },
    ],
  });
  const native = new ImageDecoder({ data: bytes, type: 'image/webp', preferAnimation: true });
  const own = new WebpFrameDecoder(bytes, 8, 8);
  for (const frameIndex of [0, 1, 2, 3, 0, 3, 3, 1]) {
    const { image } = await native.decode({ frameIndex });
    const expected = pixels(image);
    const differences = pixels(await own.decode(frameIndex)).map((value, at) => Math.abs(value - expected[at]!));
    // The two decoders round blended colours differently.
    expect(Math.max(...differences), `frame ${frameIndex}`).toBeLessThan(4);
    image.close();
  }
});
