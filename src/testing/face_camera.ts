import { paintFace } from '../media/effects/drawn_face.ts';

/** What a camera gives before which somebody sits: a drawn face, which the face model takes for a real one. */
export class FaceCamera {
  /** The middle of the face. */
  x = 320;
  readonly stream: MediaStream;
  private readonly painting: ReturnType<typeof setInterval>;

  constructor() {
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width: 640, height: 480 });
    const context = canvas.getContext('2d')!;
    this.stream = canvas.captureStream();
    // A canvas at rest sends no pictures.
    this.painting = setInterval(() => paintFace(context, this.x, 300, 110), 33);
  }

  close(): void {
    clearInterval(this.painting);
    for (const track of this.stream.getTracks()) track.stop();
  }
}
