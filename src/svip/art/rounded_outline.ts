import { type Canvas, fading } from './canvas_tools.ts';

/**
 * The outline of a box with rounded corners, with positions along it for running lights. Starts at the lower left and
 * goes clockwise.
 */
export class RoundedOutline {
  readonly path = new Path2D();
  private readonly radius: number;
  private readonly length: number;

  constructor(
    readonly width: number,
    readonly height: number,
    /** The distance from the edge of the box. */
    readonly inset: number,
    readonly corner: number,
  ) {
    const [wide, tall] = this.sides;
    this.radius = Math.max(0, Math.min(corner, wide / 2, tall / 2));
    this.length = 2 * (wide + tall) - (8 - 2 * Math.PI) * this.radius;
    const [right, bottom, { path, radius }] = [inset + wide, inset + tall, this];
    path.moveTo(inset, bottom - radius);
    path.arcTo(inset, inset, right, inset, radius);
    path.arcTo(right, inset, right, bottom, radius);
    path.arcTo(right, bottom, inset, bottom, radius);
    path.arcTo(inset, bottom, inset, inset, radius);
    path.closePath();
  }

  /**
   * Returns an outline that covers only the inner half of a line of this width. Cheaper than clipping the outer half.
   */
  innerHalf(lineWidth: number): RoundedOutline {
    const further = lineWidth / 4;
    return new RoundedOutline(this.width, this.height, this.inset + further, this.corner - further);
  }

  private get sides(): [wide: number, tall: number] {
    return [Math.max(0, this.width - 2 * this.inset), Math.max(0, this.height - 2 * this.inset)];
  }

  /**
   * While `draw` strokes the path, only this part of it is visible. It continues at the start when it reaches the end.
   */
  run(context: Canvas, from: number, part: number, draw: () => void): void {
    context.setLineDash([part * this.length, (1 - part) * this.length]);
    context.lineDashOffset = -(from % 1) * this.length;
    draw();
    context.setLineDash([]);
  }

  /** Draws a light of this length in pixels, cut off at the end of the path. */
  light(context: Canvas, from: number, pixels: number): void {
    fading(context, (from % 1) * this.length, pixels, (start, length) => {
      if (start >= this.length) return;
      context.setLineDash([Math.min(length, this.length - start), 2 * this.length]);
      context.lineDashOffset = -start;
      context.stroke(this.path);
    });
    context.setLineDash([]);
  }

  /** Returns the point at this share of the path, from 0 to 1. */
  at(part: number): [x: number, y: number] {
    const [wide, tall] = this.sides;
    const { radius, inset } = this;
    const arc = (Math.PI / 2) * radius;
    let left = (part % 1) * this.length;
    // The first side goes up, which is three quarter turns from the right.
    let [x, y, turns] = [inset, inset + tall - radius, 3];
    for (const side of [tall, wide, tall, wide]) {
      const straight = side - 2 * radius;
      const [forwardX, forwardY] = [
        Math.round(Math.cos((turns * Math.PI) / 2)),
        Math.round(Math.sin((turns * Math.PI) / 2)),
      ];
      if (left <= straight) return [x + forwardX * left, y + forwardY * left];
      left -= straight;
      x += forwardX * straight;
      y += forwardY * straight;
      // The centre of the next corner is to the right of the direction of travel.
      const [middleX, middleY] = [x - forwardY * radius, y + forwardX * radius];
      const turned = (angle: number): [number, number] => [
        middleX + radius * Math.cos((turns - 1) * (Math.PI / 2) + angle),
        middleY + radius * Math.sin((turns - 1) * (Math.PI / 2) + angle),
      ];
      if (left <= arc) return turned(left / Math.max(radius, 1e-6));
      left -= arc;
      [x, y] = turned(Math.PI / 2);
      turns++;
    }
    return [x, y];
  }
}
