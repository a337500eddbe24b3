import { type Canvas, fading } from './canvas_tools.ts';

/** The edge of a box with round corners, as a way along which lights run: clockwise, from below on the left. */
export class RoundedOutline {
  readonly path = new Path2D();
  private readonly radius: number;
  private readonly length: number;

  constructor(
    readonly width: number,
    readonly height: number,
    /** How far it lies inside the box. */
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

  /** The half of a line so wide that lies inside of it, as a line of its own: cheaper than to cut off the other half. */
  innerHalf(lineWidth: number): RoundedOutline {
    const further = lineWidth / 4;
    return new RoundedOutline(this.width, this.height, this.inset + further, this.corner - further);
  }

  private get sides(): [wide: number, tall: number] {
    return [Math.max(0, this.width - 2 * this.inset), Math.max(0, this.height - 2 * this.inset)];
  }

  /** While `draw` strokes the path, only this part of it shows; where the way ends it goes on from its start. */
  run(context: Canvas, from: number, part: number, draw: () => void): void {
    context.setLineDash([part * this.length, (1 - part) * this.length]);
    context.lineDashOffset = -(from % 1) * this.length;
    draw();
    context.setLineDash([]);
  }

  /** A light so many pixels long, which is cut where the way ends. */
  light(context: Canvas, from: number, pixels: number): void {
    fading(context, (from % 1) * this.length, pixels, (start, length) => {
      if (start >= this.length) return;
      context.setLineDash([Math.min(length, this.length - start), 2 * this.length]);
      context.lineDashOffset = -start;
      context.stroke(this.path);
    });
    context.setLineDash([]);
  }

  /** The place after a part of the way, 0 to 1. */
  at(part: number): [x: number, y: number] {
    const [wide, tall] = this.sides;
    const { radius, inset } = this;
    const arc = (Math.PI / 2) * radius;
    let left = (part % 1) * this.length;
    // The first side goes up: three turns on from the one that goes right.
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
      // The middle of the next corner lies to the right of the way.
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
