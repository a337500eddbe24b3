import { paintFace } from '../media/effects/drawn_face.ts';

/** A fake camera that shows a drawn face, which the face model recognises. */
export class FaceCamera {
  /** The horizontal centre of the face in pixels. */
  x = 320;
  readonly stream: MediaStream;
  private readonly painting: ReturnType<typeof setInterval>;

  constructor() {
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width: 640, height: 480 });
    const context = canvas.getContext('2d')!;
    this.stream = canvas.captureStream();
    // `captureStream` emits a frame only when the canvas is painted.
    this.painting = setInterval(() => paintFace(context, this.x, 300, 110), 33);
  }

  close(): void {
    clearInterval(this.painting);
    for (const track of this.stream.getTracks()) track.stop();
  }
}
