/*
 * Draws any moment of the film from its time alone. `drawLaunchFrame` paints the sky, two ripples,
 * the mark and the name from back to front. No state passes from one frame to the next, so frames
 * can be drawn in any order. `part` turns a span of time into progress from 0 to 1, which the
 * easing functions then bend. The stars are made once, when the module loads.
 */
import { drawGlow, drawMark, restingTurn } from './app_icon.ts';

/** The launch film: a planet lights up, and its companion comes round and forms the app's logo. */

export const filmWidth = 720;
export const filmHeight = 1280;
/** Short, because the app becomes visible after the film. */
export const filmSeconds = 1.7;

const night = '#0B0913';
const markSize = 470;
const centre = { x: filmWidth / 2, y: 560 };

const stars = makeStars(70);

/**
 * Works in the film's own 720 × 1280 units. For another size, the caller scales the context first.
 */
export function drawLaunchFrame(context: CanvasRenderingContext2D, seconds: number): void {
  context.fillStyle = night;
  context.fillRect(0, 0, filmWidth, filmHeight);
  drawSky(context, seconds);
  drawRipple(context, seconds, 0);
  drawRipple(context, seconds, 0.95);

  // `turn` and `trail` both follow this value, so the companion and its trail stay in step.
  const journey = easeOut(part(seconds, 0.05, 1.15));
  context.save();
  context.translate(centre.x, centre.y);
  // Tilted at first, upright at the end.
  context.rotate(-0.5 * (1 - easeInOut(part(seconds, 0.25, 1.1))));
  // Puts the middle of the mark's unit square on `centre`, so that the rotation above turns the
  // mark about its own middle.
  context.translate(-markSize / 2, -markSize / 2);
  context.scale(markSize, markSize);
  // The span of `world` begins at -0.1, so the planet already has about 0.67 of its size at 0
  // seconds.
  drawMark(context, {
    turn: restingTurn - 1.3 * (1 - journey),
    trail: part(journey, 0.02, 0.9),
    openness: 0.2 + 0.8 * easeInOut(part(seconds, 0.25, 1.1)),
    world: overshoot(part(seconds, -0.1, 0.4)) * (1 + 0.05 * pulse(part(seconds, 0.95, 1.35))),
  });
  context.restore();
  drawName(context, seconds);
}

function drawSky(context: CanvasRenderingContext2D, seconds: number): void {
  const dawn = easeInOut(part(seconds, -0.1, 0.4));
  drawGlow(context, centre.x, centre.y, 620, `rgb(96 60 180 / ${34 * dawn}%)`);
  for (const star of stars) {
    const twinkle = 0.65 + 0.35 * Math.sin(seconds * star.pace + star.phase);
    context.fillStyle = `rgb(226 214 255 / ${star.light * twinkle * dawn * 100}%)`;
    context.beginPath();
    context.arc(centre.x + star.x, centre.y + star.y, star.size, 0, 2 * Math.PI);
    context.fill();
  }
}

function drawRipple(context: CanvasRenderingContext2D, seconds: number, start: number): void {
  const age = part(seconds, start, start + 1.1);
  // A ripple lives for 1.1 seconds. The second one would last until 2.05, so the film ends while
  // it is still fading.
  if (age <= 0 || age >= 1) return;
  context.strokeStyle = `rgb(174 140 255 / ${32 * (1 - age) ** 2}%)`;
  context.lineWidth = 1 + 7 * (1 - age);
  context.beginPath();
  context.arc(centre.x, centre.y, 70 + 270 * easeOut(age), 0, 2 * Math.PI);
  context.stroke();
}

function drawName(context: CanvasRenderingContext2D, seconds: number): void {
  const shown = easeOut(part(seconds, 0.7, 1.15));
  if (shown <= 0) return;
  context.save();
  context.globalAlpha = shown;
  // The page must have loaded this font before, because a canvas silently falls back to another
  // one.
  context.font = '600 76px OrvikInter';
  context.letterSpacing = `${-3 + 10 * (1 - shown)}px`;
  context.textAlign = 'center';
  context.fillStyle = '#F6F4FB';
  context.fillText('Orvik', centre.x, 912 + 22 * (1 - shown));
  context.font = '600 22px OrvikInter';
  context.letterSpacing = '9px';
  context.fillStyle = '#EE97D0';
  // The spacing also follows the last letter, which moves the visible word to the left by half of
  // 9 pixels. The added 5 make up for it.
  context.fillText('LIVE', centre.x + 5, 962 + 22 * (1 - shown));
  context.restore();
}

/** The progress of `value` between `from` and `to`, limited to 0 to 1. */
function part(value: number, from: number, to: number): number {
  return Math.min(1, Math.max(0, (value - from) / (to - from)));
}
const easeOut = (t: number) => 1 - (1 - t) ** 3;
const easeInOut = (t: number) => (t < 0.5 ? 4 * t ** 3 : 1 - (2 - 2 * t) ** 3 / 2);
/**
 * Goes beyond 1 before it settles: 0 at 0, about 1.07 at 0.6, and 1 at 1.
 */
const overshoot = (t: number) => 1 + 2.4 * (t - 1) ** 3 + 1.4 * (t - 1) ** 2;
const pulse = (t: number) => Math.sin(Math.PI * t);

function makeStars(count: number) {
  // A fixed seed, so that the stars are the same at every run.
  let seed = 20261230;
  // Each call advances `seed`, so adding, removing or moving a call below changes the whole sky.
  // `>>> 0` keeps the seed within 32 unsigned bits, and the result stays below 1.
  const random = () => {
    seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
    return seed / 2 ** 32;
  };
  return Array.from({ length: count }, () => ({
    x: (random() - 0.5) * filmWidth * 1.1,
    y: (random() - 0.5) * filmHeight * 1.1,
    size: 0.7 + 1.5 * random() ** 3,
    light: 0.25 + 0.65 * random(),
    pace: 1 + 3 * random(),
    phase: 6.28 * random(),
  }));
}
