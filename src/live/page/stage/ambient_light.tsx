import { useRef } from 'react';
import { useInterval } from '../../../toolkit/app_lifecycle.ts';
import { useOnScreen } from '../../../toolkit/on_screen.ts';
import styles from './room_picture.module.css';

/** So few pixels that they blur into soft light when stretched over the stage. */
const width = 24;
const height = 16;
const interval = 200;

/** Fills the part of the stage beside the picture with the picture's colours. */
export function AmbientLight() {
  const canvas = useRef<HTMLCanvasElement>(null);
  const isVisible = useOnScreen();
  const paint = () => {
    const video = canvas.current?.parentElement?.querySelector('video');
    const context = canvas.current?.getContext('2d');
    if (!video || !context || video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return;
    if (video.videoWidth === 0) return void delete canvas.current!.dataset.lit;
    context.filter = 'blur(1.5px)';
    // Blends each video frame with the ones before, so that the light changes smoothly.
    context.globalAlpha = canvas.current!.dataset.lit ? 0.25 : 1;
    context.drawImage(video, 0, 0, width, height);
    canvas.current!.dataset.lit = 'true';
  };
  useInterval(paint, isVisible ? interval : undefined);
  return <canvas ref={canvas} className={styles.ambient} width={width} height={height} />;
}
