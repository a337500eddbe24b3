/*
 * Paints one frame of a looping concert scene: light beams and a pulsing ring behind a singing
 * portrait, then equaliser bars, a microphone and sparks in front. musicStage sets that order, and
 * the portrait must come between the ring and the microphone. The rhythm is drawn from phase
 * alone, not from any sound: beat gives the ring its pulse, while the rays and bars mix waves of
 * different speeds.
 */
import { type Brush, backdrop, box, disc, glow, mix, swell, vertical, vignette, wave, width } from './brush.ts';
import { luana } from './people.ts';
import { drawPortrait } from './portrait.ts';

const bars = 21;

/** A singer in front of light beams and an equaliser. */
export function musicStage(brush: Brush, phase: number): void {
  backdrop(brush, ['#0c0628', '#27105a', '#5a1a7a', '#12082c']);
  drawBeams(brush, phase);
  drawRing(brush, phase);

  brush.save();
  brush.translate(270, 490);
  brush.scale(1.06, 1.06);
  drawPortrait(brush, luana, { talk: 0, sway: 1.4, singing: true }, phase);
  brush.restore();
  drawBars(brush, phase);
  drawMicrophone(brush, phase);
  drawSparks(brush, phase);
  vignette(brush, 0.5);
}

/** The film lasts eight beats. */
function beat(phase: number): number {
  // Jumps to 1 on each beat and falls away quickly: halfway to the next one, at phase 0.0625, it
  // is down to 0.25.
  return (1 - ((phase * 8) % 1)) ** 2;
}

function drawBeams(brush: Brush, phase: number): void {
  brush.save();
  // Screen blending adds light, so crossing beams brighten each other instead of covering. The
  // restore returns to normal painting and full opacity.
  brush.globalCompositeOperation = 'screen';
  const colours = ['#ff3fa4', '#7a5cff', '#2fd6ff', '#ff8a3d'];
  for (const [index, colour] of colours.entries()) {
    const x = 60 + index * 140;
    const swing = wave(phase, index % 2 ? 2 : 1, index * 0.21) * 170;
    const beam = brush.createLinearGradient(x, -30, x + swing, 760);
    beam.addColorStop(0, colour);
    beam.addColorStop(1, 'transparent');
    brush.fillStyle = beam;
    brush.globalAlpha = 0.34;
    brush.beginPath();
    brush.moveTo(x - 8, -30);
    brush.lineTo(x + 8, -30);
    brush.lineTo(x + swing + 105, 820);
    brush.lineTo(x + swing - 105, 820);
    brush.fill();
  }
  brush.restore();
}

function drawRing(brush: Brush, phase: number): void {
  const pulse = beat(phase);
  glow(brush, 270, 400, 370, '#b14cff', 0.5 + pulse * 0.25);
  brush.save();
  brush.translate(270, 400);
  brush.lineCap = 'round';
  const rays = 72;
  for (let ray = 0; ray < rays; ray++) {
    const angle = (ray / rays) * Math.PI * 2;
    // Gives rays that mirror each other the same value: rays 18 and 54 both get 0.25. The upper
    // and lower halves therefore match, and the hue, which runs from 185 at the left to 325 at the
    // right, meets without a seam.
    const mirrored = Math.abs(ray - rays / 2) / rays;
    const level = swell(phase, 8, mirrored * 5) * 0.5 + swell(phase, 5, mirrored * 9) * 0.5;
    const inner = 212 + pulse * 7;
    const outer = inner + 10 + level * 44;
    brush.strokeStyle = `hsl(${mix(185, 325, mirrored * 2)} 95% 66%)`;
    brush.lineWidth = 6;
    brush.beginPath();
    brush.moveTo(Math.cos(angle) * inner, Math.sin(angle) * inner);
    brush.lineTo(Math.cos(angle) * outer, Math.sin(angle) * outer);
    brush.stroke();
  }
  brush.restore();
}

function drawBars(brush: Brush, phase: number): void {
  const gap = width / bars;
  for (let bar = 0; bar < bars; bar++) {
    const place = Math.abs(bar - bars / 2) / bars;
    const level = 0.25 + 0.45 * swell(phase, 8, bar * 0.37) + 0.3 * swell(phase, 13, bar * 0.71);
    // The outer bars can grow taller than the middle ones, which leaves the singer in view: at
    // full level the first bar reaches 215 pixels and a middle one about 96.
    const barHeight = level * (90 + place * 250);
    brush.fillStyle = vertical(brush, ['#3df0ff', '#8a5bff', '#ff3f9e'], 960 - barHeight, 960);
    brush.globalAlpha = 0.85;
    // The extra 10 pixels push the rounded lower corners below the edge of the picture at 960.
    box(brush, bar * gap + 3, 960 - barHeight, gap - 6, barHeight + 10, 7);
    brush.fill();
  }
  // This function has no save and restore, so the opacity is put back by hand; the microphone
  // would be see-through otherwise.
  brush.globalAlpha = 1;
}

function drawMicrophone(brush: Brush, phase: number): void {
  const sway = wave(phase, 1) * 6;
  brush.save();
  brush.translate(300 + sway, 640);
  brush.rotate(-0.32);
  brush.fillStyle = vertical(brush, ['#3a3350', '#120d20'], 40, 330);
  box(brush, -15, 44, 30, 330, 13);
  brush.fill();
  brush.fillStyle = '#ff4fa3';
  brush.fillRect(-17, 48, 34, 8);
  const grille = brush.createRadialGradient(-12, -8, 4, 0, 8, 46);
  grille.addColorStop(0, '#f6f2ff');
  grille.addColorStop(0.5, '#9a90bd');
  grille.addColorStop(1, '#37304f');
  brush.fillStyle = grille;
  disc(brush, 0, 8, 36, 41);
  brush.fill();
  // Clips to the disc that was just filled, which is still the current path. Starting another path
  // between the two calls would change the clip and let the mesh lines leave the grille.
  brush.clip();
  brush.strokeStyle = 'rgb(20 12 40 / 0.35)';
  brush.lineWidth = 2;
  for (let line = -5; line < 6; line++) {
    brush.beginPath();
    brush.moveTo(-45, line * 9);
    brush.lineTo(45, line * 9 + 14);
    brush.moveTo(line * 9, -45);
    brush.lineTo(line * 9 - 10, 60);
    brush.stroke();
  }
  brush.restore();
}

function drawSparks(brush: Brush, phase: number): void {
  for (let spark = 0; spark < 12; spark++) {
    const share = (phase * 2 + spark / 12) % 1;
    // Multiplying by 97 and wrapping at 480 scatters neighbouring sparks without random numbers:
    // spark 4 starts from x 418 and spark 5 from x 35.
    const x = 30 + ((spark * 97) % 480) + wave(phase, 2, spark * 0.3) * 14;
    const colour = spark % 2 ? '#ff7ac8' : '#7af1ff';
    glow(brush, x, 930 - share * 760, 13, colour, Math.sin(share * Math.PI) * 0.9);
  }
}
