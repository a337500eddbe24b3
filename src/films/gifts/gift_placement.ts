export interface GiftBox {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface GiftSize {
  readonly width: number;
  readonly height: number;
}

/**
 * `trim` cuts off the art's empty margins and shows the rest as large as possible. `contain` shows the art with its
 * margins, and `cover` leaves no part of the space empty.
 */
export type GiftFit = 'trim' | 'contain' | 'cover';

export interface GiftArt extends GiftSize {
  /** The part that isn't empty in all frames. */
  readonly bounds: GiftBox;
}

export interface GiftPlacement {
  /** The visible part of the art, in the art's own pixels. */
  readonly source: GiftBox;
  /** The position of that part in the space. */
  readonly target: GiftBox;
}

/** Centres the art in a space. The margins that `trim` may cut off are shown as far as they fit. */
export function placeGift(art: GiftArt, space: GiftSize, fit: GiftFit): GiftPlacement | undefined {
  const shown = fit === 'trim' ? art.bounds : { x: 0, y: 0, width: art.width, height: art.height };
  const ratios = [space.width / shown.width, space.height / shown.height];
  const scale = fit === 'cover' ? Math.max(...ratios) : Math.min(...ratios);
  if (!(scale > 0 && Number.isFinite(scale))) return undefined;
  const left = (space.width - shown.width * scale) / 2 - shown.x * scale;
  const top = (space.height - shown.height * scale) / 2 - shown.y * scale;
  const x = Math.max(0, left);
  const y = Math.max(0, top);
  const width = Math.min(space.width, left + art.width * scale) - x;
  const height = Math.min(space.height, top + art.height * scale) - y;
  return {
    source: { x: (x - left) / scale, y: (y - top) / scale, width: width / scale, height: height / scale },
    target: { x, y, width, height },
  };
}
