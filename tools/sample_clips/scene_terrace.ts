/*
 * Paints a sunset behind a talking person for one phase of the film. The sun comes before the
 * hills and the water, which cover whatever reaches below their edges, and the railing and lights
 * come before the portrait, so they hang behind it. Hills, houses and water meet at the waterline
 * constant. Movement depends on phase alone, and the houses come from a fixed seed.
 */
import {
  type Brush,
  backdrop,
  box,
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
import { priya } from './people.ts';
import { drawPortrait } from './portrait.ts';

const waterline = 470;

/** A roof terrace at sunset, with strings of lights and birds. */
export function terrace(brush: Brush, phase: number): void {
  backdrop(brush, ['#3c2a72', '#a4457e', '#ff7a59', '#ffc46b', '#ffe3a1'], 0, 560);
  drawClouds(brush, phase);
  disc(brush, 372, 380, 62);
  brush.fillStyle = '#fff3c4';
  brush.fill();
  glow(brush, 372, 380, 330, '#ffcf7a', 0.9);
  drawHills(brush);
  drawWater(brush, phase);
  drawBirds(brush, phase);
  drawRailing(brush);
  drawLights(brush, phase);

  brush.save();
  brush.translate(248, 500);
  brush.scale(1.06, 1.06);
  drawPortrait(brush, priya, { talk: 1, sway: 1.1 }, phase);
  // Stays inside the transform of the portrait, so the flower keeps its place and size relative to
  // the person.
  drawFlower(brush, phase);
  brush.restore();
  glow(brush, 420, 420, 380, '#ffb36b', 0.2);
  vignette(brush, 0.4);
}

function drawClouds(brush: Brush, phase: number): void {
  brush.save();
  // Blur and opacity last until restore, or they would reach the hills and birds too. Where the
  // two discs of a cloud overlap, 0.6 over 0.6 gives an opacity of 0.84 before the blur.
  brush.filter = 'blur(9px)';
  for (const [x, y, size, colour] of [
    [90, 130, 92, '#c65a86'],
    [420, 92, 118, '#b04f86'],
    [250, 236, 104, '#ff9a75'],
    [40, 320, 90, '#ffb07a'],
  ] as const) {
    brush.fillStyle = colour;
    brush.globalAlpha = 0.6;
    const drift = wave(phase, 1, x / 540) * 9;
    disc(brush, x + drift, y, size, size * 0.14);
    brush.fill();
    disc(brush, x + drift + size * 0.4, y - 10, size * 0.55, size * 0.13);
    brush.fill();
  }
  brush.restore();
}

function drawHills(brush: Brush): void {
  brush.fillStyle = '#7c3a72';
  brush.beginPath();
  brush.moveTo(0, waterline);
  brush.bezierCurveTo(20, 380, 60, 330, 104, 328);
  brush.bezierCurveTo(150, 330, 160, 430, 230, 440);
  brush.bezierCurveTo(330, 452, 430, 420, 540, 410);
  brush.lineTo(540, waterline);
  brush.fill();
  const random = randomNumbers(17);
  for (let x = 0; x < width; x += 17) {
    const tall = 16 + random() * 34;
    brush.fillStyle = '#4d2461';
    brush.fillRect(x, waterline - tall, 15, tall);
    for (let light = 0; light < 3; light++) {
      if (random() < 0.5) continue;
      brush.fillStyle = '#ffd98a';
      // Keeps the light inside its house: even at the least height of 16, it ends at most 14 below
      // the roof.
      brush.fillRect(x + 3 + random() * 8, waterline - tall + 4 + random() * (tall - 10), 3, 4);
    }
  }
}

function drawWater(brush: Brush, phase: number): void {
  backdrop(brush, ['#ff9a6b', '#b04c7c', '#4a2564'], waterline, 720);
  for (let line = 0; line < 16; line++) {
    const depth = line / 16;
    const y = waterline + 5 + depth ** 1.4 * 220;
    const length = mix(64, 190, depth) * (0.6 + 0.4 * swell(phase, 2, line * 0.29));
    brush.fillStyle = `rgb(255 236 180 / ${0.75 - depth * 0.5})`;
    // 372 is also the x of the sun in terrace, so the reflection has to move with it.
    box(brush, 372 - length / 2 + wave(phase, 1, line * 0.37) * 9, y, length, 2 + depth * 3, 3);
    brush.fill();
  }
}

function drawBirds(brush: Brush, phase: number): void {
  brush.strokeStyle = '#4d2461';
  brush.lineWidth = 3;
  brush.lineCap = 'round';
  for (let bird = 0; bird < 4; bird++) {
    const x = 80 + bird * 38 + wave(phase, 1, bird * 0.05) * 34;
    // A quarter of a cycle away from x, so each bird circles on a flat ellipse instead of sliding
    // along a line.
    const y = 196 - (bird % 2) * 22 + wave(phase, 1, 0.25 + bird * 0.05) * 16;
    const flap = wave(phase, 9, bird * 0.23) * 6;
    brush.beginPath();
    brush.moveTo(x - 13, y - flap);
    brush.quadraticCurveTo(x - 5, y - 5, x, y);
    brush.quadraticCurveTo(x + 5, y - 5, x + 13, y - flap);
    brush.stroke();
  }
}

function drawRailing(brush: Brush): void {
  brush.fillStyle = vertical(brush, ['#3a1d4a', '#1d0e2c'], 640, 960);
  brush.fillRect(0, 700, width, 260);
  brush.fillStyle = '#2a1438';
  box(brush, -10, 604, 560, 15, 7);
  brush.fill();
  for (let post = 0; post < 12; post++) brush.fillRect(8 + post * 48, 610, 7, 100);
}

function drawLights(brush: Brush, phase: number): void {
  for (const [from, to, sag] of [
    [70, 26, 92],
    [16, 128, 76],
  ] as const) {
    const sway = wave(phase, 1, from / 90) * 5;
    // The factor 4 * share * (1 - share) is 0 at the ends and 1 in the middle, where the first
    // string hangs at 48 + 92 = 140 before swaying. The sway fades towards the ends too, which
    // keeps them fixed.
    const at = (share: number): [number, number] => [
      share * width,
      mix(from, to, share) + sag * 4 * share * (1 - share) + sway * Math.sin(share * Math.PI),
    ];
    brush.strokeStyle = '#2a1438';
    brush.lineWidth = 2.5;
    brush.beginPath();
    for (let step = 0; step <= 24; step++) brush.lineTo(...at(step / 24));
    brush.stroke();
    for (let bulb = 0; bulb < 8; bulb++) {
      // Half steps keep the bulbs off the edges, with shares from 0.0625 to 0.9375. Using the same
      // curve as the cord keeps them on it while it sways.
      const [x, y] = at((bulb + 0.5) / 8);
      const light = 0.75 + 0.25 * swell(phase, 1 + (bulb % 3), bulb * 0.3);
      glow(brush, x, y + 11, 44, '#ffd98a', light);
      disc(brush, x, y + 11, 7, 9);
      brush.fillStyle = '#fff4d2';
      brush.fill();
    }
  }
}

function drawFlower(brush: Brush, phase: number): void {
  // 1.1 is also the sway that terrace passes to drawPortrait.
  const lean = wave(phase, 1) * 1.1;
  brush.save();
  brush.translate(80 + lean * 11, -84 + lean * 4);
  for (let petal = 0; petal < 6; petal++) {
    const angle = (petal / 6) * Math.PI * 2;
    brush.fillStyle = petal % 2 ? '#ff6f91' : '#ff8fa8';
    // The last argument turns the petal, so that its long side points outwards. It reaches from 1
    // to 29 off the centre, and the disc painted last covers the inner ends.
    disc(brush, Math.cos(angle) * 15, Math.sin(angle) * 15, 14, 10, angle);
    brush.fill();
  }
  disc(brush, 0, 0, 8);
  brush.fillStyle = '#ffe08a';
  brush.fill();
  brush.restore();
}
