import { MathUtils } from 'three';

/** The values a, b, c, d, x and y of a canvas transform. */
export type Transform = [number, number, number, number, number, number];

export interface Ink {
  fill?: string;
  stroke?: string;
  width?: number;
}

/** Vector shapes, which are sharp at any size and take little space. Their origin is the middle of the sprite. */
export type Drawn = Ink &
  (
    | { ellipse: [radiusX: number, radiusY: number] }
    | { box: [width: number, height: number, corner: number] }
    /** Only absolute commands: M, L, C and Z. */
    | { path: string }
  );

/** The position of a picture at a time. */
export interface Pose {
  x: number;
  y: number;
  size?: number | [x: number, y: number];
  /** In degrees, clockwise. */
  turn?: number;
  alpha?: number;
}

/** The movement of a picture over time in seconds. Returns undefined while it isn't visible. */
export type Role = (seconds: number) => Pose | undefined;

export interface Frame {
  alpha: number;
  transform: Transform;
  /** If consecutive frames have the same list, the shapes are only written once. */
  shapes?: readonly Drawn[];
}

export interface Sprite {
  picture?: string;
  width: number;
  height: number;
  /** The matte that masks this sprite. */
  through?: string;
  /** Whether the sprite is a matte: not visible itself, but a mask for others. */
  matte?: boolean;
  frames: (Frame | undefined)[];
}

export interface Size {
  width: number;
  height: number;
}

/** An animation of moving pictures and shapes. Later ones are drawn over earlier ones. */
export class Show {
  readonly sprites: Sprite[] = [];
  readonly width: number;
  readonly height: number;
  readonly seconds: number;
  readonly rate: number;
  private readonly pictures: Readonly<Record<string, Size>>;

  constructor(
    pictures: Readonly<Record<string, Size>>,
    { width, height, seconds, rate = 30 }: Size & { seconds: number; rate?: number },
  ) {
    this.pictures = pictures;
    this.width = width;
    this.height = height;
    this.seconds = seconds;
    this.rate = rate;
  }

  get length(): number {
    return Math.round(this.seconds * this.rate);
  }

  /** `through` is the matte that masks the picture. */
  add(picture: string, role: Role, through?: string): void {
    this.sprites.push({ picture, through, ...this.size(picture), frames: this.frames(role, this.size(picture)) });
  }

  /** Adds the outline of a picture as a matte. There can be one for each picture. */
  matte(picture: string, role: Role): void {
    this.sprites.push({ picture, matte: true, ...this.size(picture), frames: this.frames(role, this.size(picture)) });
  }

  draw(shapes: readonly Drawn[] | ((seconds: number) => readonly Drawn[]), role: Role, through?: string): void {
    const frames = this.frames(role, { width: 0, height: 0 }).map(
      (frame, i) => frame && { ...frame, shapes: typeof shapes === 'function' ? shapes(i / this.rate) : shapes },
    );
    this.sprites.push({ through, width: this.width, height: this.height, frames });
  }

  /** Plays a sequence of pictures within the animation. */
  film(name: string, count: number, at: (seconds: number) => number, role: Role): void {
    for (let i = 0; i < count; i++) {
      this.add(`${name}${i}`, (seconds) => (clampIndex(at(seconds), count) === i ? role(seconds) : undefined));
    }
  }

  size(picture: string): Size {
    const size = this.pictures[picture];
    if (!size) throw new Error(`There is no picture "${picture}"`);
    return { width: size.width, height: size.height };
  }

  private frames(role: Role, { width, height }: Size): (Frame | undefined)[] {
    return Array.from({ length: this.length }, (_, i) => {
      const pose = role(i / this.rate);
      const alpha = Math.min(1, pose?.alpha ?? 1);
      if (!pose || alpha < 0.004) return undefined;
      const [sizeX, sizeY] = typeof pose.size === 'object' ? pose.size : [pose.size ?? 1, pose.size ?? 1];
      if (Math.abs(sizeX) < 0.002 || Math.abs(sizeY) < 0.002) return undefined;
      const angle = MathUtils.degToRad(pose.turn ?? 0);
      const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
      const [a, b, c, d] = [cos * sizeX, sin * sizeX, -sin * sizeY, cos * sizeY];
      const x = pose.x - (a * width + c * height) / 2;
      const y = pose.y - (b * width + d * height) / 2;
      return { alpha, transform: [a, b, c, d, x, y] };
    });
  }
}

const clampIndex = (index: number, count: number) => Math.max(0, Math.min(count - 1, Math.floor(index)));
