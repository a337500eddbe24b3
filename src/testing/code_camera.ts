import { encode } from 'uqr';

/** A fake camera that shows a QR code. */
export function cameraThatSees(text: string): MediaStream {
  const { data, size } = encode(text, { border: 4 });
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: 640, height: 480 });
  const context = canvas.getContext('2d')!;
  const dot = 300 / size;
  const paint = () => {
    context.fillStyle = '#888';
    context.fillRect(0, 0, 640, 480);
    data.forEach((row, y) => {
      row.forEach((isDark, x) => {
        context.fillStyle = isDark ? '#222' : '#eee';
        context.fillRect(170 + x * dot, 90 + y * dot, dot + 1, dot + 1);
      });
    });
  };
  // `captureStream` emits a frame only when the canvas is painted.
  setInterval(paint, 100);
  return canvas.captureStream();
}
