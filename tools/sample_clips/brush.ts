/** Drawing helpers for all scenes. Every movement is a wave over the phase, so that the films loop. */

export type Brush = CanvasRenderingContext2D;

/**
 * `backdrop` and `vignette` fill this area, so the canvas or its transform has to match it.
 */
export const width = 540;
export const height = 960;

const turn = Math.PI * 2;

/** Returns a value between -1 and 1, with `times` whole waves per film. */
export function wave(phase: number, times: number, shift = 0): number {
  // `shift` counts in turns, not radians: a shift of 0.25 starts at the peak, 1. With whole
  // `times`, phases 0 and 1 give the same value; a fraction would make the film jump where it
  // loops.
  return Math.sin((phase * times + shift) * turn);
}

/** Like `wave`, but between 0 and 1. */
export function swell(phase: number, times: number, shift = 0): number {
  return (1 + wave(phase, times, shift)) / 2;
}

/**
 * `share` isn't clamped: from 10 to 20, a share of 0.5 gives 15 and 1.5 gives 25.
 */
export function mix(from: number, to: number, share: number): number {
  return from + (to - from) * share;
}

/** Pseudo-random numbers, the same ones for the same seed. */
export function randomNumbers(seed: number): () => number {
  // Each generator keeps its own state, so drawing from one doesn't change the numbers of another.
  let state = seed >>> 0;
  return () => {
    state = (state + 0x6d2b79f5) >>> 0;
    // `Math.imul` keeps the low 32 bits exactly, which a plain product of such large numbers would
    // lose to rounding.
    let value = Math.imul(state ^ (state >>> 15), state | 1);
    value ^= value + Math.imul(value ^ (value >>> 7), value | 61);
    // `>>> 0` makes the signed result unsigned, so that the quotient is at least 0 and below 1.
    return ((value ^ (value >>> 14)) >>> 0) / 2 ** 32;
  };
}

export function backdrop(brush: Brush, colours: string[], top = 0, bottom = height): void {
  brush.fillStyle = vertical(brush, colours, top, bottom);
  brush.fillRect(0, top, width, bottom - top);
}

export function vertical(brush: Brush, colours: string[], top: number, bottom: number): CanvasGradient {
  const gradient = brush.createLinearGradient(0, top, 0, bottom);
  // Spreads the colours evenly, so three get the stops 0, 0.5 and 1. Needs at least two, because a
  // single one would divide 0 by 0.
  for (const [index, colour] of colours.entries()) gradient.addColorStop(index / (colours.length - 1), colour);
  return gradient;
}

/** A soft light that brightens what is below it. */
export function glow(brush: Brush, x: number, y: number, radius: number, colour: string, strength = 1): void {
  // A canvas throws on a negative radius and ignores a negative alpha, which would show the light
  // at the caller's full alpha.
  if (strength <= 0 || radius <= 0) return;
  const gradient = brush.createRadialGradient(x, y, 0, x, y, radius);
  gradient.addColorStop(0, colour);
  gradient.addColorStop(0.45, `color-mix(in srgb, ${colour} 35%, transparent)`);
  gradient.addColorStop(1, 'transparent');
  brush.save();
  brush.globalCompositeOperation = 'screen';
  // Multiplied, not assigned, so that a fade set by the caller still applies.
  brush.globalAlpha *= strength;
  brush.fillStyle = gradient;
  brush.fillRect(x - radius, y - radius, radius * 2, radius * 2);
  brush.restore();
}

export function disc(brush: Brush, x: number, y: number, radiusX: number, radiusY = radiusX, rotation = 0): void {
  brush.beginPath();
  // Only lays the path; the caller fills or strokes it. Radii that shrink below 0 are drawn as 0,
  // because `ellipse` would throw.
  brush.ellipse(x, y, Math.max(0, radiusX), Math.max(0, radiusY), rotation, 0, turn);
}

export function box(brush: Brush, x: number, y: number, boxWidth: number, boxHeight: number, radius = 0): void {
  brush.beginPath();
  brush.roundRect(x, y, boxWidth, boxHeight, radius);
}

/** A neon tube: a bright line with a glow. */
export function neon(brush: Brush, colour: string, lineWidth: number, strength: number, trace: () => void): void {
  brush.save();
  brush.lineCap = 'round';
  brush.lineJoin = 'round';
  brush.globalAlpha *= strength;
  brush.strokeStyle = colour;
  brush.shadowColor = colour;
  for (const blur of [36, 14]) {
    brush.shadowBlur = blur;
    brush.lineWidth = lineWidth;
    // Runs three times in all, so `trace` must begin a new path itself, or earlier lines would be
    // stroked again.
    trace();
    brush.stroke();
  }
  // The core is drawn last and without a shadow, so it stays crisp on top of the halo.
  brush.shadowBlur = 0;
  brush.strokeStyle = `color-mix(in srgb, ${colour} 30%, white)`;
  brush.lineWidth = lineWidth * 0.45;
  trace();
  brush.stroke();
  brush.restore();
}

export function heartPath(brush: Brush, x: number, y: number, size: number): void {
  brush.beginPath();
  // Starts at the lower tip, climbs the left side to the notch and returns down the right. With
  // size 100, the tip is 90 below `y` and the notch 35 above.
  brush.moveTo(x, y + size * 0.9);
  brush.bezierCurveTo(x - size * 1.5, y - size * 0.1, x - size * 0.75, y - size * 1.1, x, y - size * 0.35);
  brush.bezierCurveTo(x + size * 0.75, y - size * 1.1, x + size * 1.5, y - size * 0.1, x, y + size * 0.9);
  brush.closePath();
}

/** Darker edges emphasise the middle, and keep the controls over the video legible. */
export function vignette(brush: Brush, strength = 0.55): void {
  // Clear within 288 pixels of a point slightly above the middle. The outer radius of about 634
  // exceeds the 551 from the middle to a corner, so even corners stay below full `strength`.
  const gradient = brush.createRadialGradient(
    width / 2,
    height * 0.45,
    height * 0.3,
    width / 2,
    height / 2,
    height * 0.66,
  );
  gradient.addColorStop(0, 'transparent');
  gradient.addColorStop(1, `rgb(4 2 14 / ${strength})`);
  brush.fillStyle = gradient;
  brush.fillRect(0, 0, width, height);
}
