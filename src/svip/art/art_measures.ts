/** Sizes and timings of the rendered art for the highest levels, which are needed before it is loaded. */
export const artMeasures = {
  /** The portrait frame of level 10. `loopDuration` is in milliseconds. */
  portrait: { frames: 135, loopDuration: 5_625 },
  /** The creature on the bubbles from level 7 on. `over` is how far it extends beyond the bubble, in pixels. */
  bubble: { frames: 97, loopDuration: 8_042, over: { compact: 29, regular: 39 } },
};

/** Returns the position of the picture inside a portrait frame, in pixels. Level 10 has an oval opening. */
export function svipPortraitOpening(level: number, size: number) {
  const [left, top, width, height] = level === 10 ? [0.2, 0.211, 0.59, 0.52] : [0.11, 0.11, 0.78, 0.78];
  return { left: left! * size, top: top! * size, width: width! * size, height: height! * size };
}
