/*
 * Paints two rooms, each with a talking person, for one phase of the film. Both scenes put the
 * wall and furniture down first and the portrait over them, and share the plant and the dust,
 * which take a side or a colour to suit the room. Random layouts start from fixed seeds in every
 * call, so only what depends on phase moves between pictures.
 */
import {
  type Brush,
  backdrop,
  box,
  disc,
  glow,
  heartPath,
  height,
  neon,
  randomNumbers,
  swell,
  vertical,
  vignette,
  wave,
  width,
} from './brush.ts';
import { bia, davi } from './people.ts';
import { drawPortrait } from './portrait.ts';

/** A person talks in a living room, with city lights behind the window. */
export function livingRoom(brush: Brush, phase: number): void {
  backdrop(brush, ['#2b1440', '#4a1d56', '#6d2a58', '#2c1238']);
  drawWindow(brush, 300, 90, 200, 330, phase);
  neon(brush, '#ff5fa8', 9, 0.86 + 0.14 * swell(phase, 3), () => heartPath(brush, 112, 210, 52));
  // Takes the same swell as the neon heart, so the sign and its halo brighten together.
  glow(brush, 112, 210, 260, '#ff4f9a', 0.42 + 0.06 * swell(phase, 3));
  drawPlant(brush, 56, 640, 1, phase);
  drawLamp(brush, 486, 590, phase);
  drawDust(brush, phase, '#ffd9b0');

  brush.save();
  brush.translate(270, 470);
  brush.scale(1.12, 1.12);
  drawPortrait(brush, bia, { talk: 1, sway: 1 }, phase);
  brush.restore();
  glow(brush, 270, 420, 330, '#ffb48a', 0.1);
  vignette(brush);
}

/** A desk with a lamp, books and a screen. */
export function studyCorner(brush: Brush, phase: number): void {
  backdrop(brush, ['#0d1b35', '#14395a', '#1b4a63', '#0b1a2e']);
  drawShelves(brush);
  glow(brush, 430, 190, 300, '#46c8ff', 0.4 + 0.08 * swell(phase, 2));
  neon(brush, '#5fe0ff', 7, 0.9, () => {
    brush.beginPath();
    brush.roundRect(372, 120, 124, 84, 24);
    brush.moveTo(404, 204);
    brush.lineTo(396, 232);
    brush.lineTo(430, 204);
  });
  for (const dot of [0, 1, 2]) {
    // Without the negative half a dot rests at radius 6 until its turn, and the growing shift
    // makes the three swell one after another.
    disc(brush, 410 + dot * 24, 162, 6 + 2 * Math.max(0, wave(phase, 4, -dot * 0.12)));
    brush.fillStyle = '#e8fbff';
    brush.fill();
  }
  drawPlant(brush, 494, 640, -1, phase);
  drawDust(brush, phase, '#bfeaff');
  brush.save();
  brush.translate(262, 480);
  brush.scale(1.12, 1.12);
  drawPortrait(brush, davi, { talk: 0.9, sway: 0.8 }, phase);
  brush.restore();
  vignette(brush);
}

function drawWindow(
  brush: Brush,
  x: number,
  y: number,
  windowWidth: number,
  windowHeight: number,
  phase: number,
): void {
  brush.save();
  box(brush, x, y, windowWidth, windowHeight, 18);
  // The towers run past the window and are cut off here. The clip has to end before the frame is
  // stroked, or the outer half of its line would be lost.
  brush.clip();
  backdrop(brush, ['#141238', '#3a2268', '#c2557f', '#ff9d76'], y, y + windowHeight);
  const random = randomNumbers(7);
  for (let tower = 0; tower < 9; tower++) {
    const towerWidth = 22 + random() * 26;
    const top = y + windowHeight * (0.42 + random() * 0.35);
    const left = x + tower * 24 - 8;
    brush.fillStyle = `rgb(${22 + random() * 16} ${14 + random() * 12} 52)`;
    brush.fillRect(left, top, towerWidth, windowHeight);
    for (let row = top + 10; row < y + windowHeight; row += 15) {
      for (let column = left + 5; column < left + towerWidth - 6; column += 10) {
        // The number of draws depends on earlier draws and never on phase, so the same windows are
        // lit in every picture. About 45% stay dark, and about 12% of the others flicker.
        if (random() < 0.45) continue;
        const flicker = random() < 0.12 ? swell(phase, 1 + Math.floor(random() * 2), random()) : 1;
        brush.fillStyle = `rgb(255 ${190 + random() * 50} 130 / ${0.85 * flicker})`;
        brush.fillRect(column, row, 5, 7);
      }
    }
  }
  disc(brush, x + windowWidth * 0.7, y + 62, 24);
  brush.fillStyle = '#ffe9c9';
  brush.fill();
  glow(brush, x + windowWidth * 0.7, y + 62, 110, '#ffd9a0', 0.6);
  brush.restore();
  brush.strokeStyle = '#1d0d2c';
  brush.lineWidth = 12;
  // restore doesn't bring back an earlier path, so the outline has to be built again.
  box(brush, x, y, windowWidth, windowHeight, 18);
  brush.stroke();
  brush.lineWidth = 7;
  brush.beginPath();
  brush.moveTo(x + windowWidth / 2, y);
  brush.lineTo(x + windowWidth / 2, y + windowHeight);
  brush.stroke();
}

function drawPlant(brush: Brush, x: number, y: number, side: number, phase: number): void {
  for (let leaf = 0; leaf < 9; leaf++) {
    // The leaves fan out around leaf 4: leaf 0 turns by -1.08 radians and is 138 long, leaf 4 is
    // 210. A side of 1 tips the plant to the right and -1 to the left, towards the middle in both
    // rooms.
    const lean = (leaf - 4) * 0.27 + wave(phase, 1, leaf * 0.09) * 0.035 + side * 0.08;
    const length = 210 - Math.abs(leaf - 4) * 18;
    brush.save();
    brush.translate(x, y);
    brush.rotate(lean);
    brush.fillStyle = vertical(brush, leaf % 2 ? ['#55b487', '#1c5a4c'] : ['#3f9a7c', '#154a44'], -length, 0);
    brush.beginPath();
    brush.moveTo(0, 0);
    brush.bezierCurveTo(-34, -length * 0.4, -22, -length * 0.85, 0, -length);
    brush.bezierCurveTo(22, -length * 0.85, 34, -length * 0.4, 0, 0);
    brush.fill();
    brush.restore();
  }
}

function drawLamp(brush: Brush, x: number, y: number, phase: number): void {
  glow(brush, x, y - 40, 260, '#ffb45e', 0.75 + 0.04 * wave(phase, 2));
  brush.fillStyle = vertical(brush, ['#fff0cf', '#ffbe6b'], y - 90, y);
  brush.beginPath();
  brush.moveTo(x - 30, y - 90);
  brush.lineTo(x + 30, y - 90);
  brush.lineTo(x + 52, y);
  brush.lineTo(x - 52, y);
  brush.fill();
  brush.fillStyle = '#3a1f35';
  // Takes the height of the whole picture, so that the stand passes the bottom edge wherever y
  // lies.
  brush.fillRect(x - 5, y, 10, height);
}

function drawShelves(brush: Brush): void {
  const random = randomNumbers(21);
  const colours = ['#c8553d', '#f28f3b', '#588b8b', '#ffd5c2', '#3d5a80', '#98c1d9', '#ee6c4d'];
  for (const shelf of [250, 420]) {
    // The body moves x on, because the step depends on the book. It is at least 18, so the loop
    // ends.
    for (let x = 14; x < 330; ) {
      const bookWidth = 15 + random() * 17;
      const bookHeight = 76 + random() * 46;
      brush.fillStyle = `color-mix(in srgb, ${colours[Math.floor(random() * colours.length)]} 62%, #0c1c33)`;
      box(brush, x, shelf - bookHeight, bookWidth, bookHeight, 3);
      brush.fill();
      x += bookWidth + 3;
      if (random() < 0.14) x += 34;
    }
    brush.fillStyle = '#091427';
    brush.fillRect(0, shelf, 350, 11);
  }
}

function drawDust(brush: Brush, phase: number, colour: string): void {
  const random = randomNumbers(3);
  for (let speck = 0; speck < 14; speck++) {
    const x = random() * width + wave(phase, 1, random()) * 16;
    // A remainder keeps its sign in JavaScript, hence the added 1: a draw of 0.2 at phase 0.5
    // gives -0.3, then 0.7. y falls as phase grows, so the specks rise.
    const y = (((random() - phase) % 1) + 1) % 1;
    // Fades to nothing at the top and bottom, where a speck wraps round.
    glow(brush, x, y * height, 7 + random() * 12, colour, Math.sin(y * Math.PI) * 0.4);
  }
}
