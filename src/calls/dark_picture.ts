import { type RefObject, useEffect, useState } from 'react';

const checkInterval = 400;
const side = 16;
/** Compression makes black slightly lighter. */
const maxBlackLevel = 5;
/**
 * After this many checks without a new video frame, the other user has probably gone. A poor connection causes shorter
 * pauses.
 */
const maxFrozenChecks = 8;

/**
 * Whether the video inside `place` is black or frozen. A camera that is off sends black video, and nothing else reports
 * it.
 */
export function useDarkPicture(place: RefObject<HTMLElement | null>): boolean {
  const [isDark, setDark] = useState(false);
  useEffect(() => {
    const canvas = new OffscreenCanvas(side, side);
    const context = canvas.getContext('2d', { willReadFrequently: true });
    let pictures = 0;
    /**
     * Firefox doesn't count the frames of a call, so `requestVideoFrameCallback` reports them. Older versions have
     * neither.
     */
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
      setDark(still >= maxFrozenChecks || data.every((value, index) => index % 4 === 3 || value <= maxBlackLevel));
    };
    const timer = setInterval(look, checkInterval);
    return () => clearInterval(timer);
  }, [place]);
  return isDark;
}
