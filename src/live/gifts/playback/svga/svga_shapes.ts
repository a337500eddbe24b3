import { float, int, type ProtoRecord, part, parts, readProto, text } from './proto_message.ts';
import { type SvgaTransform, transformFields } from './svga_movie.ts';

const drawingFields = { shapes: parts(5, 256, 'shapes') };
const shapeFields = {
  kind: int(1),
  path: part(2),
  rect: part(3),
  ellipse: part(4),
  style: part(10),
  transform: part(11),
};
const pathFields = { d: text(1) };
const rectFields = { x: float(1), y: float(2), width: float(3), height: float(4), cornerRadius: float(5) };
const ellipseFields = { x: float(1), y: float(2), radiusX: float(3), radiusY: float(4) };
const colourFields = { r: float(1), g: float(2), b: float(3), a: float(4) };
const styleFields = {
  fill: part(1),
  stroke: part(2),
  strokeWidth: float(3),
  lineCap: int(4),
  lineJoin: int(5),
  miterLimit: float(6),
  dash: float(7),
  gap: float(8),
  dashOffset: float(9),
};

const kinds = { path: 0, rect: 1, ellipse: 2 };
const lineCaps: CanvasLineCap[] = ['butt', 'round', 'square'];
const lineJoins: CanvasLineJoin[] = ['miter', 'round', 'bevel'];

/** Draws the shapes of a frame's message. */
export function drawShapes(context: OffscreenCanvasRenderingContext2D, drawing: Uint8Array<ArrayBuffer>): void {
  for (const bytes of readProto(drawing, drawingFields).shapes ?? []) {
    const shape = readProto(bytes, shapeFields);
    const outline = readOutline(shape);
    if (!outline || !shape.style) continue;
    const style = readProto(shape.style, styleFields);
    context.save();
    if (shape.transform) applyTransform(context, readProto(shape.transform, transformFields));
    if (style.fill) {
      context.fillStyle = readColour(style.fill);
      context.fill(outline);
    }
    if (style.stroke && style.strokeWidth) {
      context.strokeStyle = readColour(style.stroke);
      context.lineWidth = style.strokeWidth;
      context.lineCap = lineCaps[style.lineCap ?? 0] ?? 'butt';
      context.lineJoin = lineJoins[style.lineJoin ?? 0] ?? 'miter';
      context.miterLimit = style.miterLimit ?? 0;
      if (style.dash || style.gap) context.setLineDash([style.dash ?? 0, style.gap ?? 0]);
      context.lineDashOffset = style.dashOffset ?? 0;
      context.stroke(outline);
    }
    context.restore();
  }
}

export function applyTransform(context: OffscreenCanvasRenderingContext2D, transform: SvgaTransform): void {
  const { a = 0, b = 0, c = 0, d = 0, tx = 0, ty = 0 } = transform;
  context.transform(a, b, c, d, tx, ty);
}

function readOutline({ kind = kinds.path, path, rect, ellipse }: ProtoRecord<typeof shapeFields>): Path2D | undefined {
  if (kind === kinds.path && path) return new Path2D(readProto(path, pathFields).d);
  const outline = new Path2D();
  if (kind === kinds.rect && rect) {
    const { x = 0, y = 0, width = 0, height = 0, cornerRadius = 0 } = readProto(rect, rectFields);
    outline.roundRect(x, y, width, height, Math.max(0, cornerRadius));
  } else if (kind === kinds.ellipse && ellipse) {
    const { x = 0, y = 0, radiusX = 0, radiusY = 0 } = readProto(ellipse, ellipseFields);
    outline.ellipse(x, y, Math.abs(radiusX), Math.abs(radiusY), 0, 0, 2 * Math.PI);
  } else {
    return undefined;
  }
  return outline;
}

function readColour(bytes: Uint8Array<ArrayBuffer>): string {
  const { r = 0, g = 0, b = 0, a = 0 } = readProto(bytes, colourFields);
  return `rgb(${r * 255} ${g * 255} ${b * 255} / ${a})`;
}
