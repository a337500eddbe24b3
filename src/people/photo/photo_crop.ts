import { Notifier } from '../../toolkit/notifier.ts';
import type { ProfileImage } from './accepted_photos.ts';
import { encodeSquare } from './photo_work.ts';

export interface Point {
  x: number;
  y: number;
}

/** A square part of the photo, in the photo's pixels. */
interface CropSquare extends Point {
  side: number;
}

export const maxZoom = 4;
const resultSide = 1024;

const clamp = (value: number, min: number, max: number) => Math.min(Math.max(value, min), max);

/** Returns the square around a centre, moved inside the photo if necessary. */
export function profileCropRect(photo: { width: number; height: number }, center: Point, zoom: number): CropSquare {
  const side = Math.min(photo.width, photo.height) / clamp(zoom, 1, maxZoom);
  return {
    x: clamp(center.x - side / 2, 0, photo.width - side),
    y: clamp(center.y - side / 2, 0, photo.height - side),
    side,
  };
}

/** Converts a square part of the photo to a PNG of 1024 × 1024 pixels. */
async function exportProfileCrop(photo: ImageBitmap, { x, y, side }: CropSquare): Promise<ProfileImage> {
  // Whole pixels inside the photo: pixels outside would be transparent.
  const whole = Math.round(side);
  const picture = await createImageBitmap(photo, Math.floor(x), Math.floor(y), whole, whole);
  return { bytes: await encodeSquare({ picture, side: resultSide }), mimeType: 'image/png' };
}

/** The part of a photo that the user selects. Points of the viewport go from 0 to 1. */
export class PhotoCrop extends Notifier {
  zoom = 1;
  /** While the result is being encoded, the selection can't change. */
  busy = false;
  failed = false;
  private center: Point;

  constructor(readonly photo: ImageBitmap) {
    super();
    this.center = this.middle;
  }

  get source(): CropSquare {
    return profileCropRect(this.photo, this.center, this.zoom);
  }

  /** Zooms around the centre of the viewport. */
  setZoom(zoom: number): void {
    this.select(zoom, () => this.center);
  }

  /**
   * Starts a drag at a point. The returned function moves and scales the photo so that this point stays under the
   * pointer.
   */
  hold(start: Point): (now: Point, scale?: number) => void {
    const { source, zoom } = this;
    const held = { x: source.x + start.x * source.side, y: source.y + start.y * source.side };
    return (now, scale = 1) =>
      this.select(zoom * scale, (side) => ({
        x: held.x - (now.x - 0.5) * side,
        y: held.y - (now.y - 0.5) * side,
      }));
  }

  /** Moves the photo by tenths of the visible part. The selection moves the opposite way. */
  movePhoto(right: number, down: number): void {
    this.select(this.zoom, (side) => ({
      x: this.center.x - right * 0.1 * side,
      y: this.center.y - down * 0.1 * side,
    }));
  }

  recenter(): void {
    this.select(1, () => this.middle);
  }

  /**
   * Returns the selected part as a photo, or `undefined` if that failed. `busy` stays set after a success, because the
   * dialog closes.
   */
  async cut(): Promise<ProfileImage | undefined> {
    this.busy = true;
    this.failed = false;
    this.notify();
    try {
      return await exportProfileCrop(this.photo, this.source);
    } catch {
      this.busy = false;
      this.failed = true;
      this.notify();
      return undefined;
    }
  }

  private get middle(): Point {
    return { x: this.photo.width / 2, y: this.photo.height / 2 };
  }

  private select(zoom: number, centerFor: (side: number) => Point): void {
    if (this.busy) return;
    this.zoom = clamp(zoom, 1, maxZoom);
    const { x, y, side } = profileCropRect(this.photo, centerFor(this.source.side), this.zoom);
    // Stores the limited centre, so that a drag beyond the edge reacts at once when it turns back.
    this.center = { x: x + side / 2, y: y + side / 2 };
    this.notify();
  }
}
