/** What must be known of the rendered art of the highest levels before it is there. */
export const artMeasures = {
  /** The frame of the tenth level; `round` is in milliseconds. */
  portrait: { frames: 135, round: 5_625 },
  /** The creature that looks out of a bubble, from the seventh level on: so far it reaches over the edge. */
  bubble: { frames: 97, round: 8_042, over: { compact: 29, regular: 39 } },
};

/** Where the picture lies in a portrait of this size, in pixels. The frame of the highest level leaves an oval. */
export function svipPortraitOpening(level: number, size: number) {
  const [left, top, width, height] = level === 10 ? [0.2, 0.211, 0.59, 0.52] : [0.11, 0.11, 0.78, 0.78];
  return { left: left! * size, top: top! * size, width: width! * size, height: height! * size };
}
