type Context = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/** Draws a face that the model recognises. `x` and `y` are its centre, `radius` is half its width. */
export function paintFace(context: Context, x: number, y: number, radius: number): void {
  context.save();
  context.translate(x, y);
  context.scale(radius, radius);
  context.fillStyle = '#9bc';
  context.fillRect(-10, -10, 20, 20);
  context.fillStyle = '#ffd9a8';
  context.beginPath();
  context.arc(0, 0, 1, 0, 7);
  context.fill();
  context.fillStyle = '#000';
  for (const side of [-1, 1]) {
    context.beginPath();
    context.arc(side * 0.345, -0.23, 0.09, 0, 7);
    context.fill();
  }
  context.strokeStyle = '#a33';
  context.lineWidth = 0.064;
  context.beginPath();
  context.moveTo(-0.43, 0.38);
  context.quadraticCurveTo(0, 0.73, 0.43, 0.38);
  context.stroke();
  context.restore();
}
