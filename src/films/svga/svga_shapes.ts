import { float, int, message, ProtoSchema, text } from './proto_message.ts';
import { type SvgaTransform, shapesField, transformSchema } from './svga_movie.ts';

const colourSchema = new ProtoSchema({ r: float(1), g: float(2), b: float(3), a: float(4) });
const styleSchema = new ProtoSchema({
  fill: message(1, colourSchema),
  stroke: message(2, colourSchema),
  strokeWidth: float(3),
  lineCap: int(4),
  lineJoin: int(5),
  miterLimit: float(6),
  dash: float(7),
  gap: float(8),
  dashOffset: float(9),
});
const shapeSchema = new ProtoSchema({
  kind: int(1),
  path: message(2, new ProtoSchema({ d: text(1) })),
  rect: message(
    3,
    new ProtoSchema({ x: float(1), y: float(2), width: float(3), height: float(4), cornerRadius: float(5) }),
  ),
  ellipse: message(4, new ProtoSchema({ x: float(1), y: float(2), radiusX: float(3), radiusY: float(4) })),
  style: message(10, styleSchema),
  transform: message(11, transformSchema),
});
const drawingSchema = new ProtoSchema({ shapes: shapesField });

const kinds = { path: 0, rect: 1, ellipse: 2 };
const lineCaps: CanvasLineCap[] = ['butt', 'round', 'square'];
const lineJoins: CanvasLineJoin[] = ['miter', 'round', 'bevel'];

/** Paints the shapes in a frame's message. */
export function drawShapes(context: OffscreenCanvasRenderingContext2D, drawing: Uint8Array<ArrayBuffer>): void {
  for (const bytes of drawingSchema.read(drawing).shapes ?? []) {
    const shape = shapeSchema.read(bytes);
    const outline = outlineOf(shape);
    const { style, transform } = shape;
    if (!outline || !style) continue;
    context.save();
    if (transform) applyTransform(context, transform);
    if (style.fill) {
      context.fillStyle = colourOf(style.fill);
      context.fill(outline);
    }
    if (style.stroke && style.strokeWidth) {
      context.strokeStyle = colourOf(style.stroke);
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

function outlineOf({
  kind = kinds.path,
  path,
  rect,
  ellipse,
}: ReturnType<typeof shapeSchema.read>): Path2D | undefined {
  if (kind === kinds.path && path) return new Path2D(path.d);
  const outline = new Path2D();
  if (kind === kinds.rect && rect) {
    const { x = 0, y = 0, width = 0, height = 0, cornerRadius = 0 } = rect;
    outline.roundRect(x, y, width, height, Math.max(0, cornerRadius));
  } else if (kind === kinds.ellipse && ellipse) {
    const { x = 0, y = 0, radiusX = 0, radiusY = 0 } = ellipse;
    outline.ellipse(x, y, Math.abs(radiusX), Math.abs(radiusY), 0, 0, 2 * Math.PI);
  } else {
    return undefined;
  }
  return outline;
}

function colourOf({ r = 0, g = 0, b = 0, a = 0 }: ReturnType<typeof colourSchema.read>): string {
  return `rgb(${r * 255} ${g * 255} ${b * 255} / ${a})`;
}
