/*
 * Paints one frame of a looping cooking scene from above. kitchen lays down the still things first
 * (table, board, bowls, cloth), then the pan with its moving contents, then the steam over
 * everything but the vignette. drawPan moves the origin to the centre of the pan, and
 * drawIngredients, drawBubbles and drawSpoon rely on that and use positions relative to it.
 * drawTomato and drawLeaf are shared by the board and the pan. Nothing is stored between frames:
 * fixed seeds settle the scatter, and phase drives the motion in whole cycles.
 */
import {
  type Brush,
  backdrop,
  box,
  disc,
  glow,
  heartPath,
  randomNumbers,
  swell,
  vertical,
  vignette,
  wave,
  width,
} from './brush.ts';

/** A pan from above, with a rotating spoon and steam. */
export function kitchen(brush: Brush, phase: number): void {
  drawTable(brush);
  drawBoard(brush);
  drawBowl(brush, 448, 172, '#f4f0e6', '#e8563f', 5);
  drawBowl(brush, 470, 800, '#2f6f73', '#f5d67b', 8);
  drawCloth(brush);
  drawPan(brush, phase);
  drawSteam(brush, phase);
  vignette(brush, 0.5);
}

function drawTable(brush: Brush): void {
  backdrop(brush, ['#a8653c', '#8f4f30', '#74391f']);
  const random = randomNumbers(31);
  for (let plank = 0; plank < 6; plank++) {
    // Six planks of 92 pixels starting at -4 cover x from -4 to 548. Each one draws its tint, its
    // opacity and four vein positions from the same sequence, so an extra draw would change the
    // planks to its right.
    const x = plank * 92 - 4;
    brush.fillStyle = `rgb(${random() < 0.5 ? '255 200 150' : '40 10 0'} / ${0.05 + random() * 0.07})`;
    brush.fillRect(x, 0, 92, 960);
    brush.fillStyle = 'rgb(50 18 6 / 0.5)';
    brush.fillRect(x, 0, 2.5, 960);
    brush.strokeStyle = 'rgb(60 22 8 / 0.16)';
    brush.lineWidth = 2;
    for (let vein = 0; vein < 4; vein++) {
      const at = x + 12 + random() * 70;
      brush.beginPath();
      brush.moveTo(at, 0);
      brush.bezierCurveTo(at + 14, 300, at - 16, 640, at + 6, 960);
      brush.stroke();
    }
  }
  glow(brush, 120, 120, 560, '#ffd9a0', 0.5);
}

function drawShadow(brush: Brush, x: number, y: number, radius: number): void {
  brush.save();
  // The shadow is a blurred disc of its own, shifted down and to the right, and has to be painted
  // before the object it belongs to. The restore removes the blur, which would otherwise soften
  // whatever is drawn next.
  brush.filter = 'blur(16px)';
  brush.fillStyle = 'rgb(30 8 0 / 0.55)';
  disc(brush, x + 12, y + 18, radius);
  brush.fill();
  brush.restore();
}

function drawBoard(brush: Brush): void {
  brush.save();
  brush.translate(128, 158);
  brush.rotate(-0.18);
  brush.shadowColor = 'rgb(30 8 0 / 0.6)';
  brush.shadowBlur = 26;
  brush.shadowOffsetY = 12;
  brush.fillStyle = vertical(brush, ['#e9bd83', '#cf9558'], -130, 130);
  box(brush, -118, -128, 236, 256, 26);
  brush.fill();
  // Turns the shadow off once the board is down, so that the tomatoes and leaves lie flat on it
  // and cast none of their own.
  brush.shadowColor = 'transparent';
  for (const [x, y, size] of [
    [-58, -58, 40],
    [14, -70, 37],
    [-38, 20, 41],
  ] as const) {
    drawTomato(brush, x, y, size);
  }
  // The column repeats after three leaves (x 50, 71, 92) while y keeps growing by 13, which gives
  // two slanting rows. The turn of 1.1 radians per leaf hides the pattern.
  for (let leaf = 0; leaf < 6; leaf++) drawLeaf(brush, 50 + (leaf % 3) * 21, 22 + leaf * 13, leaf * 1.1, 26);
  brush.restore();
}

function drawTomato(brush: Brush, x: number, y: number, size: number): void {
  brush.fillStyle = '#d8321f';
  disc(brush, x, y, size);
  brush.fill();
  brush.fillStyle = '#f2654a';
  disc(brush, x, y, size * 0.84);
  brush.fill();
  for (let part = 0; part < 5; part++) {
    const angle = (part / 5) * Math.PI * 2;
    brush.fillStyle = '#c92a1c';
    // The angle also serves as the rotation of the ellipse, so each seed chamber points away from
    // the centre. All measures are shares of size, which lets the same drawing work at about 40 on
    // the board and at 15 to 24 in the pan.
    disc(brush, x + Math.cos(angle) * size * 0.48, y + Math.sin(angle) * size * 0.48, size * 0.26, size * 0.17, angle);
    brush.fill();
    brush.fillStyle = '#ffe09a';
    disc(brush, x + Math.cos(angle) * size * 0.48, y + Math.sin(angle) * size * 0.48, size * 0.08, size * 0.05, angle);
    brush.fill();
  }
}

function drawLeaf(brush: Brush, x: number, y: number, rotation: number, size: number): void {
  brush.save();
  brush.translate(x, y);
  brush.rotate(rotation);
  brush.fillStyle = vertical(brush, ['#7ccf5a', '#2f7d35'], -size, size);
  brush.beginPath();
  brush.moveTo(0, -size);
  // A quadratic curve reaches only half as far as its control point, so the leaf is 0.425 of size
  // wide on each side: about 11 pixels for a size of 26.
  brush.quadraticCurveTo(size * 0.85, 0, 0, size);
  brush.quadraticCurveTo(-size * 0.85, 0, 0, -size);
  brush.fill();
  brush.strokeStyle = 'rgb(220 255 190 / 0.55)';
  brush.lineWidth = 1.6;
  brush.beginPath();
  brush.moveTo(0, -size * 0.8);
  brush.lineTo(0, size * 0.8);
  brush.stroke();
  brush.restore();
}

function drawBowl(brush: Brush, x: number, y: number, colour: string, content: string, seed: number): void {
  drawShadow(brush, x, y, 76);
  brush.fillStyle = colour;
  disc(brush, x, y, 80);
  brush.fill();
  brush.fillStyle = `color-mix(in srgb, ${colour} 70%, black)`;
  disc(brush, x, y, 67);
  brush.fill();
  const random = randomNumbers(seed);
  for (let piece = 0; piece < 46; piece++) {
    const angle = random() * Math.PI * 2;
    // The square root spreads the pieces evenly over the area; without it they would crowd in the
    // middle. A draw of 0.25 gives 28, half the radius, and that inner circle holds a quarter of
    // the area.
    const distance = Math.sqrt(random()) * 56;
    brush.fillStyle = `color-mix(in srgb, ${content} ${70 + random() * 30}%, ${random() < 0.5 ? 'white' : '#7a1c10'})`;
    disc(brush, x + Math.cos(angle) * distance, y + Math.sin(angle) * distance, 9 + random() * 4, 7, angle);
    brush.fill();
  }
}

function drawCloth(brush: Brush): void {
  brush.save();
  brush.translate(36, 872);
  brush.rotate(0.42);
  brush.shadowColor = 'rgb(30 8 0 / 0.5)';
  brush.shadowBlur = 18;
  brush.fillStyle = '#f3e6d4';
  box(brush, -120, -70, 260, 190, 10);
  brush.fill();
  brush.shadowColor = 'transparent';
  brush.fillStyle = 'rgb(204 62 62 / 0.55)';
  // The stripes are half transparent, so the places where the two directions cross come out
  // darker, as in woven cloth.
  for (let stripe = 0; stripe < 5; stripe++) {
    brush.fillRect(-106 + stripe * 50, -70, 18, 190);
    brush.fillRect(-120, -58 + stripe * 38, 260, 10);
  }
  brush.restore();
}

function drawPan(brush: Brush, phase: number): void {
  const [x, y] = [262, 540];
  drawShadow(brush, x, y, 214);
  brush.save();
  brush.translate(x, y);
  // The inner save limits the turn of 0.62 to the handle; the food and the spoon are placed in the
  // unturned pan. The handle starts at 196, inside the pan's radius of 216, so the pan must be
  // painted after it to cover the joint.
  brush.save();
  brush.rotate(0.62);
  brush.fillStyle = vertical(brush, ['#5b3a2a', '#2a170f'], -20, 20);
  box(brush, 196, -19, 260, 38, 19);
  brush.fill();
  brush.restore();

  brush.fillStyle = vertical(brush, ['#4a4a55', '#17171d'], -216, 216);
  disc(brush, 0, 0, 216);
  brush.fill();
  brush.fillStyle = '#202027';
  disc(brush, 0, 0, 197);
  brush.fill();
  // The bright centre is shifted up and to the left, which makes the sauce look lit from that
  // side. The sauce radius of 184 leaves a ring of the 197 disc visible as the inner wall.
  const sauce = brush.createRadialGradient(-50, -60, 20, 0, 0, 190);
  sauce.addColorStop(0, '#ffb13d');
  sauce.addColorStop(0.7, '#e8761c');
  sauce.addColorStop(1, '#a8430f');
  brush.fillStyle = sauce;
  disc(brush, 0, 0, 184);
  brush.fill();
  drawIngredients(brush, phase);
  drawBubbles(brush, phase);
  drawSpoon(brush, phase);
  brush.restore();
}

function drawIngredients(brush: Brush, phase: number): void {
  // The fixed seed gives each piece the same numbers in every frame. Each piece takes six draws,
  // all before the choice of kind, so the drawing of one kind can change without moving the other
  // pieces. A draw inside a branch would break that.
  const random = randomNumbers(77);
  for (let piece = 0; piece < 40; piece++) {
    const distance = 22 + Math.sqrt(random()) * 140;
    // Only whole turns, so that the film loops. The inner pieces turn twice.
    const angle = random() * Math.PI * 2 + phase * Math.PI * 2 * (distance < 80 ? 2 : 1);
    // Adds a small wobble of its own to the circling. The counts 3 and 2 are whole cycles per
    // film, so the wobble closes with the loop.
    const x = Math.cos(angle) * distance + wave(phase, 3, random()) * 3;
    const y = Math.sin(angle) * distance + wave(phase, 2, random()) * 3;
    const size = 15 + random() * 9;
    brush.save();
    brush.translate(x, y);
    // Adding the orbit angle makes a piece turn as it travels, as if the sauce carried it round.
    brush.rotate(random() * 6 + angle);
    brush.fillStyle = 'rgb(90 26 0 / 0.3)';
    disc(brush, 2, 4, size * 1.05, size * 0.9);
    brush.fill();
    // Forty pieces in turns of five give eight of each kind, spread through the drawing order so
    // that no kind lies wholly on top.
    const kind = piece % 5;
    if (kind === 0) {
      drawTomato(brush, 0, 0, size);
    } else if (kind === 1) {
      drawLeaf(brush, 0, 0, 0, size * 1.2);
    } else if (kind === 2) {
      brush.strokeStyle = '#ffd21f';
      brush.lineWidth = size * 0.55;
      brush.lineCap = 'round';
      brush.beginPath();
      brush.arc(0, 0, size, 0.2, 2.2);
      brush.stroke();
    } else if (kind === 3) {
      brush.fillStyle = '#ff9f8a';
      brush.beginPath();
      brush.arc(0, 0, size * 1.15, 0.3, 4.6);
      // The inner arc runs backwards, from 4.6 to 0.3, so the path returns along the inside of the
      // outer arc and encloses a crescent. Run forwards, it would go through the opening instead.
      brush.arc(3, 2, size * 0.45, 4.6, 0.3, true);
      brush.fill();
      brush.strokeStyle = '#ffe3d8';
      brush.lineWidth = 3;
      brush.stroke();
    } else {
      brush.fillStyle = '#fff3dc';
      disc(brush, 0, 0, size * 0.9, size * 0.75);
      brush.fill();
      brush.fillStyle = '#e3c795';
      disc(brush, 0, 0, size * 0.45, size * 0.35);
      brush.fill();
    }
    brush.restore();
  }
}

function drawBubbles(brush: Brush, phase: number): void {
  const random = randomNumbers(5);
  for (let bubble = 0; bubble < 26; bubble++) {
    // Eight rounds per film, each bubble with its own offset so that they do not pop together.
    // Halfway through a round the radius is 6.5 and the opacity 0.4; the opacity reaches 0 as the
    // bubble is largest, which hides the jump back to the small size.
    const share = (phase * 8 + random()) % 1;
    const angle = random() * Math.PI * 2;
    const distance = Math.sqrt(random()) * 165;
    brush.strokeStyle = `rgb(255 236 190 / ${0.8 * (1 - share)})`;
    brush.lineWidth = 2.5;
    disc(brush, Math.cos(angle) * distance, Math.sin(angle) * distance, 2 + share * 9);
    brush.stroke();
  }
}

function drawSpoon(brush: Brush, phase: number): void {
  // One turn per film in the same direction as the ingredients, so the spoon seems to push them.
  const angle = phase * Math.PI * 2;
  const [x, y] = [Math.cos(angle) * 92, Math.sin(angle) * 92];
  brush.save();
  brush.translate(x, y);
  // The lean does not depend on the orbit angle: the spoon travels round the pan while its handle
  // keeps pointing roughly the same way, as it would in a hand.
  brush.rotate(-0.62 + wave(phase, 1, 0.2) * 0.2);
  brush.shadowColor = 'rgb(50 14 0 / 0.6)';
  brush.shadowBlur = 16;
  brush.shadowOffsetY = 12;
  brush.fillStyle = vertical(brush, ['#f0c489', '#b77a42'], -330, 40);
  box(brush, -10, -360, 20, 350, 10);
  brush.fill();
  disc(brush, 0, 6, 33, 46);
  brush.fill();
  brush.shadowColor = 'transparent';
  brush.fillStyle = 'rgb(120 62 24 / 0.45)';
  disc(brush, 0, 8, 23, 34);
  brush.fill();
  brush.restore();
}

function drawSteam(brush: Brush, phase: number): void {
  brush.save();
  brush.filter = 'blur(20px)';
  for (let cloud = 0; cloud < 9; cloud++) {
    // The nine clouds are spaced evenly through the rise, and each rises twice per film. The sine
    // makes the opacity 0 at both ends, so the jump from the top back to the pan is not seen; at
    // share 0.5 a cloud is at y 360 with its full opacity of 0.24.
    const share = (phase * 2 + cloud / 9) % 1;
    const x = 262 + Math.sin(cloud * 2.4) * 105 + wave(phase, 2, cloud * 0.37) * 26;
    brush.fillStyle = `rgb(255 250 240 / ${0.24 * Math.sin(share * Math.PI)})`;
    disc(brush, x, 560 - share * 400, 34 + share * 50, 50 + share * 60);
    brush.fill();
  }
  brush.restore();
  for (const heart of [0, 1]) {
    // The two hearts are half a film apart, so one is at its strongest while the other starts
    // again unseen.
    const share = (phase + heart / 2) % 1;
    brush.save();
    brush.globalAlpha = Math.sin(share * Math.PI) * 0.55 * (0.8 + 0.2 * swell(phase, 2));
    brush.filter = 'blur(3px)';
    brush.fillStyle = 'white';
    heartPath(
      brush,
      width * (0.4 + heart * 0.18) + wave(phase, 1, heart * 0.4) * 22,
      420 - share * 300,
      15 + share * 14,
    );
    brush.fill();
    brush.restore();
  }
}
