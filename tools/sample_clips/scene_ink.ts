/*
 * Paints one frame of a looping film in which a brush paints four flowers on paper and the
 * painting then fades. The flowers table is the shared timetable: the stems, the petals and the
 * position of the brush are all worked out from its start times through grown, which keeps them in
 * step without stored state. inkFlowers layers desk, paper, painting, palette and hand, and
 * confines the fade and the clip to the painting.
 */
import { type Brush, backdrop, box, disc, glow, mix, randomNumbers, vertical, vignette, wave, width } from './brush.ts';

/**
 * The entries must stay sorted by from, because tip walks them in order and stops at the first one
 * that is not finished. The last flower ends at 0.62 + 0.17 = 0.79, before the fade starts at
 * 0.86.
 */
const flowers = [
  { x: 196, y: 316, size: 84, colour: '#e8486f', from: 0.06 },
  { x: 352, y: 410, size: 72, colour: '#ff9340', from: 0.26 },
  { x: 222, y: 548, size: 66, colour: '#8a5cf0', from: 0.46 },
  { x: 352, y: 610, size: 52, colour: '#2f9fd0', from: 0.62 },
];
const dries = 0.86;
const petals = 7;

/**
 * A sheet of paper from above. Four flowers are painted on it, and then water washes them away, so that the film can
 * loop.
 */
export function inkFlowers(brush: Brush, phase: number): void {
  drawDesk(brush);
  drawPaper(brush);
  // Full strength up to 0.86, then a straight fall: 0.5 at phase 0.93 and 0 at phase 1, which
  // matches the blank sheet at phase 0.
  const fade = phase > dries ? 1 - (phase - dries) / (1 - dries) : 1;
  brush.save();
  // The same rectangle as the sheet in drawPaper, so that paint cannot run over its edge. Change
  // both together.
  box(brush, 72, 150, 400, 610, 6);
  brush.clip();
  brush.globalAlpha = fade;
  drawStems(brush, phase);
  for (const flower of flowers) drawFlower(brush, flower, grown(phase, flower.from));
  brush.restore();
  drawPalette(brush);
  drawHand(brush, phase);
  vignette(brush, 0.42);
}

function grown(phase: number, from: number): number {
  // A flower takes 0.17 of the film. With a start of 0.06, phase 0.145 gives 0.5; earlier phases
  // are held at 0 and later ones at 1. tip adds the same 0.17 to find the end of a flower, so the
  // two numbers must agree.
  return Math.min(1, Math.max(0, (phase - from) / 0.17));
}

function drawDesk(brush: Brush): void {
  backdrop(brush, ['#dcc7b0', '#c9ad90', '#b18e70']);
  const random = randomNumbers(8);
  for (let vein = 0; vein < 15; vein++) {
    brush.strokeStyle = `rgb(120 78 44 / ${0.08 + random() * 0.1})`;
    brush.lineWidth = 2 + random() * 5;
    const y = random() * 960;
    brush.beginPath();
    brush.moveTo(0, y);
    brush.bezierCurveTo(180, y + 26, 360, y - 24, width, y + 14);
    brush.stroke();
  }
  glow(brush, 60, 40, 620, '#fff0d2', 0.6);
}

function drawPaper(brush: Brush): void {
  brush.save();
  brush.shadowColor = 'rgb(70 36 10 / 0.5)';
  brush.shadowBlur = 34;
  brush.shadowOffsetX = 9;
  brush.shadowOffsetY = 15;
  brush.fillStyle = vertical(brush, ['#fffdf8', '#f6efe4'], 150, 760);
  box(brush, 72, 150, 400, 610, 6);
  brush.fill();
  brush.restore();
  brush.fillStyle = 'rgb(240 205 120 / 0.75)';
  for (const [x, y, turn] of [
    [72, 150, -0.7],
    [472, 150, 0.7],
  ] as const) {
    // Each strip of tape needs its own save and restore, or the second would inherit the position
    // and turn of the first.
    brush.save();
    brush.translate(x, y);
    brush.rotate(turn);
    brush.fillRect(-34, -11, 68, 22);
    brush.restore();
  }
}

function drawStems(brush: Brush, phase: number): void {
  brush.lineCap = 'round';
  for (const { x, y, size, from } of flowers) {
    // A stem starts 0.05 ahead of its flower, so it is already on its way up when the first petal
    // opens.
    const share = grown(phase, from - 0.05);
    if (share === 0) continue;
    brush.strokeStyle = '#4d8f5e';
    brush.lineWidth = 7;
    brush.beginPath();
    // Draws the stem as up to 20 short pieces and stops at the grown share: at 0.5 the last point
    // is step 10, halfway up. The power of 1.7 keeps the stem near the common foot at x 276 at
    // first and bends it outwards higher up.
    for (let step = 0; step <= 20 * share; step++) {
      const at = step / 20;
      brush.lineTo(mix(276, x, at ** 1.7), mix(742, y + size * 0.2, at));
    }
    brush.stroke();
    brush.fillStyle = 'rgb(96 168 108 / 0.8)';
    const leaf = grown(phase, from + 0.02);
    disc(brush, mix(276, x, 0.4) + 20, mix(742, y, 0.58), 27 * leaf, 11 * leaf, -0.6);
    brush.fill();
  }
}

function drawFlower(brush: Brush, { x, y, size, colour }: (typeof flowers)[number], share: number): void {
  if (share === 0) return;
  for (let petal = 0; petal < petals; petal++) {
    // Opens the petals one after another, each over an eighth of the share. At share 0.3125 the
    // product is 2.5, so two petals are open, the third is half open and the rest are skipped. The
    // last is full at 0.875.
    const open = Math.min(1, Math.max(0, share * (petals + 1) - petal));
    if (open === 0) continue;
    const angle = (petal / petals) * Math.PI * 2 - Math.PI / 2;
    brush.save();
    brush.translate(x, y);
    brush.rotate(angle);
    // The gradient is made after the turn, in the petal's own coordinates, so the colour runs
    // outwards in the same way on each petal.
    const wet = brush.createRadialGradient(size * 0.3, 0, 2, size * 0.55, 0, size * 0.62);
    wet.addColorStop(0, `color-mix(in srgb, ${colour} 88%, #40104a)`);
    wet.addColorStop(0.7, `color-mix(in srgb, ${colour} 62%, transparent)`);
    wet.addColorStop(1, `color-mix(in srgb, ${colour} 42%, transparent)`);
    brush.fillStyle = wet;
    brush.beginPath();
    brush.moveTo(4, 0);
    brush.bezierCurveTo(size * 0.4 * open, -size * 0.52 * open, size * open, -size * 0.36 * open, size * open, 0);
    brush.bezierCurveTo(size * open, size * 0.36 * open, size * 0.4 * open, size * 0.52 * open, 4, 0);
    brush.fill();
    brush.restore();
  }
  brush.fillStyle = '#ffcf4a';
  disc(brush, x, y, size * 0.17 * share);
  brush.fill();
}

function drawPalette(brush: Brush): void {
  const paints = ['#e8486f', '#ff9340', '#ffcf4a', '#4d8f5e', '#2f9fd0', '#8a5cf0'];
  brush.save();
  brush.shadowColor = 'rgb(70 36 10 / 0.5)';
  brush.shadowBlur = 20;
  brush.shadowOffsetY = 9;
  brush.fillStyle = '#fffaf2';
  box(brush, 26, 806, 330, 112, 26);
  brush.fill();
  brush.restore();
  for (const [index, paint] of paints.entries()) {
    brush.fillStyle = `color-mix(in srgb, ${paint} 78%, white)`;
    disc(brush, 62 + index * 51, 862, 21);
    brush.fill();
    brush.fillStyle = paint;
    disc(brush, 60 + index * 51, 865, 14, 12);
    brush.fill();
  }
}

/** The position of the brush: at the flower that is being painted, or on the way to the next one. */
function tip(phase: number): [number, number] {
  const rest: [number, number] = [420, 800];
  let last = { at: 0, place: rest };
  for (const { x, y, size, from } of flowers) {
    const share = grown(phase, from);
    // Reaching this line means the earlier flowers are finished, so last.at is not after phase and
    // from is later than both. The share therefore stays between 0 and 1 without a clamp, and the
    // divisor is not 0.
    if (phase < from) return between(last.place, [x, y - size * 0.4], (phase - last.at) / (from - last.at));
    if (share < 1) {
      // Matches the timing in drawFlower: petal 2 starts to open at share 2 / 8, and the factor 8
      // / 7 turns that into 2 / 7 of a circle, the direction of that petal.
      const angle = share * Math.PI * 2 * ((petals + 1) / petals) - Math.PI / 2;
      return [x + Math.cos(angle) * size * 0.6, y + Math.sin(angle) * size * 0.6];
    }
    last = { at: from + 0.17, place: [x, y - size * 0.4] };
  }
  // The brush is back at rest by 0.97 and the clamp holds it there. Phase 0 also starts at rest,
  // so the loop closes without a jump.
  return between(last.place, rest, Math.min(1, (phase - last.at) / (0.97 - last.at)));
}

function between(from: [number, number], to: [number, number], share: number): [number, number] {
  // Eases the move so that it starts and ends slowly: a share of 0.25 becomes about 0.16, while 0,
  // 0.5 and 1 stay as they are.
  const soft = share * share * (3 - 2 * share);
  return [mix(from[0], to[0], soft), mix(from[1], to[1], soft)];
}

function drawHand(brush: Brush, phase: number): void {
  const [x, y] = tip(phase);
  brush.save();
  // The tip of the bristles is the origin, so the tremble turns the brush about the point that
  // touches the paper and the tip stays where tip placed it.
  brush.translate(x, y);
  brush.rotate(-0.72 + wave(phase, 9) * 0.03);
  brush.shadowColor = 'rgb(60 30 10 / 0.5)';
  brush.shadowBlur = 15;
  brush.shadowOffsetX = 12;
  brush.shadowOffsetY = 12;
  brush.fillStyle = '#3a241a';
  brush.beginPath();
  brush.moveTo(0, 0);
  brush.quadraticCurveTo(11, 19, 8, 40);
  brush.lineTo(-8, 40);
  brush.quadraticCurveTo(-11, 19, 0, 0);
  brush.fill();
  brush.fillStyle = '#d9b45a';
  brush.fillRect(-8.5, 38, 17, 27);
  const handle = brush.createLinearGradient(-9, 0, 9, 0);
  handle.addColorStop(0, '#d6405e');
  handle.addColorStop(0.4, '#ff8ba0');
  handle.addColorStop(1, '#8f1f3a');
  brush.fillStyle = handle;
  brush.beginPath();
  brush.moveTo(-9, 64);
  brush.lineTo(9, 64);
  brush.lineTo(4, 420);
  brush.lineTo(-4, 420);
  brush.fill();
  brush.restore();
}
