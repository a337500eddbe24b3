/*
 * Paints a singer behind a piano for one phase, the position in the film from 0 to just below 1.
 * pianoBar works from back to front, so the order of its calls decides what covers what. Only the
 * portrait gets a transform of its own; the rest uses canvas coordinates. The code here keeps
 * nothing between calls: all movement comes from phase.
 */
import {
  type Brush,
  backdrop,
  box,
  disc,
  glow,
  randomNumbers,
  swell,
  vertical,
  vignette,
  wave,
  width,
} from './brush.ts';
import { kenji } from './people.ts';
import { drawPortrait } from './portrait.ts';

/**
 * White keys across the width. The lists in isPressed and the gaps skipped in drawPiano rely on
 * indices 0 to 11.
 */
const keys = 12;

/** A small bar at night with candles, smoke, and piano keys that light up with the melody. */
export function pianoBar(brush: Brush, phase: number): void {
  backdrop(brush, ['#0d1a22', '#16353a', '#3b2a20', '#150d0b']);
  drawCurtain(brush, phase);
  drawSpotlight(brush, phase);
  drawBottles(brush, phase);
  brush.save();
  brush.translate(270, 452);
  brush.scale(1.02, 1.02);
  drawPortrait(brush, kenji, { talk: 0, sway: 1.6, singing: true }, phase);
  brush.restore();
  // Follows the portrait because the piano, from y 694 down, hides its lower part. The candles
  // overlap the piano's upper edge and come later still.
  drawPiano(brush, phase);
  drawCandle(brush, 66, 662, phase, 0);
  drawCandle(brush, 478, 662, phase, 0.4);
  drawNotes(brush, phase);
  vignette(brush, 0.6);
}

function drawCurtain(brush: Brush, phase: number): void {
  for (let fold = 0; fold < 13; fold++) {
    const x = fold * 44 - 14 + wave(phase, 1, fold * 0.11) * 3;
    const cloth = brush.createLinearGradient(x, 0, x + 46, 0);
    cloth.addColorStop(0, '#0c2a2d');
    cloth.addColorStop(0.45, '#1f6661');
    cloth.addColorStop(1, '#0a2226');
    brush.fillStyle = cloth;
    brush.fillRect(x, 0, 46, 700);
  }
}

function drawSpotlight(brush: Brush, phase: number): void {
  const light = brush.createLinearGradient(270, -40, 270, 760);
  light.addColorStop(0, 'rgb(255 214 140 / 0.6)');
  light.addColorStop(1, 'rgb(255 190 110 / 0)');
  brush.save();
  brush.globalCompositeOperation = 'screen';
  brush.filter = 'blur(12px)';
  brush.fillStyle = light;
  brush.beginPath();
  brush.moveTo(240, -40);
  brush.lineTo(300, -40);
  brush.lineTo(510 + wave(phase, 1) * 12, 800);
  brush.lineTo(30 + wave(phase, 1) * 12, 800);
  brush.fill();
  brush.restore();
  glow(brush, 270, 360, 330, '#ffb45e', 0.4);
}

function drawBottles(brush: Brush, phase: number): void {
  // Each bottle draws three numbers in a fixed order: height, colour and shift of its glint. An
  // extra draw would change every bottle after it.
  const random = randomNumbers(12);
  for (const side of [0, 1]) {
    const left = side ? 408 : 8;
    brush.fillStyle = '#2b1710';
    brush.fillRect(left - 8, 330, 140, 9);
    for (let bottle = 0; bottle < 5; bottle++) {
      const x = left + bottle * 25;
      const tall = 62 + random() * 32;
      const colour = ['#d98a3a', '#3fa37a', '#b3473f', '#d9b45a', '#4a7fa8'][Math.floor(random() * 5)]!;
      brush.fillStyle = vertical(brush, [colour, `color-mix(in srgb, ${colour} 35%, black)`], 330 - tall, 330);
      box(brush, x, 330 - tall * 0.66, 19, tall * 0.66, 4);
      brush.fill();
      box(brush, x + 6, 330 - tall, 7, tall * 0.4, 2);
      brush.fill();
      glow(brush, x + 6, 330 - tall * 0.5, 15, 'white', 0.25 + 0.25 * swell(phase, 2, random()));
    }
  }
}

function drawPiano(brush: Brush, phase: number): void {
  brush.fillStyle = vertical(brush, ['#3d2418', '#150b08'], 690, 800);
  box(brush, -20, 694, 580, 92, 12);
  brush.fill();
  brush.fillStyle = 'rgb(255 205 140 / 0.4)';
  brush.fillRect(0, 697, width, 2.5);
  const keyWidth = width / keys;
  for (let key = 0; key < keys; key++) {
    const pressed = isPressed(phase, key);
    brush.fillStyle = vertical(brush, pressed ? ['#ffe2a6', '#ffb45e'] : ['#fffaf0', '#d8cdbb'], 770, 960);
    box(brush, key * keyWidth + 1.5, 774 + (pressed ? 7 : 0), keyWidth - 3, 200, 6);
    brush.fill();
    if (pressed) glow(brush, (key + 0.5) * keyWidth, 800, 80, '#ffc46b', 0.7);
  }
  // A second pass, because a black key straddles two white ones and the right one would otherwise
  // cover half of it. With key 0 as C, the gaps after 2, 6 and 9 are E–F, B–C and E–F, which have
  // no black key.
  for (let key = 0; key < keys; key++) {
    if ([2, 6, 9].includes(key)) continue;
    brush.fillStyle = vertical(brush, ['#3a3340', '#0c0910'], 774, 880);
    box(brush, (key + 1) * keyWidth - 13, 774, 26, 106, 5);
    brush.fill();
  }
}

/** Two hands press one key each, and move every half beat. */
function isPressed(phase: number, key: number): boolean {
  // Phase 0.3 gives 4.8, so step 4: low[2] is key 0 and high[4] is key 11. Phase has to stay below
  // 1, since step 16 finds no key in either list.
  const step = Math.floor(phase * 16);
  const low = [1, 3, 0, 2, 1, 4, 2, 3];
  const high = [8, 10, 9, 7, 11, 9, 8, 6, 7, 9, 10, 8, 9, 7, 6, 8];
  // Both hands lift for the last 18% of a step, so the low key, which lasts two steps, is visibly
  // struck twice.
  const held = (phase * 16) % 1 < 0.82;
  return held && (key === low[Math.floor(step / 2)] || key === high[step]);
}

function drawCandle(brush: Brush, x: number, y: number, phase: number, shift: number): void {
  const flicker = 0.85 + 0.1 * wave(phase, 7, shift) + 0.05 * wave(phase, 13, shift);
  glow(brush, x, y - 30, 170, '#ffab4a', 0.8 * flicker);
  brush.fillStyle = vertical(brush, ['#fff1d6', '#d9a066'], y - 6, y + 40);
  box(brush, x - 13, y - 4, 26, 42, 5);
  brush.fill();
  brush.fillStyle = '#fff3b8';
  brush.beginPath();
  brush.moveTo(x, y - 40 * flicker);
  brush.quadraticCurveTo(x + 12, y - 14, x, y - 7);
  brush.quadraticCurveTo(x - 12, y - 14, x, y - 40 * flicker);
  brush.fill();
}

function drawNotes(brush: Brush, phase: number): void {
  for (let note = 0; note < 5; note++) {
    // The notes are a fifth of a cycle apart: at phase 0.75, note 2 has share 0.15 and y 650.
    const share = (phase + note / 5) % 1;
    const x = 60 + ((note * 173) % 430) + wave(phase, 2, note * 0.3) * 16;
    const y = 740 - share * 600;
    brush.save();
    // Zero at both ends of the climb, which hides the jump from y 140 back to 740.
    brush.globalAlpha = Math.sin(share * Math.PI) * 0.65;
    brush.strokeStyle = '#ffdf9e';
    brush.fillStyle = '#ffdf9e';
    brush.lineWidth = 3.5;
    disc(brush, x, y, 9, 7, -0.4);
    brush.fill();
    brush.beginPath();
    brush.moveTo(x + 8, y - 2);
    brush.lineTo(x + 8, y - 36);
    brush.quadraticCurveTo(x + 22, y - 30, x + 20, y - 16);
    brush.stroke();
    brush.restore();
  }
}
