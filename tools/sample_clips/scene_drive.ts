/*
 * Draws one frame of a night drive seen from the driver's seat, working from the far distance to
 * the dashboard. Road markings, cars and lanterns share the perspective of spot, which turns a
 * depth from 0 at the horizon to 1 close by into a place on screen. Anything that travels goes
 * through a whole number of rounds while phase runs from 0 to 1, so the end joins the start. The
 * cockpit comes after the road and rain because it hides their lower parts.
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

const horizon = 400;
const dashboard = 740;
const vanishing = 285;

/** A drive through a city at night, with lights that reflect on the wet road. */
export function nightDrive(brush: Brush, phase: number): void {
  backdrop(brush, ['#070a1f', '#14173f', '#3a2560', '#7a3a68'], 0, horizon);
  drawSkyline(brush, phase);
  drawStreet(brush, phase);
  drawTraffic(brush, phase);
  drawLanterns(brush, phase);
  drawRain(brush, phase);
  drawCockpit(brush, phase);
  vignette(brush, 0.5);
}

function drawSkyline(brush: Brush, phase: number): void {
  // The fixed seed repeats the same city in each frame. Numbers are used up in drawing order, so
  // one extra call would change all towers and windows after it.
  const random = randomNumbers(41);
  for (const layer of [0, 1]) {
    for (let x = -20; x < width + 20; ) {
      const towerWidth = 34 + random() * 42;
      // Peaks at 1 above the vanishing point and fades to the sides. It lowers front towers there
      // by up to 75 percent and back ones by 35, opening a gap where the road ends.
      const nearMiddle = Math.exp(-(((x + towerWidth / 2 - vanishing) / 120) ** 2));
      const tall = (layer ? 210 : 130) * (0.6 + random() * 0.8) * (1 - nearMiddle * (layer ? 0.75 : 0.35));
      brush.fillStyle = layer ? '#0e0c28' : '#241a4a';
      brush.fillRect(x, horizon - tall, towerWidth, tall);
      // The test of layer leaves the distant towers without windows.
      for (let row = horizon - tall + 9; layer && row < horizon - 8; row += 13) {
        for (let column = x + 5; column < x + towerWidth - 7; column += 10) {
          if (random() < 0.5) continue;
          brush.fillStyle = random() < 0.8 ? 'rgb(255 202 128 / 0.8)' : 'rgb(130 220 255 / 0.8)';
          brush.fillRect(column, row, 5, 6);
        }
      }
      // The loop header has no step, so this line moves on to the next tower and ends the loop.
      x += towerWidth + 4;
    }
  }
  glow(brush, vanishing, horizon, 260, '#ff8a6b', 0.55);
  for (const [x, y, colour, turn] of [
    [70, 214, '#ff4fa8', 0],
    [468, 180, '#35e0ff', 0.4],
  ] as const) {
    const light = 0.8 + 0.2 * swell(phase, 3, turn);
    glow(brush, x, y, 120, colour, 0.7 * light);
    brush.fillStyle = colour;
    brush.globalAlpha = light;
    box(brush, x - 11, y - 50, 22, 100, 7);
    brush.fill();
    brush.globalAlpha = 1;
  }
}

function spot(depth: number, side: number): [number, number] {
  // Side is the distance from the middle of the road, negative to the left. Depth 0.5 with side
  // -0.78 gives x 285 - 0.78 * 262, about 81, and y 600. Depth 1 reaches y 800, under the edge of
  // the dashboard.
  return [vanishing + side * mix(4, 520, depth), mix(horizon, dashboard + 60, depth)];
}

function drawStreet(brush: Brush, phase: number): void {
  backdrop(brush, ['#3b2650', '#191634', '#0c0d22'], horizon, 960);
  brush.save();
  brush.filter = 'blur(7px)';
  const reflections = ['#ff6f61', '#ffd27a', '#ff4fa8', '#35e0ff', '#ffb35c', '#8f7bff'];
  for (const [index, colour] of reflections.entries()) {
    const x = 24 + index * 98 + wave(phase, 2, index * 0.3) * 5;
    const shine = brush.createLinearGradient(0, horizon, 0, dashboard);
    shine.addColorStop(0, colour);
    shine.addColorStop(1, 'transparent');
    // Each streak shimmers with its own shift, so they do not all brighten together.
    brush.globalAlpha = 0.3 + 0.12 * swell(phase, 3, index * 0.27);
    brush.fillStyle = shine;
    brush.fillRect(x - 13, horizon, 26, dashboard - horizon);
  }
  brush.restore();
  for (let dash = 0; dash < 7; dash++) {
    // Phase adds 14 steps over 7 dashes, exactly two rounds. With any number that is not a
    // multiple of 7, the dashes would jump at the restart.
    const share = ((dash + phase * 14) % 7) / 7;
    // The power crowds the dashes towards the horizon and speeds them up as they come near: share
    // 0.5 becomes a depth of about 0.15. The lower limit of 0 matters because a negative base with
    // a fractional power gives NaN.
    const [near, far] = [share ** 2.7, Math.max(0, share - 0.07) ** 2.7];
    // Dashes fade in from nothing at the horizon, which hides their return to the start.
    brush.fillStyle = `rgb(255 250 235 / ${Math.min(0.9, share * 1.6)})`;
    for (const side of [-0.36, 0.3]) {
      brush.beginPath();
      brush.moveTo(...spot(far, side - 0.008));
      brush.lineTo(...spot(far, side + 0.008));
      brush.lineTo(...spot(near, side + 0.012));
      brush.lineTo(...spot(near, side - 0.012));
      brush.fill();
    }
  }
}

function drawTraffic(brush: Brush, phase: number): void {
  for (const [start, side] of [
    [0, -0.78],
    [0.37, -0.62],
    [0.7, -0.78],
  ] as const) {
    // Two rounds per film, cubed so that a car lingers far away and then rushes past: halfway
    // through its round the depth is only 0.125.
    const depth = ((phase * 2 + start) % 1) ** 3;
    const [x, y] = spot(depth, side);
    const size = mix(3, 30, depth);
    for (const lamp of [-1, 1]) {
      glow(brush, x + lamp * size * 1.7, y - size, size * 5, '#fff1cf', Math.min(1, depth * 8 + 0.2));
    }
  }
  // The cars ahead keep almost the same distance. The farther one is listed first, so the nearer
  // one covers it.
  for (const [depth, side, shift] of [
    [0.07, 0.42, 0.4],
    [0.2, 0.03, 0],
  ] as const) {
    const [x, y] = spot(depth + wave(phase, 1, shift) * 0.018, side);
    // Uses the same swaying depth as the position above, so a car grows as it comes down the road.
    const size = 170 * (depth + wave(phase, 1, shift) * 0.018) + 12;
    brush.fillStyle = '#0c0a1c';
    box(brush, x - size, y - size * 1.25, size * 2, size * 1.3, size * 0.35);
    brush.fill();
    for (const lamp of [-1, 1]) {
      glow(brush, x + lamp * size * 0.75, y - size * 0.45, size * 1.6, '#ff2d3d', 1);
      brush.fillStyle = '#ff6a6a';
      box(brush, x + lamp * size * 0.75 - size * 0.2, y - size * 0.52, size * 0.4, size * 0.16, 3);
      brush.fill();
    }
  }
}

function drawLanterns(brush: Brush, phase: number): void {
  for (let lantern = 0; lantern < 6; lantern++) {
    // 12 steps over 6 lanterns again make two full rounds.
    const share = ((lantern + phase * 12) % 6) / 6;
    const depth = share ** 3.2;
    for (const side of [-1, 1]) {
      const [x, foot] = spot(depth, side * 1.02);
      // The pole grows from 16 to 900 units, so close lanterns reach out of the top of the
      // picture.
      const top = foot - mix(16, 900, depth);
      brush.strokeStyle = '#131029';
      brush.lineWidth = mix(1, 15, depth);
      brush.beginPath();
      brush.moveTo(x, foot);
      brush.lineTo(x, top);
      // Subtracting side bends the arm towards the road on both sides. The glow below repeats this
      // offset to sit at its end.
      brush.lineTo(x - side * mix(4, 190, depth), top - mix(1, 20, depth));
      brush.stroke();
      glow(brush, x - side * mix(4, 190, depth), top, mix(12, 260, depth), '#ffc069', Math.min(1, 0.4 + share));
    }
  }
}

/** Drops on the windscreen reflect the street lights. */
function drawRain(brush: Brush, phase: number): void {
  const random = randomNumbers(19);
  for (let drop = 0; drop < 54; drop++) {
    const x = random() * width;
    const start = random();
    // Every ninth drop, six of the 54, runs down the glass. The others stay where they are.
    const runs = drop % 9 === 0;
    // A running drop makes one trip per film from its own starting height. Resting drops end 30
    // units above the dashboard line.
    const y = runs ? ((start + phase) % 1) * dashboard : start * (dashboard - 30);
    // Each drop takes three random numbers whether it runs or not, so the kind of one drop does
    // not disturb the next.
    const size = 2.2 + random() * (runs ? 4 : 4.5);
    const drops = brush.createRadialGradient(x - size * 0.3, y - size * 0.4, 0, x, y, size);
    drops.addColorStop(0, 'rgb(255 240 220 / 0.75)');
    drops.addColorStop(0.6, 'rgb(190 170 255 / 0.22)');
    drops.addColorStop(1, 'rgb(20 14 50 / 0.4)');
    brush.fillStyle = drops;
    disc(brush, x, y, size, size * (runs ? 1.7 : 1.15));
    brush.fill();
  }
}

function drawCockpit(brush: Brush, phase: number): void {
  brush.fillStyle = vertical(brush, ['#211c3a', '#0d0b1c', '#07060f'], dashboard - 30, 960);
  brush.beginPath();
  brush.moveTo(0, dashboard);
  brush.bezierCurveTo(140, dashboard - 44, 400, dashboard - 44, 540, dashboard + 6);
  brush.lineTo(540, 960);
  brush.lineTo(0, 960);
  brush.fill();
  brush.strokeStyle = 'rgb(255 150 190 / 0.4)';
  brush.lineWidth = 2.5;
  brush.beginPath();
  // Repeats the upper edge on its own, since stroking the filled shape would also outline its
  // sides.
  brush.moveTo(0, dashboard);
  brush.bezierCurveTo(140, dashboard - 44, 400, dashboard - 44, 540, dashboard + 6);
  brush.stroke();
  // The light of passing street lamps moves over the dashboard.
  for (const shift of [0, 0.5]) {
    // Six rounds per film, with the two lights half a round apart. The sine below is 0 at both
    // ends, so the jump back to the left stays unseen.
    const sweep = (phase * 6 + shift) % 1;
    glow(brush, mix(-80, 620, sweep), dashboard + 40, 190, '#ffb45e', 0.3 * Math.sin(sweep * Math.PI));
  }
  drawInstruments(brush, phase);
  drawWheel(brush, phase);
  drawScreen(brush, phase);
}

function drawInstruments(brush: Brush, phase: number): void {
  for (const [x, hue, share] of [
    [104, 190, 0.55 + 0.06 * wave(phase, 1)],
    [228, 325, 0.4 + 0.16 * swell(phase, 2, 0.2)],
  ] as const) {
    glow(brush, x, 812, 90, `hsl(${hue} 95% 60%)`, 0.35);
    brush.lineCap = 'round';
    brush.lineWidth = 7;
    brush.strokeStyle = 'rgb(255 255 255 / 0.12)';
    brush.beginPath();
    brush.arc(x, 812, 45, Math.PI * 0.8, Math.PI * 2.2);
    brush.stroke();
    brush.strokeStyle = `hsl(${hue} 95% 64%)`;
    brush.beginPath();
    // A full dial spans 1.4 half turns and leaves a gap at the bottom. A share of 0.55 ends the
    // arc at 1.57.
    brush.arc(x, 812, 45, Math.PI * 0.8, Math.PI * (0.8 + 1.4 * share));
    brush.stroke();
  }
}

function drawWheel(brush: Brush, phase: number): void {
  brush.save();
  // The hub lies below y 960, where the cockpit fill ends, so mainly the upper rim shows, up to
  // about y 801.
  brush.translate(168, 990);
  // A turning circle looks still, so the movement shows only in the highlight and the crossbar.
  brush.rotate(wave(phase, 1) * 0.07 + wave(phase, 2, 0.3) * 0.03);
  brush.lineWidth = 34;
  brush.strokeStyle = '#141024';
  disc(brush, 0, 0, 172);
  brush.stroke();
  brush.lineWidth = 3;
  brush.strokeStyle = 'rgb(180 160 255 / 0.45)';
  brush.beginPath();
  brush.arc(0, 0, 186, Math.PI * 1.1, Math.PI * 1.8);
  brush.stroke();
  brush.fillStyle = '#17122b';
  box(brush, -160, -30, 320, 44, 20);
  brush.fill();
  disc(brush, 0, 0, 56);
  brush.fill();
  brush.restore();
}

/** The car's music display. */
function drawScreen(brush: Brush, phase: number): void {
  brush.fillStyle = '#0a0916';
  box(brush, 356, 768, 160, 116, 14);
  brush.fill();
  brush.strokeStyle = 'rgb(255 255 255 / 0.14)';
  brush.lineWidth = 2;
  brush.stroke();
  glow(brush, 436, 826, 110, '#7a5cff', 0.3);
  for (let bar = 0; bar < 11; bar++) {
    const level = 12 + 42 * swell(phase, 8, bar * 0.31) * swell(phase, 5, bar * 0.17);
    brush.fillStyle = `hsl(${mix(190, 320, bar / 10)} 95% 66%)`;
    // Subtracting level from the top keeps the foot of each bar at 842 while it grows upwards.
    box(brush, 374 + bar * 11.5, 842 - level, 7.5, level, 3);
    brush.fill();
  }
  brush.fillStyle = 'rgb(255 255 255 / 0.2)';
  box(brush, 374, 858, 124, 5, 3);
  brush.fill();
  brush.fillStyle = 'white';
  // The width follows swell and not phase itself, which would make the bar snap back at the
  // restart.
  box(brush, 374, 858, mix(20, 110, swell(phase, 1, 0.75)), 5, 3);
  brush.fill();
}
