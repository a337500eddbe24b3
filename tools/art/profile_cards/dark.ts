/*
 * Paints ornaments and a pair of curtains onto a 2D canvas. A drawing callback passed to `besides`
 * gets a layer of its own, which is faded towards the middle and then copied over at reduced
 * strength. Patterns such as studs and lozenges place rows half a tile apart and shift odd rows by
 * half a column, so they repeat after two rows. Fans and feathers first erase what lies beneath
 * them, so they belong on a layer without other content. Silk and stars take their variation from
 * a seeded generator, where the order of calls matters.
 */
import { lightUp } from '../studio/backdrops.ts';
import { bell, clamp, ease, mix, seeded, turn } from '../studio/numbers.ts';
import type { Canvas } from '../studio/scene.ts';

/** Patterns for the dark background of cards: always faint, and weakest in the middle, where texts are. */

type Shade = readonly [red: number, green: number, blue: number];

/** Draws a layer whose middle fades out. */
export function besides(canvas: Canvas, strength: number, draw: (layer: Canvas) => void): void {
  const { width, height } = canvas.canvas;
  const layer = new OffscreenCanvas(width, height).getContext('2d')!;
  draw(layer);
  // From here on, painting only scales the alpha of what `draw` left, so this must follow it. The
  // black of the gradient never shows. With a strength of 0.5, the middle ends up at 0.3 * 0.5 =
  // 0.15. The callback has to leave transform, clip, filter and alpha as it found them, or the
  // fade would miss parts of the layer.
  layer.globalCompositeOperation = 'destination-in';
  const calm = layer.createLinearGradient(0, 0, width, 0);
  for (const [at, part] of [
    [0, 1],
    [0.2, 0.75],
    [0.5, 0.3],
    [0.8, 0.75],
    [1, 1],
  ] as const)
    calm.addColorStop(at, `rgb(0 0 0 / ${part})`);
  layer.fillStyle = calm;
  layer.fillRect(0, 0, width, height);
  canvas.save();
  canvas.globalAlpha = strength;
  canvas.drawImage(layer.canvas, 0, 0);
  canvas.restore();
}

/** The height at which the curtains are gathered: beside the portrait, where nothing covers them. */
const tied = 396;

/** Velvet curtains with golden trim on both sides, each gathered by a cord with a tassel. */
export function curtains(canvas: Canvas, [dark, bright]: [Shade, Shade], reach: number): void {
  const { width, height } = canvas.canvas;
  const cloth = new ImageData(Math.ceil(reach), height);
  for (let y = 0; y < height; y++) {
    // Must not exceed `reach`: the pixel index below would otherwise run on into the next row.
    // Pixels beyond this width are never written and stay transparent.
    const wide = hanging(y, reach);
    const near = Math.exp(-(((y - tied) / 90) ** 2));
    for (let x = 0; x < wide; x++) {
      // The position is relative to the current width, so the same folds are squeezed together
      // where the cloth is gathered.
      const u = x / wide;
      // Broad irregular folds with narrow ones on them. The cord draws them together.
      const fold = turn * (3.4 * u + 0.34 * Math.sin(7.1 * u + 0.7) + 0.13 * Math.sin(17 * u));
      const slope = Math.sin(fold) + (0.28 + 0.3 * near) * Math.sin(2.7 * fold + 1.3);
      // The part of the surface normal that points at the viewer: 1 on flat cloth, towards 0 on
      // steep folds.
      const facing = 1 / Math.hypot(1, 1.9 * slope);
      // Velvet is bright where it faces away, and black in its folds.
      const hollow = (0.5 - 0.5 * Math.cos(fold + 0.9)) ** 0.9;
      // Light from one side plus a sheen on steep cloth. A slope of -1 gives about 0.51 + 0.17 =
      // 0.68, while a slope of 1 has its negative light cut to 0 and keeps only the sheen of 0.17.
      const lit = Math.max(0, 0.5 * facing - 0.6 * slope * facing) + 0.6 * (1 - facing) ** 2;
      const part = clamp(hollow * lit * (0.95 + 0.35 * Math.sin(5.1 * u + 1)) * (1 - 0.5 * near * hollow), 0, 1);
      // Half as bright further down, where texts may be.
      const seen = Math.min(1, part * mix(2.3, 0.7, ease(tied, tied + 260, y)));
      const at = (y * cloth.width + x) * 4;
      for (let c = 0; c < 3; c++) cloth.data[at + c] = mix(dark[c]!, bright[c]!, seen);
      // Softens the edge: at a width of 100.4, the pixel at x = 100 gets an alpha of 255 * 0.4 =
      // 102.
      cloth.data[at + 3] = 255 * Math.min(1, wide - x);
    }
  }
  // `putImageData` ignores transforms and filters, so the pixels go through a canvas of their own.
  // `drawImage` can then mirror them and cast the shadow.
  const piece = new OffscreenCanvas(cloth.width, height);
  piece.getContext('2d')!.putImageData(cloth, 0, 0);
  canvas.save();
  for (const side of [1, -1]) {
    // Replaces the current transform. For the right side, x becomes width - x, so curtain, cord
    // and tassel are all drawn as if on the left.
    canvas.setTransform(side, 0, 0, 1, side > 0 ? 0 : width, 0);
    canvas.filter = 'drop-shadow(0 0 16px #000c)';
    canvas.drawImage(piece, 0, 0);
    canvas.filter = 'none';
    tie(canvas, hanging(tied, reach));
  }
  canvas.restore();
}

/** The width of a curtain at a height. Below the cord it soon becomes constant, so that the rows can be repeated. */
const hanging = (y: number, reach: number): number => {
  const down = y - tied;
  if (down < 0) return reach * (1 - 0.62 * bell(0, 200, down));
  // The reversed bounds of `ease` fade out the second bulge between 300 and 430 pixels below the
  // cord, so that no remainder of it changes the width further down. What remains tends to 0.52 of
  // the reach.
  return reach * (0.52 - 0.14 * bell(0, 110, down) + 0.12 * bell(220, 120, down) * ease(430, 300, down));
};

/** The cord, as wide as the gathered cloth, and its tassel. */
function tie(canvas: Canvas, wide: number): void {
  // Gradient coordinates apply in the canvas that uses the gradient, so the same helper serves the
  // separate canvases for rope and tassel.
  const metal = (from: number, to: number) => {
    const shine = canvas.createLinearGradient(0, from, 0, to);
    for (const [at, color] of [
      [0, '#ffe3a0'],
      [0.35, '#d89a3c'],
      [1, '#5a2c0a'],
    ] as const)
      shine.addColorStop(at, color);
    return shine;
  };
  canvas.filter = 'drop-shadow(0 8px 8px #000b)';
  // The rope is assembled apart and drawn once, so that the shadow falls around it as a whole and
  // not from each twist onto the next.
  const rope = new OffscreenCanvas(Math.ceil(wide) + 40, 90).getContext('2d')!;
  for (const low of [16, 36]) {
    for (let x = 34; x < wide + 8; x += 10) {
      // The sine stops at 0.8 of a half turn, so the rope sags by up to 16 pixels and ends about 9
      // below its starting height.
      const y = low + 16 * Math.sin((x / wide) * Math.PI * 0.8);
      rope.fillStyle = metal(y - 10, y + 11);
      rope.beginPath();
      rope.ellipse(x, y, 12, 7, 0.85, 0, turn);
      rope.fill();
    }
  }
  canvas.drawImage(rope.canvas, 0, tied - 34);
  const [x, top] = [wide - 14, tied + 14];
  const strands = new OffscreenCanvas(60, 90).getContext('2d')!;
  for (let i = 0; i < 13; i++) {
    // Runs from -1 to 1 over the 13 strands. The outer ones spread furthest and end at 66 instead
    // of 72, which rounds the tassel's lower edge.
    const part = i / 6 - 1;
    strands.strokeStyle = i % 2 ? '#8c5418' : '#e0a648';
    strands.lineWidth = 3.4;
    strands.beginPath();
    strands.moveTo(30 + part * 9, 14);
    strands.quadraticCurveTo(30 + part * 17, 34, 30 + part * 19, 72 - 6 * part * part);
    strands.stroke();
  }
  // Painted after the strands to cover their upper ends.
  strands.fillStyle = metal(0, 24);
  strands.beginPath();
  strands.ellipse(30, 13, 13, 12, 0, 0, turn);
  strands.fill();
  canvas.drawImage(strands.canvas, x - 30, top);
  canvas.filter = 'none';
}

/** A grid of diamond shapes with five facets of different brightness. */
export function studs(canvas: Canvas, colors: readonly [string, string, string, string, string], tall: number): void {
  const { width, height } = canvas.canvas;
  const side = tall * 0.84;
  // Columns are counted outwards from the middle of the picture. The extra one covers the gap at
  // the edge left by shifted rows.
  const count = Math.ceil(width / side / 2) + 1;
  const corners = [
    [0, -0.5],
    [0.5, 0],
    [0, 0.5],
    [-0.5, 0],
  ] as const;
  // A stud reaches half its height above its centre, so rows continue until that upper corner is
  // below the picture. With a height of 1840 and `tall` of 100, the last row is 37, whose top is
  // at 1800.
  for (let row = 0; (row - 1) * tall * 0.5 < height; row++) {
    for (let column = -count; column <= count; column++) {
      canvas.save();
      canvas.translate(width / 2 + (column + (row % 2) / 2) * side, row * tall * 0.5);
      canvas.scale(side, tall);
      for (const [i, [x, y]] of corners.entries()) {
        const [toX, toY] = corners[(i + 1) % 4]!;
        canvas.fillStyle = colors[i]!;
        canvas.beginPath();
        // On an empty path the first `lineTo` only sets the starting point. Each facet joins one
        // outer edge to the same edge at 0.4 of its size, clockwise from the upper right.
        canvas.lineTo(x, y);
        canvas.lineTo(toX, toY);
        canvas.lineTo(toX * 0.4, toY * 0.4);
        canvas.lineTo(x * 0.4, y * 0.4);
        canvas.fill();
      }
      canvas.fillStyle = colors[4];
      canvas.beginPath();
      for (const [x, y] of corners) canvas.lineTo(x * 0.4, y * 0.4);
      canvas.fill();
      canvas.restore();
    }
  }
}

/** Stars with four points, connected by dotted arcs. */
export function constellations(canvas: Canvas, color: string, tall: number): void {
  const { width, height } = canvas.canvas;
  const side = tall * 1.1;
  const count = Math.ceil(width / side / 2) + 1;
  const star = new Path2D('M0-1Q.12-.12 1 0Q.12.12 0 1Q-.12.12-1 0Q-.12-.12 0-1Z');
  canvas.fillStyle = color;
  // Dots lead down from each star to the next row, so a row above the picture is needed for those
  // in the first strip. `Math.abs` is there because -1 % 2 is -1.
  for (let row = -1; (row - 1) * tall * 0.5 < height; row++) {
    for (let column = -count; column <= count; column++) {
      canvas.save();
      canvas.translate(width / 2 + (column + Math.abs(row % 2) / 2) * side, row * tall * 0.5);
      canvas.save();
      canvas.scale(tall * 0.13, tall * 0.17);
      canvas.fill(star);
      canvas.restore();
      for (const way of [1, -1]) {
        // `t` is the share of the way to the star half a column aside and half a tile below.
        // Keeping to 0.3 to 0.66 leaves both stars clear, and the sine lifts the dots into an arc.
        for (const t of [0.3, 0.42, 0.54, 0.66]) {
          canvas.beginPath();
          canvas.arc(way * t * side * 0.5, t * tall * 0.5 - Math.sin(t * Math.PI) * 7, t === 0.54 ? 2.6 : 1.7, 0, turn);
          canvas.fill();
        }
      }
      canvas.restore();
    }
  }
}

/** Overlapping rows of fans. */
export function fans(canvas: Canvas, color: string, radius = 104): void {
  const { width, height } = canvas.canvas;
  canvas.strokeStyle = color;
  for (let row = 0; row * radius * 0.5 < height + radius; row++) {
    for (let x = row % 2 ? 0 : radius; x < width + radius; x += radius * 2) {
      const y = row * radius * 0.5;
      canvas.save();
      canvas.beginPath();
      canvas.rect(x - radius, y - radius, radius * 2, radius);
      canvas.clip();
      // Clears the upper half disc, so that this fan hides the lines of rows above it; rows must
      // therefore run downwards. How much is erased depends on the alpha of the current fill
      // style, which has to be opaque.
      canvas.globalCompositeOperation = 'destination-out';
      canvas.beginPath();
      canvas.arc(x, y, radius, 0, turn);
      canvas.fill();
      canvas.globalCompositeOperation = 'source-over';
      // The outermost line ends at 0.97 * 104 + 2.5 = 103.4 for the default radius, just inside
      // the clipped box.
      for (const [part, line] of [
        [0.97, 5],
        [0.78, 2],
        [0.58, 2],
        [0.36, 3],
      ] as const) {
        canvas.lineWidth = line;
        canvas.beginPath();
        canvas.arc(x, y, radius * part, 0, turn);
        canvas.stroke();
      }
      canvas.restore();
    }
  }
}

/** Tall nested diamond shapes. Only a few lines, because more would look hazy on a phone. */
export function lozenges(canvas: Canvas, color: string, tall: number): void {
  const { width, height } = canvas.canvas;
  const side = tall * 0.68;
  const lozenge = new Path2D('M0-.5L.5 0L0 .5L-.5 0Z');
  canvas.strokeStyle = color;
  canvas.fillStyle = color;
  const count = Math.ceil(width / side / 2) + 1;
  for (let row = 0; (row - 1) * tall * 0.5 < height; row++) {
    for (let column = -count; column <= count; column++) {
      for (const [part, line] of [
        [0.96, 4],
        [0.72, 2.5],
        [0.16, 0],
      ] as const) {
        const shape = new Path2D();
        const at = new DOMMatrix().translate(width / 2 + (column + (row % 2) / 2) * side, row * tall * 0.5);
        // Scales the path and not the canvas, so that lines keep their width in pixels although
        // the shape is stretched. A width of 0 marks the small filled centre.
        shape.addPath(lozenge, at.scale(side * part, tall * part));
        canvas.lineWidth = line;
        if (line) canvas.stroke(shape);
        else canvas.fill(shape);
      }
    }
  }
}

/** A lattice of leaves. */
export function lattice(canvas: Canvas, color: string, side = 124): void {
  const { width, height } = canvas.canvas;
  canvas.strokeStyle = color;
  canvas.fillStyle = color;
  for (let row = 0; row * side < height + side; row++) {
    for (let column = 0; column * side < width + side; column++) {
      const [x, y] = [column * side, row * side];
      for (const [toX, toY] of [
        [x + side / 2, y + side / 2],
        [x - side / 2, y + side / 2],
      ] as const) {
        // Each pair of arcs forms one leaf.
        for (const bow of [0.3, -0.3]) {
          // The control point is the middle of the segment, moved sideways. For a side of 124, the
          // first arc from (0, 0) to (62, 62) bends through a control point at (49.6, 12.4).
          const [middleX, middleY] = [(x + toX) / 2 + (toY - y) * bow, (y + toY) / 2 - (toX - x) * bow];
          canvas.lineWidth = 2.4;
          canvas.beginPath();
          canvas.moveTo(x, y);
          canvas.quadraticCurveTo(middleX, middleY, toX, toY);
          // Repeats the arc reflected through its end, which continues the line without a kink to
          // the opposite corner of the cell, here (124, 124).
          canvas.quadraticCurveTo(2 * toX - middleX, 2 * toY - middleY, 2 * toX - x, 2 * toY - y);
          canvas.stroke();
        }
      }
      canvas.beginPath();
      canvas.arc(x, y, 5, 0, turn);
      canvas.fill();
    }
  }
}

/** A damask pattern: palmettes between curves. */
export function damask(canvas: Canvas, color: string, tall: number): void {
  const { width, height } = canvas.canvas;
  const side = tall / 1.36;
  const motif = new Path2D();
  for (const [lean, long, wide] of [
    [0, 0.36, 0.075],
    [30, 0.31, 0.06],
    [-30, 0.31, 0.06],
    [62, 0.25, 0.05],
    [-62, 0.25, 0.05],
    [104, 0.17, 0.04],
    [-104, 0.17, 0.04],
    [180, 0.25, 0.05],
  ] as const) {
    const petal = new Path2D();
    petal.moveTo(0, -0.04);
    petal.bezierCurveTo(-wide, -long * 0.5, -wide * 1.5, -long * 0.8, 0, -long);
    petal.bezierCurveTo(wide * 1.5, -long * 0.8, wide, -long * 0.5, 0, -0.04);
    // The rotation, in degrees, applies to the petal first and the scale after it. Scaling the
    // path here keeps the canvas unscaled for the curves drawn later.
    motif.addPath(petal, new DOMMatrix().scale(side).rotate(lean));
  }
  canvas.fillStyle = color;
  canvas.strokeStyle = color;
  for (let row = -1; row * tall * 0.5 < height + tall; row++) {
    for (let column = -1; column * side < width + side; column++) {
      // Mirrors the two halves of the picture.
      const [x, y] = [
        width / 2 + (column - Math.round(width / side / 2) + (row % 2 ? 0.5 : 0)) * side,
        row * tall * 0.5,
      ];
      canvas.save();
      canvas.translate(x, y);
      canvas.fill(motif);
      for (const way of [1, -1]) {
        for (const [out, thick] of [
          [0.5, 5],
          [0.44, 3],
        ] as const) {
          canvas.lineWidth = thick;
          canvas.beginPath();
          canvas.moveTo(0, -tall * out);
          // Control points lie straight above or below the ends, so the curves are vertical where
          // they meet their neighbours. The outer pair reaches half a tile each way and touches
          // the adjoining motifs; the thinner pair runs inside it.
          canvas.bezierCurveTo(0, -tall * 0.3 * out * 2, way * side * out, -tall * 0.24, way * side * out, 0);
          canvas.bezierCurveTo(way * side * out, tall * 0.24, 0, tall * 0.3 * out * 2, 0, tall * out);
          canvas.stroke();
        }
      }
      canvas.restore();
    }
  }
}

/** Climbing twigs with a leaf at each bend. */
export function vines(canvas: Canvas, color: string, tall: number): void {
  const { width, height } = canvas.canvas;
  const step = tall / 2;
  const side = step / 0.62;
  canvas.fillStyle = color;
  canvas.strokeStyle = color;
  const leaf = new Path2D('M0 0C-.26-.3-.22-.72 0-1C.22-.72.26-.3 0 0Z');
  const count = Math.ceil(width / side / 2) + 1;
  for (let column = -count; column <= count; column++) {
    const middle = width / 2 + (column + 0.5) * side;
    // Stems left of the middle swing the opposite way, so that the two halves mirror each other.
    // The offset of half a column keeps the middle itself free.
    const way = column < 0 ? -1 : 1;
    const at = (y: number) => middle + way * Math.sin((y / step) * Math.PI) * side * 0.16;
    canvas.lineWidth = 3;
    canvas.beginPath();
    for (let y = -20; y <= height + 20; y += 6) canvas.lineTo(at(y), y);
    canvas.stroke();
    for (let i = -1; i * step < height + side; i++) {
      // Halfway between two crossings of the sine, where the stem swings out furthest. `bend`
      // below is the side it swings to, so the largest leaf points outwards and the third one back
      // across.
      const y = (i + 0.5) * step;
      for (const [lean, long, off] of [
        [52, 0.46, 0],
        [22, 0.3, step * 0.2],
        [-64, 0.3, step * 0.42],
      ] as const) {
        const bend = way * (i % 2 ? -1 : 1);
        canvas.save();
        canvas.translate(at(y + off), y + off);
        canvas.rotate(((bend * lean) / 360) * turn);
        canvas.scale(side * long, side * long);
        canvas.fill(leaf);
        canvas.restore();
      }
    }
  }
}

/** Overlapping rows of feathers or scales with a bright rim. `point` makes them longer. */
export function plumage(canvas: Canvas, color: string, tall: number, point = 1): void {
  const { width, height } = canvas.canvas;
  const step = tall / 2;
  const side = step / 0.62;
  // The tip lies at 0.55 + 0.3 * point, so at 0.85 by default, where the sheen also ends.
  const shape = new Path2D(`M-.5-.4C-.52.2-.3.45 0 ${0.55 + 0.3 * point}C.3.45.52.2.5-.4L.5-1L-.5-1Z`);
  const rows = Math.ceil(height / step) + 2;
  const count = Math.ceil(width / side / 2) + 1;
  // From bottom to top, because each row covers the base of the next.
  for (let row = rows; row >= 0; row--) {
    for (let column = -count; column <= count; column++) {
      canvas.save();
      canvas.translate(width / 2 + (column + (row % 2) / 2) * side, row * step - step);
      canvas.scale(side, side);
      // The sheen is translucent, so the row below would show through without erasing it first.
      // This needs an opaque fill style from the caller.
      canvas.globalCompositeOperation = 'destination-out';
      canvas.fill(shape);
      canvas.globalCompositeOperation = 'source-over';
      const sheen = canvas.createLinearGradient(0, -0.5, 0, 0.85);
      // Two digits for alpha are appended, so the colour must be given as six hex digits.
      sheen.addColorStop(0, `${color}00`);
      sheen.addColorStop(1, `${color}70`);
      canvas.fillStyle = sheen;
      canvas.fill(shape);
      canvas.strokeStyle = color;
      // Divided by the scale, so that the rim is 2.6 pixels wide at any size.
      canvas.lineWidth = 2.6 / side;
      canvas.stroke(shape);
      canvas.restore();
    }
  }
}

/** Silk with long soft waves. */
export function silk(canvas: Canvas, color: string, seed = 2): void {
  const { width, height } = canvas.canvas;
  const dice = seeded(seed);
  canvas.save();
  canvas.globalCompositeOperation = 'lighter';
  canvas.filter = 'blur(18px)';
  for (let i = 0; i < 11; i++) {
    // Each wave ends lower on the right than it begins, by a fifth of the height. The first starts
    // above the picture and the last below it, so the waves cover it fully.
    const [from, to] = [mix(-0.2, 1.05, i / 10) * height, mix(0, 1.25, i / 10) * height];
    const bend = (dice() - 0.5) * 420;
    const thick = 30 + 70 * dice();
    const wave = canvas.createLinearGradient(0, from, 0, from + thick * 2);
    wave.addColorStop(0, `${color}00`);
    wave.addColorStop(0.5, `${color}66`);
    wave.addColorStop(1, `${color}00`);
    canvas.fillStyle = `${color}3c`;
    canvas.beginPath();
    canvas.moveTo(-60, from);
    // Both ends lie 60 pixels outside the picture, which keeps their blurred edges out of sight.
    // The way back runs lower by up to 1.6 times `thick`, so the band is widest in between.
    canvas.bezierCurveTo(width * 0.3, from + bend, width * 0.6, to - bend, width + 60, to);
    canvas.bezierCurveTo(
      width * 0.6,
      to - bend + thick * 1.6,
      width * 0.3,
      from + bend + thick,
      -60,
      from + thick * 0.4,
    );
    canvas.fill();
  }
  canvas.restore();
}

/** A starry night with a bright band. */
export function stars(canvas: Canvas, colors: readonly string[], count = 420): void {
  const { width, height } = canvas.canvas;
  const dice = seeded(8);
  for (let i = 0; i < 16; i++) {
    const t = i / 15;
    // The lights climb from the lower left to the upper right. At a width of 1240 they are about
    // 91 pixels apart sideways, before the random offset, and at least 240 in radius, so they
    // merge into one band. `colors` must not be empty, because the colour is picked by remainder.
    const [x, y] = [mix(-60, width + 60, t) + 160 * (dice() - 0.5), mix(1350, 380, t) + 220 * (dice() - 0.5)];
    lightUp(canvas, { x, y, radius: 240 + 160 * dice(), color: colors[i % colors.length]!, power: 0.13 });
  }
  for (let i = 0; i < count; i++) {
    const [x, y] = [dice() * width, dice() * height * 0.86];
    // The sixth power keeps large stars rare: a draw of 0.5 gives a radius of 0.84, and 0.9 gives
    // 2.08.
    const size = 0.8 + 2.4 * dice() ** 6;
    canvas.fillStyle = `rgb(235 242 255 / ${0.25 + 0.6 * dice()})`;
    canvas.beginPath();
    canvas.arc(x, y, size, 0, turn);
    canvas.fill();
  }
}
