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
    this.painting = setInterval(() => paintFace(context, this.x, 300), 33);
  }

  close(): void {
    clearInterval(this.painting);
    for (const track of this.stream.getTracks()) track.stop();
  }
}

function paintFace(context: CanvasRenderingContext2D, x: number, y: number): void {
  context.fillStyle = '#9bc';
  context.fillRect(0, 0, 640, 480);
  context.fillStyle = '#ffd9a8';
  context.beginPath();
  context.arc(x, y, 110, 0, 7);
  context.fill();
  context.fillStyle = '#000';
  for (const side of [-1, 1]) {
    context.beginPath();
    context.arc(x + side * 38, y - 25, 10, 0, 7);
    context.fill();
  }
  context.strokeStyle = '#a33';
  context.lineWidth = 7;
  context.beginPath();
  context.moveTo(x - 47, y + 42);
  context.quadraticCurveTo(x, y + 80, x + 47, y + 42);
  context.stroke();
}
