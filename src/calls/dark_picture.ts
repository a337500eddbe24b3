import { type RefObject, useEffect, useState } from 'react';

const lookInterval = 400;
const side = 16;
/** Compressing leaves black a little less than black. */
const darkest = 5;
/** Looks without a new picture, after which whoever is on the last one may have gone. A bad line holds it up for less. */
const longestStill = 8;

/**
 * Whether the video inside `place` is black all over: that is what somebody sends whose camera is off, and nothing else
 * tells of it. The same goes for a picture that stands still.
 */
export function useDarkPicture(place: RefObject<HTMLElement | null>): boolean {
  const [isDark, setDark] = useState(false);
  useEffect(() => {
    const canvas = new OffscreenCanvas(side, side);
    const context = canvas.getContext('2d', { willReadFrequently: true });
    let pictures = 0;
    /** Firefox counts none of a call, but tells of the next one. Older ones do neither. */
    let isNew = true;
    let still = 0;
    const look = () => {
      const video = place.current?.querySelector('video');
      if (!context || !video || video.readyState < video.HAVE_CURRENT_DATA) return;
      context.drawImage(video, 0, 0, side, side);
      const { data } = context.getImageData(0, 0, side, side);
      const { totalVideoFrames } = video.getVideoPlaybackQuality();
      still = isNew || totalVideoFrames !== pictures ? 0 : still + 1;
      pictures = totalVideoFrames;
      if (isNew && video.requestVideoFrameCallback) {
        isNew = false;
        video.requestVideoFrameCallback(() => {
          isNew = true;
        });
      }
      setDark(still >= longestStill || data.every((value, index) => index % 4 === 3 || value <= darkest));
    };
    const timer = setInterval(look, lookInterval);
    return () => clearInterval(timer);
  }, [place]);
  return isDark;
}
