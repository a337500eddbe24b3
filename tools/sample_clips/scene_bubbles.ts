/*
 * Draws one frame of a bubble shooter from phase alone, with four shots sharing the film equally.
 * Within a shot, share runs from 0 to 1: the ball leaves at 0.2 and arrives at 0.55, and the
 * cannon turns to the next target between 0.6 and 0.95. aim, drawShot, drawWall, drawCannon and
 * drawScore repeat these moments as separate numbers, so a change to the timing must reach all of
 * them. bubbleGame paints from back to front, with the cannon after the flying ball.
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

const columns = 9;
const rows = 9;
const size = width / columns;
/**
 * Indexes 0 to 3 are also the colours of the shots. The fifth appears only on bubbles outside
 * their groups.
 */
const colours = ['#ff5d8f', '#ffb703', '#3ddc97', '#38b6ff', '#a06bff'];
const top = 150;
const cannon = { x: 270, y: 846 };
const shots = 4;

/** A bubble game. Each shot bursts a group of bubbles, which grows back before the film restarts. */
export function bubbleGame(brush: Brush, phase: number): void {
  backdrop(brush, ['#4c2fb8', '#6f6bf0', '#6fd0ff', '#c9f6ff']);
  drawClouds(brush, phase);
  brush.fillStyle = 'rgb(255 255 255 / 0.14)';
  brush.fillRect(0, top - 4, width, rows * size * 0.87 + 14);
  drawWall(brush, phase);
  drawShot(brush, phase);
  drawCannon(brush, phase);
  drawScore(brush, phase);
  vignette(brush, 0.28);
}

function target(shot: number): { column: number; row: number } {
  return [
    { column: 2, row: 8 },
    { column: 6, row: 8 },
    { column: 4, row: 8 },
    { column: 7, row: 8 },
  ][shot]!;
}

function place(column: number, row: number): [number, number] {
  // Odd rows shift by half a bubble and rows lie 0.87 of a size apart, close to half the root of
  // 3, so neighbours in the packing touch at a distance of about 1.
  return [(column + 0.5 + (row % 2 ? 0.5 : 0)) * size, top + (row + 0.5) * size * 0.87];
}

function colourAt(column: number, row: number): string {
  // A radius of 1.9 takes in the second neighbours at about 1.73 but not those at 2. Where groups
  // overlap, the earlier shot gives the colour.
  for (let shot = 0; shot < shots; shot++) if (distance(shot, column, row) < 1.9) return colours[shot]!;
  // The seed depends on the cell and not on phase, so a bubble keeps its colour from frame to
  // frame.
  return colours[Math.floor(randomNumbers(column * 31 + row * 7 + 5)() * colours.length)]!;
}

function distance(shot: number, column: number, row: number): number {
  const [x, y] = place(column, row);
  const [targetX, targetY] = place(target(shot).column, target(shot).row);
  return Math.hypot(x - targetX, y - targetY) / size;
}

function drawWall(brush: Brush, phase: number): void {
  for (let row = 0; row < rows; row++) {
    // Shifted rows hold one bubble less, or the last would stick out by half.
    for (let column = 0; column < columns - (row % 2); column++) {
      const [x, y] = place(column, row);
      const sway = wave(phase, 1, column * 0.08 + row * 0.05) * 1.5;
      let share = 1;
      for (let shot = 0; shot < shots; shot++) {
        const away = distance(shot, column, row);
        if (away >= 1.9) continue;
        // Counts the film time since the burst, going round the loop. Shot 1 lands at 1.55 / 4 =
        // 0.3875, and a bubble one size away follows 0.012 later, so the burst spreads outwards.
        // Adding 2 keeps the left side positive, as % keeps the sign.
        const since = (phase - (shot + 0.55) / shots - away * 0.012 + 2) % 1;
        // The group bursts at once and grows back during the next shots.
        share = since < 0.5 ? 0 : Math.min(1, (since - 0.5) / 0.08);
        if (since < 0.06) drawBurst(brush, x, y, since / 0.06, colours[shot]!);
      }
      drawBubble(brush, x + sway, y, (size / 2 - 1.5) * share, colourAt(column, row));
    }
  }
}

function drawBubble(brush: Brush, x: number, y: number, radius: number, colour: string): void {
  // Leaves out bubbles that have burst or have barely begun to grow.
  if (radius <= 1) return;
  const ball = brush.createRadialGradient(x - radius * 0.35, y - radius * 0.4, radius * 0.1, x, y, radius);
  ball.addColorStop(0, `color-mix(in srgb, ${colour} 35%, white)`);
  ball.addColorStop(0.45, colour);
  ball.addColorStop(1, `color-mix(in srgb, ${colour} 68%, #1d0c5a)`);
  brush.fillStyle = ball;
  disc(brush, x, y, radius);
  brush.fill();
  brush.fillStyle = 'rgb(255 255 255 / 0.75)';
  disc(brush, x - radius * 0.36, y - radius * 0.46, radius * 0.24, radius * 0.14, -0.6);
  brush.fill();
}

function drawBurst(brush: Brush, x: number, y: number, share: number, colour: string): void {
  brush.save();
  brush.globalAlpha = 1 - share;
  brush.strokeStyle = 'white';
  brush.lineWidth = 5 * (1 - share);
  disc(brush, x, y, size * (0.4 + share * 0.6));
  brush.stroke();
  for (let drop = 0; drop < 7; drop++) {
    // Adding x turns the pattern by a different amount for each column, so neighbouring bursts do
    // not look alike.
    const angle = (drop / 7) * Math.PI * 2 + x;
    const away = size * (0.3 + share * 1.1);
    brush.fillStyle = drop % 2 ? 'white' : colour;
    disc(brush, x + Math.cos(angle) * away, y + Math.sin(angle) * away, 6 * (1 - share) + 1);
    brush.fill();
  }
  brush.restore();
}

function aim(phase: number): { shot: number; share: number; angle: number } {
  // The modulo maps phase 1 back to shot 0, and below it lets the last shot turn towards the
  // first, which closes the loop.
  const shot = Math.floor(phase * shots) % shots;
  const share = (phase * shots) % 1;
  const angleOf = (which: number) => {
    const [x, y] = place(target(which % shots).column, target(which % shots).row + 1);
    // Angle 0 points straight up and positive angles lean right, matching the rotation in
    // drawCannon and the sine and cosine in drawShot.
    return Math.atan2(x - cannon.x, cannon.y - y);
  };
  const turn = Math.min(1, Math.max(0, (share - 0.6) / 0.35));
  // Eases the turn in and out. At share 0.775 turn is 0.5 and the cannon is halfway.
  return { shot, share, angle: mix(angleOf(shot), angleOf(shot + 1), turn * turn * (3 - 2 * turn)) };
}

function drawShot(brush: Brush, phase: number): void {
  const { shot, share, angle } = aim(phase);
  const [x, y] = place(target(shot).column, target(shot).row);
  brush.fillStyle = 'rgb(255 255 255 / 0.65)';
  for (let dot = 1; dot < 7; dot++) {
    // The dots creep forward by one gap of 27 and jump back, where each takes the place of the
    // next one.
    const away = 70 + dot * 27 + ((phase * 8) % 1) * 27;
    disc(brush, cannon.x + Math.sin(angle) * away, cannon.y - Math.cos(angle) * away, 4.5 - dot * 0.4);
    brush.fill();
  }
  const flight = (share - 0.2) / 0.35;
  if (flight > 0 && flight < 1) {
    drawBubble(brush, mix(cannon.x, x, flight), mix(cannon.y, y, flight), size / 2, colours[shot]!);
  }
}

function drawCannon(brush: Brush, phase: number): void {
  const { shot, share, angle } = aim(phase);
  brush.fillStyle = vertical(brush, ['#8f7bff', '#3a1f96'], 860, 960);
  disc(brush, cannon.x, 992, 250, 106);
  brush.fill();
  brush.save();
  brush.translate(cannon.x, cannon.y);
  brush.rotate(angle);
  brush.fillStyle = vertical(brush, ['#ffe08a', '#ff8f3f'], -70, 30);
  box(brush, -33, -66, 66, 96, 20);
  brush.fill();
  brush.restore();
  // Until the ball leaves, the cannon holds the current colour. Then the next one grows in from
  // 0.2 to 0.4, reaching half size at 0.3.
  const next = share < 0.2 ? shot : (shot + 1) % shots;
  drawBubble(brush, cannon.x, cannon.y, 31 * (share > 0.2 && share < 0.4 ? (share - 0.2) * 5 : 1), colours[next]!);
  drawBubble(brush, cannon.x + 96, cannon.y + 46, 20, colours[(next + 1) % shots]!);
}

function drawClouds(brush: Brush, phase: number): void {
  brush.fillStyle = 'rgb(255 255 255 / 0.5)';
  for (const [x, y, large] of [
    [90, 700, 1],
    [450, 740, 0.8],
    [300, 660, 0.55],
  ] as const) {
    const drift = x + wave(phase, 1, large) * 12;
    for (const [aside, radius] of [
      [-44, 28],
      [0, 42],
      [46, 31],
    ] as const) {
      disc(brush, drift + aside * large, y, radius * 1.3 * large, radius * large);
      brush.fill();
    }
  }
}

function drawScore(brush: Brush, phase: number): void {
  brush.save();
  brush.fillStyle = 'rgb(40 16 120 / 0.6)';
  box(brush, 300, 88, 222, 46, 23);
  brush.fill();
  brush.fillStyle = 'white';
  brush.font = '800 27px Inter, "DejaVu Sans", sans-serif';
  brush.textAlign = 'right';
  // Adding 0.45 makes the score rise at share 0.55, when the ball lands: 48,200 at first and
  // 49,600 after the fourth. The cap holds phase 1 at the final score.
  const points = 48_200 + Math.floor(Math.min(0.999, phase) * shots + 0.45) * 350;
  brush.fillText(points.toLocaleString('pt-BR'), 504, 121);
  glow(brush, 326, 111, 26, '#ffe27a', 0.7 + 0.3 * swell(phase, 4));
  brush.fillStyle = '#ffd23f';
  brush.beginPath();
  for (let point = 0; point < 10; point++) {
    const radius = point % 2 ? 6 : 14;
    // Starts at the top, and the alternating radii of 14 and 6 make a star with five tips.
    const angle = (point / 10) * Math.PI * 2 - Math.PI / 2;
    brush.lineTo(326 + Math.cos(angle) * radius, 111 + Math.sin(angle) * radius);
  }
  brush.fill();
  brush.restore();
}
