/*
 * Paints one frame of a looping neon race onto a canvas, with phase as the position in the loop.
 * neonRace is the entry point and works from back to front, so the order of its calls decides what
 * covers what. atDepth is the shared perspective: the road surface, its edge lights, its dashes
 * and the rival take their screen positions from it. drawCar serves both cars at different sizes.
 * The code keeps nothing between frames; movement comes from phase and scatter from fixed seeds.
 */
import {
  type Brush,
  backdrop,
  box,
  disc,
  glow,
  mix,
  neon,
  randomNumbers,
  swell,
  vertical,
  vignette,
  wave,
  width,
} from './brush.ts';
import { caio } from './people.ts';
import { drawPortrait } from './portrait.ts';

const horizon = 430;
const bottom = 960;

/** A racing game in a neon landscape, with the player's face in the corner. */
export function neonRace(brush: Brush, phase: number): void {
  backdrop(brush, ['#0a0730', '#3b0f6b', '#b02a86', '#ff8a5c'], 0, horizon);
  drawStars(brush, phase);
  drawSun(brush);
  drawMountains(brush);
  drawRoad(brush, phase);
  drawRival(brush, phase);
  // One value both shifts the car and leans it, so the lean follows the steering. A shift of 46
  // pixels gives 46 * 0.0012, about 0.055 radians or 3 degrees.
  const steer = wave(phase, 1) * 46;
  drawCar(brush, 270 + steer, 770, 1, '#ff3f8e', steer * 0.0012, phase);
  drawDisplay(brush, phase);
  drawPlayer(brush, phase);
  vignette(brush, 0.4);
}

function drawStars(brush: Brush, phase: number): void {
  // The same seed in each frame keeps every star in its place. The numbers are drawn in a set
  // order (twinkle offset, x, y, radius), so an extra draw inside the loop would move the stars
  // that follow.
  const random = randomNumbers(11);
  for (let star = 0; star < 46; star++) {
    brush.fillStyle = `rgb(255 240 255 / ${0.35 + 0.5 * swell(phase, 1 + (star % 3), random())})`;
    disc(brush, random() * width, random() * 250, 0.8 + random() * 1.5);
    brush.fill();
  }
}

function drawSun(brush: Brush): void {
  glow(brush, 270, 330, 340, '#ff5f8a', 0.75);
  // The clip trims the square of gradient to a disc, and the restore must come before the slits
  // and the rest of the scene, or they would be trimmed too. The disc reaches y 468, below the
  // horizon at 430, so the road has to be painted later to hide its foot.
  brush.save();
  disc(brush, 270, 330, 138);
  brush.clip();
  brush.fillStyle = vertical(brush, ['#fff06b', '#ff9d52', '#ff3f8e'], 192, 468);
  brush.fillRect(130, 190, 280, 280);
  brush.restore();
  for (let slit = 0; slit < 5; slit++) {
    brush.fillStyle = '#a22a82';
    brush.fillRect(130, 338 + slit * 20, 280, 3 + slit * 1.8);
  }
}

function drawMountains(brush: Brush): void {
  for (const [seed, colour, tall] of [
    [4, '#4b1a78', 120],
    [9, '#280f52', 78],
  ] as const) {
    const random = randomNumbers(seed);
    brush.fillStyle = colour;
    brush.beginPath();
    brush.moveTo(-10, horizon);
    for (let x = -10; x <= width + 60; x += 54) {
      // Lowers the ridge in front of the sun: the factor is 0.25 at x 270, about 0.72 at 130
      // pixels to either side, and close to 1 far out.
      const near = 1 - 0.75 * Math.exp(-(((x - 270) / 130) ** 2));
      brush.lineTo(x, horizon - tall * near * (0.5 + random() * 0.8));
      brush.lineTo(x + 27, horizon - tall * near * 0.35);
    }
    brush.lineTo(width + 60, horizon);
    brush.fill();
  }
}

/** `depth` is 0 at the horizon and 1 at the lower edge. */
function atDepth(depth: number, side: number): [number, number] {
  // A side of 0 is the middle of the road, and the spread grows from 7 to 400 pixels on the way
  // down. The road edge at side 0.62 therefore runs from x 274.34 at y 430 to x 518 at y 960.
  return [270 + side * mix(7, 400, depth), mix(horizon, bottom, depth)];
}

function drawRoad(brush: Brush, phase: number): void {
  backdrop(brush, ['#3c1163', '#140a38', '#0a0620'], horizon, bottom);
  brush.save();
  brush.lineWidth = 2;
  for (let line = -16; line <= 16; line++) {
    brush.strokeStyle = 'rgb(90 220 255 / 0.35)';
    brush.beginPath();
    brush.moveTo(270 + line * 14, horizon);
    brush.lineTo(270 + line * 190, bottom);
    brush.stroke();
  }
  for (let row = 0; row < 14; row++) {
    // The rows advance 28 places per loop, which is two full rounds of 14, so the last frame meets
    // the first. The power of 2.6 crowds them near the horizon: row 13 at phase 0.25 gets depth 6
    // / 14, about 0.43, and lands near y 489.
    const depth = ((row + phase * 28) % 14) / 14;
    const y = mix(horizon, bottom, depth ** 2.6);
    brush.strokeStyle = `rgb(90 220 255 / ${0.5 * depth})`;
    brush.beginPath();
    brush.moveTo(0, y);
    brush.lineTo(width, y);
    brush.stroke();
  }
  brush.fillStyle = vertical(brush, ['#35205c', '#171029'], horizon, bottom);
  brush.beginPath();
  for (const [depth, side] of [
    [0, -0.62],
    [0, 0.62],
    [1, 0.62],
    [1, -0.62],
  ] as const) {
    // On an empty path the first lineTo only sets the starting point, so no moveTo is needed. The
    // corners are listed in order around the shape; swapping two would make the outline cross
    // itself.
    brush.lineTo(...atDepth(depth, side));
  }
  brush.fill();
  for (const side of [-0.62, 0.62]) {
    neon(brush, '#ff4fb0', 5, 0.95, () => {
      brush.beginPath();
      brush.moveTo(...atDepth(0, side));
      brush.lineTo(...atDepth(1, side));
    });
  }
  for (let dash = 0; dash < 9; dash++) {
    const share = ((dash + phase * 18) % 9) / 9;
    // The far end of a dash trails its near end by 0.045 before the power is applied, so dashes
    // lengthen as they approach. At share 0.5 the dash spans about y 498 to 517. The clamp to 0
    // matters because a negative number to the power 2.6 is NaN.
    const [near, far] = [share ** 2.6, Math.max(0, share - 0.045) ** 2.6];
    brush.fillStyle = `rgb(255 236 170 / ${Math.min(1, share * 2)})`;
    for (const side of [-0.2, 0.2]) {
      brush.beginPath();
      brush.moveTo(...atDepth(far, side - 0.012));
      brush.lineTo(...atDepth(far, side + 0.012));
      brush.lineTo(...atDepth(near, side + 0.012));
      brush.lineTo(...atDepth(near, side - 0.012));
      brush.fill();
    }
  }
  brush.restore();
}

function drawRival(brush: Brush, phase: number): void {
  const depth = mix(0.1, 0.3, swell(phase, 1, 0.4));
  const [x, y] = atDepth(depth, wave(phase, 1, 0.3) * 0.36);
  // The size follows the depth, so the rival shrinks as it pulls away: depth 0.2 gives mix(0.14,
  // 0.42, 0.4), about 0.25 of the player's car.
  drawCar(brush, x, y, mix(0.14, 0.42, depth * 2), '#29d4ff', 0, phase);
}

function drawCar(brush: Brush, x: number, y: number, size: number, colour: string, tilt: number, phase: number): void {
  brush.save();
  // The shape below is drawn around its own origin, so position, size and tilt are set only here.
  // The shake is multiplied by size because the translation comes before the scaling, and a
  // distant car would otherwise rattle too much.
  brush.translate(x, y + wave(phase, 16) * 1.2 * size);
  brush.scale(size, size);
  brush.rotate(tilt);
  brush.fillStyle = 'rgb(0 0 0 / 0.5)';
  disc(brush, 0, 66, 128, 17);
  brush.fill();
  brush.fillStyle = '#0b0716';
  for (const side of [-1, 1]) {
    box(brush, side * 86 - 20, 24, 40, 46, 9);
    brush.fill();
  }
  brush.fillStyle = vertical(brush, [`color-mix(in srgb, ${colour} 70%, white)`, colour, '#2a0b2b'], -62, 62);
  brush.beginPath();
  brush.moveTo(-62, -22);
  brush.bezierCurveTo(-52, -74, 52, -74, 62, -22);
  brush.bezierCurveTo(108, -18, 116, 10, 112, 46);
  brush.lineTo(-112, 46);
  brush.bezierCurveTo(-116, 10, -108, -18, -62, -22);
  brush.fill();
  brush.fillStyle = vertical(brush, ['#2c1a57', '#120a2b'], -60, -18);
  brush.beginPath();
  brush.moveTo(-50, -22);
  brush.bezierCurveTo(-42, -60, 42, -60, 50, -22);
  brush.fill();
  brush.fillStyle = '#1a0d25';
  box(brush, -124, -34, 248, 11, 5);
  brush.fill();
  for (const side of [-1, 1]) {
    neon(brush, '#ff3b3b', 9, 1, () => {
      brush.beginPath();
      brush.moveTo(side * 54, 10);
      brush.lineTo(side * 96, 6);
    });
    glow(brush, side * 34, 56, 46 + 12 * swell(phase, 16), '#59c8ff', 0.9);
  }
  brush.restore();
}

function drawDisplay(brush: Brush, phase: number): void {
  const speed = Math.round(286 + wave(phase, 1, 0.1) * 17 + wave(phase, 3) * 4);
  brush.save();
  // With right alignment the x values are right edges, so a change in the width of the digits
  // moves their left side and leaves the gap before the unit alone.
  brush.textAlign = 'right';
  brush.fillStyle = 'white';
  brush.font = 'italic 800 50px Inter, "DejaVu Sans", sans-serif';
  brush.shadowColor = '#ff4fb0';
  brush.shadowBlur = 14;
  brush.fillText(String(speed), 452, 196);
  brush.font = 'italic 700 18px Inter, "DejaVu Sans", sans-serif';
  brush.fillText('km/h', 508, 196);
  brush.shadowBlur = 0;
  brush.fillStyle = 'rgb(255 255 255 / 0.2)';
  box(brush, 346, 212, 162, 9, 5);
  brush.fill();
  brush.fillStyle = '#41e8ff';
  box(brush, 346, 212, mix(60, 162, swell(phase, 1, 0.5)), 9, 5);
  brush.fill();
  brush.restore();
}

function drawPlayer(brush: Brush, phase: number): void {
  const [x, y, radius] = [112, 236, 82];
  brush.save();
  disc(brush, x, y, radius);
  // Keeps the backdrop and the portrait inside the round frame. The ring is drawn after the
  // restore, since the clip would cut off its outer half.
  brush.clip();
  backdrop(brush, ['#2d1566', '#6b2190'], y - radius, y + radius);
  brush.translate(x, y - 2);
  brush.scale(0.47, 0.47);
  drawPortrait(brush, caio, { talk: 1, sway: 1.3 }, phase);
  brush.restore();
  neon(brush, '#41e8ff', 5, 1, () => disc(brush, x, y, radius));
}
