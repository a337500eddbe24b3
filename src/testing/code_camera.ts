import { encode } from 'uqr';

/** What a camera gives before which somebody holds a code. */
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
  // A canvas at rest sends no pictures.
  setInterval(paint, 100);
  return canvas.captureStream();
}
