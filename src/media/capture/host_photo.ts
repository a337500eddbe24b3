import { maxPresencePhotoSize } from '../../../contract/request_limits.ts';

/** Lengths of the longer side in pixels. The first one that gives a small enough file is used. */
const sides = [512, 384, 256];
const grabTimeout = 5_000;

let grabbing = false;

/** Takes a small photo from the host's camera, as proof of presence. Returns undefined when that isn't possible. */
export async function captureHostPhoto(track: MediaStreamTrack): Promise<Blob | undefined> {
  if (!track.enabled || track.readyState !== 'live' || grabbing) return undefined;
  grabbing = true;
  const grab = grabFrame(track)
    .catch(() => undefined)
    .finally(() => {
      grabbing = false;
    });
  return Promise.race([grab, new Promise<undefined>((resolve) => setTimeout(resolve, grabTimeout))]);
}

async function grabFrame(track: MediaStreamTrack): Promise<Blob | undefined> {
  const video = document.createElement('video');
  video.muted = true;
  // Without this, iPhones play videos in full screen only, and not without a tap.
  video.playsInline = true;
  video.srcObject = new MediaStream([track]);
  try {
    await video.play();
    const frame = await createImageBitmap(video);
    return await boundedPicture(frame);
  } finally {
    video.srcObject = null;
  }
}

async function boundedPicture(picture: ImageBitmap): Promise<Blob | undefined> {
  try {
    for (const side of sides) {
      const scale = Math.min(1, side / Math.max(picture.width, picture.height));
      const [width, height] = [picture.width, picture.height].map((length) => Math.max(1, Math.round(length * scale)));
      const canvas = new OffscreenCanvas(width!, height!);
      canvas.getContext('2d')!.drawImage(picture, 0, 0, width!, height!);
      const small = await canvas.convertToBlob({ type: 'image/png' });
      if (small.size <= maxPresencePhotoSize) return small;
    }
    return undefined;
  } finally {
    picture.close();
  }
}
