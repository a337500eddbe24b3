/*
 * Paints a sea at night for one phase of the film, from back to front: the sky and what stands in
 * it, then the water, which covers the island's foot, then the boat and the shore. The horizon
 * constant joins sky, island and water, so they move together if it changes. Movement is worked
 * out from phase alone, without the picture before.
 */
import {
  type Brush,
  backdrop,
  disc,
  glow,
  mix,
  randomNumbers,
  swell,
  vertical,
  vignette,
  wave,
  width,
} from './brush.ts';

const horizon = 430;

/** Waves under a large moon, with a lighthouse and a small boat. */
export function moonSea(brush: Brush, phase: number): void {
  backdrop(brush, ['#050b26', '#0d2350', '#24508a', '#5f8fc0'], 0, horizon);
  drawStars(brush, phase);
  drawMoon(brush);
  drawIsland(brush, phase);
  drawSea(brush, phase);
  drawBoat(brush, phase);
  drawShore(brush, phase);
  vignette(brush, 0.45);
}

function drawStars(brush: Brush, phase: number): void {
  // Each star takes four numbers in this order: shift of the twinkle, x, y and size. The generator
  // starts anew in every call, so the stars keep their places between pictures.
  const random = randomNumbers(23);
  for (let star = 0; star < 70; star++) {
    const light = 0.3 + 0.6 * swell(phase, 1 + (star % 3), random());
    brush.fillStyle = `rgb(230 240 255 / ${light})`;
    disc(brush, random() * width, random() * 330, 0.7 + random() * 1.6);
    brush.fill();
  }
}

function drawMoon(brush: Brush): void {
  glow(brush, 340, 240, 320, '#bcd8ff', 0.75);
  const moon = brush.createRadialGradient(318, 212, 10, 340, 240, 92);
  moon.addColorStop(0, '#fffdf2');
  moon.addColorStop(1, '#dfe8f6');
  brush.fillStyle = moon;
  disc(brush, 340, 240, 88);
  brush.fill();
  brush.fillStyle = 'rgb(150 172 205 / 0.35)';
  for (const [x, y, radius] of [
    [312, 214, 17],
    [368, 258, 23],
    [330, 282, 11],
    [376, 206, 9],
  ] as const) {
    disc(brush, x, y, radius);
    brush.fill();
  }
}

function drawIsland(brush: Brush, phase: number): void {
  brush.fillStyle = '#0a1a3a';
  brush.beginPath();
  brush.moveTo(-10, horizon + 4);
  brush.bezierCurveTo(10, 372, 80, 362, 128, 384);
  brush.bezierCurveTo(160, 398, 180, 424, 214, horizon + 4);
  brush.fill();
  brush.fillStyle = vertical(brush, ['#e8eef8', '#7f93b8'], 290, 384);
  brush.beginPath();
  brush.moveTo(71, 384);
  brush.lineTo(78, 300);
  brush.lineTo(96, 300);
  brush.lineTo(103, 384);
  brush.fill();
  brush.fillStyle = '#c8434a';
  brush.fillRect(75, 330, 24, 15);
  brush.fillRect(76, 286, 22, 15);
  // The lamp turns twice during the film.
  const turn = wave(phase, 2);
  // The same wave, shifted and without its negative half, so it can only enlarge the glow beyond
  // radius 50 and never shrink it.
  const towardsUs = Math.max(0, wave(phase, 2, 0.25));
  brush.save();
  brush.globalCompositeOperation = 'screen';
  // The sign of turn picks the side: 0.5 ends the beam at x 297, -0.5 at x -123. At 0 both ends of
  // the gradient meet, and canvas paints nothing.
  const beam = brush.createLinearGradient(87, 293, 87 + turn * 420, 293);
  beam.addColorStop(0, 'rgb(255 236 170 / 0.75)');
  beam.addColorStop(1, 'rgb(255 236 170 / 0)');
  brush.fillStyle = beam;
  brush.beginPath();
  brush.moveTo(87, 290);
  brush.lineTo(87 + turn * 420, 255);
  brush.lineTo(87 + turn * 420, 335);
  brush.lineTo(87, 296);
  brush.fill();
  brush.restore();
  glow(brush, 87, 293, 50 + towardsUs * 70, '#ffe9a8', 0.7 + towardsUs * 0.3);
}

function drawSea(brush: Brush, phase: number): void {
  backdrop(brush, ['#3d6fa6', '#1a3f77', '#0b2350', '#081a3c'], horizon, 960);
  for (let line = 0; line < 30; line++) {
    const depth = line / 30;
    const y = horizon + 4 + depth ** 1.5 * 330;
    const length = mix(90, 250, depth) * (0.45 + 0.55 * swell(phase, 1 + (line % 2), line * 0.31));
    brush.fillStyle = `rgb(226 238 255 / ${0.75 - depth * 0.55})`;
    // 340 is also the x of the moon in drawMoon, so the reflection has to move with it.
    disc(brush, 340 + wave(phase, 1, line * 0.23) * mix(4, 26, depth), y, length / 2, 1.3 + depth * 2.8);
    brush.fill();
  }
  // Each row is filled down to the bottom, so nearer rows lie over farther ones. The opacity of
  // 0.6 lets the reflection shine through.
  for (let row = 0; row < 7; row++) {
    const depth = row / 7;
    const y = 500 + depth * 250;
    brush.fillStyle = `rgb(${mix(40, 12, depth)} ${mix(92, 42, depth)} ${mix(150, 88, depth)} / 0.6)`;
    brush.beginPath();
    brush.moveTo(0, 960);
    for (let x = 0; x <= width; x += 12) {
      const length = mix(90, 260, depth);
      // From phase 0 to 1 a row moves by exactly one wavelength, odd rows to the left and even
      // ones to the right, so the end of the film meets its start.
      const swellHeight = Math.sin((x / length + row * 0.37 + phase * (row % 2 ? 1 : -1)) * Math.PI * 2);
      brush.lineTo(x, y + swellHeight * mix(3, 11, depth));
    }
    brush.lineTo(width, 960);
    brush.fill();
  }
}

function drawBoat(brush: Brush, phase: number): void {
  brush.save();
  // Moving before turning makes the boat roll about its own origin instead of the canvas corner.
  brush.translate(398 + wave(phase, 1) * 7, 540 + wave(phase, 2, 0.2) * 4);
  brush.rotate(wave(phase, 2) * 0.05);
  brush.fillStyle = '#f5f2ea';
  brush.beginPath();
  brush.moveTo(2, -104);
  brush.quadraticCurveTo(64, -54, 58, -14);
  brush.lineTo(2, -14);
  brush.fill();
  brush.fillStyle = '#ffb59c';
  brush.beginPath();
  brush.moveTo(-5, -88);
  brush.quadraticCurveTo(-42, -46, -40, -14);
  brush.lineTo(-5, -14);
  brush.fill();
  brush.fillStyle = vertical(brush, ['#8c3f3a', '#3f1a22'], -10, 20);
  brush.beginPath();
  brush.moveTo(-62, -8);
  brush.lineTo(74, -8);
  brush.quadraticCurveTo(58, 22, 34, 22);
  brush.lineTo(-36, 22);
  brush.quadraticCurveTo(-56, 18, -62, -8);
  brush.fill();
  glow(brush, -2, -2, 62, '#ffc873', 0.8);
  brush.restore();
}

function drawShore(brush: Brush, phase: number): void {
  brush.fillStyle = vertical(brush, ['#4a5474', '#1d2440'], 800, 960);
  brush.beginPath();
  brush.moveTo(0, 850);
  brush.bezierCurveTo(160, 806, 380, 850, 540, 800);
  brush.lineTo(540, 960);
  brush.lineTo(0, 960);
  brush.fill();
  for (const wash of [0, 0.5]) {
    // The two lines of foam are half a film apart. At share 0.5 a line is 46 lower and at its most
    // opaque; at 0 it is invisible, which hides the restart.
    const share = (phase + wash) % 1;
    const reach = Math.sin(share * Math.PI) * 46;
    brush.strokeStyle = `rgb(235 245 255 / ${0.75 * Math.sin(share * Math.PI)})`;
    brush.lineWidth = 9;
    brush.lineCap = 'round';
    brush.beginPath();
    for (let x = -10; x <= width + 10; x += 15) {
      const edge = 846 - (x / width) * 34 + Math.sin(x / 46 + wash * 9) * 8 + Math.sin(x / 21) * 3;
      brush.lineTo(x, edge + reach - 16);
    }
    brush.stroke();
  }
}
