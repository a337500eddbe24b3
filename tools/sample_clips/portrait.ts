/*
 * Paints a stylised person in layers, from the hair behind the head to the glasses and headphones
 * on top. Later layers cover earlier ones, so the order of calls in drawPortrait is part of the
 * design. Looks supplies colours and features, Mood scales the movement, and phase is the only
 * time input, so nothing is remembered between frames. The helpers share the state of the brush:
 * those that set a clip, filter or transform wrap it in save and restore, while fill and stroke
 * colours are simply set anew.
 */
import { type Brush, disc, mix, vertical, wave } from './brush.ts';

export interface Looks {
  /**
   * The colours go into color-mix expressions as well as plain fills, so each must be a valid CSS
   * colour.
   */
  skin: string;
  shade: string;
  hair: string;
  hairLight: string;
  /**
   * The front hair treats 'bun' as its final else branch, so a new style without its own branch
   * would get that shape, and nothing behind the head.
   */
  style: 'long' | 'curly' | 'short' | 'bun';
  clothes: string;
  clothesLight: string;
  lips: string;
  /** The colour of the light from the side. */
  rim: string;
  beard?: boolean;
  glasses?: boolean;
  headphones?: string;
  earrings?: string;
}

/** How lively the person talks, or whether they sing with closed eyes. */
interface Mood {
  /**
   * Scales the opening of the mouth, the lift of the brows and a small nod. At 0 all three rest.
   */
  talk: number;
  /**
   * Scales the lean and the bobbing of the head. Breathing does not depend on it.
   */
  sway: number;
  /**
   * Replaces the talking mouth and the blinking, but brows and nod still follow talk.
   */
  singing?: boolean;
}

/** Draws a person from the chest up, about 500 units wide, with the middle of the face at the origin. */
export function drawPortrait(brush: Brush, looks: Looks, mood: Mood, phase: number): void {
  // One lean drives the hair, neck and head, so they move together. The head shifts by 11 and the
  // hair behind it by 9, which gives a little depth.
  const lean = wave(phase, 1) * mood.sway;
  const breath = wave(phase, 2, 0.2) * 2.5;
  brush.save();
  brush.lineCap = 'round';
  brush.lineJoin = 'round';

  // This inner save keeps the movement of the back hair from adding to that of the body and head.
  brush.save();
  brush.translate(lean * 9, wave(phase, 2) * mood.sway * 3);
  brush.rotate(lean * 0.035);
  drawBackHair(brush, looks, phase);
  brush.restore();

  // Drawn without the sway of the head, so the shoulders stay in place. Only the top of the neck
  // gets the lean.
  drawBody(brush, looks, breath, lean);

  // From here to the final restore, face, front hair, glasses and headphones share one transform
  // and stay fixed to the head.
  brush.translate(lean * 11, wave(phase, 2) * mood.sway * 4);
  brush.rotate(lean * 0.045 + wave(phase, 3, 0.3) * 0.012 * mood.talk);
  drawHead(brush, looks);
  drawFace(brush, looks, mood, phase);
  drawFrontHair(brush, looks, phase);
  if (looks.glasses) drawGlasses(brush);
  if (looks.headphones) drawHeadphones(brush, looks.headphones);
  brush.restore();
}

function drawBody(brush: Brush, looks: Looks, breath: number, lean: number): void {
  brush.fillStyle = vertical(brush, [looks.shade, looks.skin], 90, 230);
  brush.beginPath();
  // The top of the neck follows the head by 8 units for a full lean, while its base at y 195 stays
  // still and is later covered by the clothes.
  brush.moveTo(-42 + lean * 8, 70);
  brush.bezierCurveTo(-40, 150, -50, 175, -100, 195);
  brush.lineTo(100, 195);
  brush.bezierCurveTo(50, 175, 40, 150, 42 + lean * 8, 70);
  brush.fill();
  disc(brush, 0, 190, 78, 46);
  brush.fill();

  brush.save();
  // Breath lifts only the clothes, together with the collar and the edge light drawn below.
  brush.translate(0, breath);
  const cloth = brush.createLinearGradient(-240, 180, 220, 620);
  cloth.addColorStop(0, looks.clothesLight);
  cloth.addColorStop(0.5, looks.clothes);
  cloth.addColorStop(1, `color-mix(in srgb, ${looks.clothes} 55%, black)`);
  brush.fillStyle = cloth;
  brush.beginPath();
  brush.moveTo(-74, 172);
  brush.bezierCurveTo(-60, 238, 60, 238, 74, 172);
  brush.bezierCurveTo(130, 190, 205, 205, 232, 290);
  brush.bezierCurveTo(252, 380, 262, 520, 268, 700);
  brush.lineTo(-268, 700);
  brush.bezierCurveTo(-262, 520, -252, 380, -232, 290);
  brush.bezierCurveTo(-205, 205, -130, 190, -74, 172);
  brush.fill();
  // The collar.
  brush.strokeStyle = `color-mix(in srgb, ${looks.clothesLight} 80%, white)`;
  brush.globalAlpha = 0.55;
  brush.lineWidth = 7;
  brush.beginPath();
  // Repeats the neckline of the clothes one unit lower, so the two curves must change together.
  brush.moveTo(-74, 173);
  brush.bezierCurveTo(-60, 239, 60, 239, 74, 173);
  brush.stroke();
  brush.globalAlpha = 0.75;
  brush.strokeStyle = looks.rim;
  brush.lineWidth = 5;
  brush.beginPath();
  // Traces the right shoulder and sleeve, the same side as the coloured light on the cheek in
  // drawHead.
  brush.moveTo(92, 178);
  brush.bezierCurveTo(140, 192, 207, 208, 232, 291);
  brush.bezierCurveTo(250, 372, 258, 470, 263, 560);
  brush.stroke();
  brush.restore();
}

function headPath(brush: Brush): void {
  // Replaces the current path and paints nothing: drawHead fills and clips it, drawBeard only
  // clips. The curve spans 176 units in width and runs from about y -105 at the crown to 119 at
  // the chin.
  brush.beginPath();
  brush.moveTo(-88, -30);
  brush.bezierCurveTo(-92, -130, 92, -130, 88, -30);
  brush.bezierCurveTo(90, 40, 62, 92, 26, 112);
  brush.bezierCurveTo(10, 121, -10, 121, -26, 112);
  brush.bezierCurveTo(-62, 92, -90, 40, -88, -30);
  brush.closePath();
}

function drawHead(brush: Brush, looks: Looks): void {
  brush.fillStyle = looks.shade;
  // Ears come before the face, which then hides their inner half: they are centred at 89 and the
  // head ends at about 88.
  for (const side of [-1, 1]) {
    disc(brush, side * 89, 6, 14, 23, side * -0.15);
    brush.fill();
    if (looks.earrings) {
      brush.save();
      brush.strokeStyle = looks.earrings;
      brush.lineWidth = 4;
      disc(brush, side * 92, 45, 11, 14);
      brush.stroke();
      brush.restore();
    }
  }
  brush.save();
  headPath(brush);
  const light = brush.createRadialGradient(-34, -30, 12, 0, 0, 150);
  light.addColorStop(0, `color-mix(in srgb, ${looks.skin} 82%, white)`);
  light.addColorStop(0.5, looks.skin);
  light.addColorStop(1, looks.shade);
  brush.fillStyle = light;
  brush.fill();
  // Keeps the blurred stroke below inside the face. The closing restore drops clip, filter and
  // alpha at once.
  brush.clip();
  // Coloured light along one cheek.
  brush.filter = 'blur(9px)';
  brush.strokeStyle = looks.rim;
  brush.globalAlpha = 0.65;
  brush.lineWidth = 16;
  brush.beginPath();
  brush.moveTo(93, -50);
  brush.bezierCurveTo(95, 42, 66, 96, 26, 120);
  brush.stroke();
  brush.restore();
}

function drawFace(brush: Brush, looks: Looks, mood: Mood, phase: number): void {
  // Blink is 1 at each listed moment and falls to 0 within 0.011 of it. At phase 0.4655 the
  // nearest moment is 0.0055 away, so the eyes are half shut. The pair 0.46 and 0.5 makes a double
  // blink, and no moment lies near 0 or 1, so the eyes are open where the film restarts.
  const blink = Math.max(0, 1 - Math.min(...[0.13, 0.46, 0.5, 0.81].map((at) => Math.abs(phase - at))) / 0.011);
  // The value for singing lies under the limit of 0.25 in drawEye, so only the closed lids appear.
  const open = mood.singing ? 0.06 : 1 - blink;
  const look = wave(phase, 1, 0.15) * 3;

  brush.save();
  brush.globalAlpha = 0.35;
  brush.fillStyle = looks.lips;
  brush.filter = 'blur(8px)';
  for (const side of [-1, 1]) {
    disc(brush, side * 52, 38, 19, 12);
    brush.fill();
  }
  brush.restore();

  // Both eyes get the same look, which keeps the gaze parallel.
  for (const side of [-1, 1]) drawEye(brush, looks, side, open, look);

  const lift = wave(phase, 3, 0.1) * 2 * mood.talk;
  brush.strokeStyle = `color-mix(in srgb, ${looks.hair} 82%, ${looks.shade})`;
  brush.lineWidth = 6.5;
  for (const side of [-1, 1]) {
    brush.beginPath();
    // Negative y points up, so lift raises the brow. The outer end moves half as far, which tilts
    // it.
    brush.moveTo(side * 20, -33 - lift);
    brush.quadraticCurveTo(side * 42, -46 - lift, side * 62, -32 - lift * 0.5);
    brush.stroke();
  }

  brush.strokeStyle = `color-mix(in srgb, ${looks.shade} 75%, #45101c)`;
  brush.globalAlpha = 0.55;
  brush.lineWidth = 4;
  brush.beginPath();
  brush.moveTo(-9, 39);
  brush.quadraticCurveTo(0, 46, 9, 39);
  brush.stroke();
  // This function changes alpha without a save around it, so it must be reset here or the beard
  // and mouth would come out translucent.
  brush.globalAlpha = 1;

  // The beard reaches over the mouth area, so the lips have to follow it.
  if (looks.beard) drawBeard(brush, looks);
  drawMouth(brush, looks, mood, phase);
}

function drawEye(brush: Brush, looks: Looks, side: number, open: number, look: number): void {
  const x = side * 39;
  brush.save();
  // A nearly shut eye shows no eyeball. Above the limit the white is flattened by open and used as
  // a clip, while the iris keeps its size and is cut off as if by the lids.
  if (open > 0.25) {
    brush.save();
    disc(brush, x, -2, 18, 14.5 * open);
    brush.fillStyle = '#fffaf5';
    brush.fill();
    brush.clip();
    disc(brush, x + look, -2, 11.5, 12.5);
    brush.fillStyle = '#3a1d14';
    brush.fill();
    disc(brush, x + look, 1, 7, 8);
    brush.fillStyle = '#6d3a22';
    brush.fill();
    disc(brush, x + look, -2, 5.5, 6);
    brush.fillStyle = '#160a08';
    brush.fill();
    disc(brush, x + look - 4, -7, 3.6);
    brush.fillStyle = 'white';
    brush.fill();
    brush.restore();
  }
  brush.strokeStyle = '#24110f';
  brush.lineWidth = 5;
  // The control point of the lid moves from below the eye corners to above them. At 0 the line
  // sags like a closed eye, and at 1 it arches over the white.
  const lid = mix(6, -23, open);
  brush.beginPath();
  brush.moveTo(x - 19, -1);
  brush.quadraticCurveTo(x, lid * 1.15 + 1, x + 19, -1);
  brush.stroke();
  if (!looks.beard) {
    brush.lineWidth = 4;
    brush.beginPath();
    brush.moveTo(x + side * 18, -2);
    // The stroke at the outer corner follows the lid: its tip is at y -6 with the eye open and at
    // y 2 with it closed.
    brush.lineTo(x + side * 25, -8 * open + 2);
    brush.stroke();
  }
  brush.restore();
}

function drawMouth(brush: Brush, looks: Looks, mood: Mood, phase: number): void {
  // Two unrelated rates keep the syllables from sounding out an even beat. Negative sums are cut
  // to 0 below, which gives short closures between them.
  const syllables = wave(phase, 17) * 0.5 + wave(phase, 11, 0.2) * 0.5;
  const pause = wave(phase, 2, 0.6) > 0.75 ? 0.1 : 1;
  const open = mood.singing ? 0.35 + 0.5 * Math.max(0, wave(phase, 4)) : Math.max(0, syllables) * pause * mood.talk;
  // The mouth narrows as it opens. At 0 the lines pass y 0 and y 7 in the middle, and at 0.85 they
  // pass about -2 and 17.
  const half = 28 - open * 7;
  // A separate Path2D survives the paths that disc starts on the brush, so one shape serves the
  // fill, the clip and the outline.
  const lips = new Path2D();
  lips.moveTo(-half, -5);
  lips.quadraticCurveTo(0, 5 - open * 4, half, -5);
  lips.quadraticCurveTo(0, 19 + open * 24, -half, -5);
  lips.closePath();
  brush.save();
  brush.translate(0, 70);
  brush.fillStyle = '#641b2c';
  brush.fill(lips);
  brush.save();
  // Teeth and tongue are larger than the opening and rely on this clip. It ends before the
  // outline, which would otherwise lose its outer half.
  brush.clip(lips);
  brush.fillStyle = 'white';
  brush.fillRect(-half * 0.85, -8, half * 1.7, 12 + open * 3);
  brush.fillStyle = '#e0607a';
  disc(brush, 0, 21 + open * 10, 15, 9);
  brush.fill();
  brush.restore();
  brush.strokeStyle = looks.lips;
  brush.lineWidth = 4.5;
  brush.stroke(lips);
  brush.restore();
}

function drawBeard(brush: Brush, looks: Looks): void {
  brush.save();
  headPath(brush);
  // The shape below runs out to x 100 and y 140, and the clip trims it to the jaw.
  brush.clip();
  brush.fillStyle = `color-mix(in srgb, ${looks.hair} 78%, transparent)`;
  brush.beginPath();
  brush.moveTo(-100, 5);
  brush.bezierCurveTo(-72, 70, -48, 52, -30, 52);
  brush.quadraticCurveTo(0, 44, 30, 52);
  brush.bezierCurveTo(48, 52, 72, 70, 100, 5);
  brush.lineTo(100, 140);
  brush.lineTo(-100, 140);
  brush.fill();
  brush.restore();
}

function hairFill(brush: Brush, looks: Looks): CanvasGradient {
  // Front and back hair use the same gradient, lighter at the upper left, so the two layers match.
  const gradient = brush.createLinearGradient(-110, -140, 120, 160);
  gradient.addColorStop(0, looks.hairLight);
  gradient.addColorStop(0.45, looks.hair);
  gradient.addColorStop(1, `color-mix(in srgb, ${looks.hair} 70%, black)`);
  return gradient;
}

function drawBackHair(brush: Brush, looks: Looks, phase: number): void {
  brush.fillStyle = hairFill(brush, looks);
  // Drift moves only the lower ends of long hair while the roots stay put.
  const drift = wave(phase, 1, 0.25) * 7;
  if (looks.style === 'long') {
    brush.beginPath();
    brush.moveTo(0, -136);
    brush.bezierCurveTo(-132, -140, -128, -20, -124, 50);
    brush.bezierCurveTo(-122, 130, -158 + drift, 190, -132 + drift, 290);
    brush.bezierCurveTo(-90 + drift, 300, -70, 250, -50, 180);
    brush.lineTo(50, 180);
    brush.bezierCurveTo(70, 250, 90 + drift, 300, 132 + drift, 290);
    brush.bezierCurveTo(158 + drift, 190, 122, 130, 124, 50);
    brush.bezierCurveTo(128, -20, 132, -140, 0, -136);
    brush.fill();
  } else if (looks.style === 'curly') {
    for (let curl = 0; curl < 19; curl++) {
      // Spreads 19 curls from 0.86 to 2.14 half turns, over the top of the head and a little below
      // on both sides. Dividing by 18 puts a curl on each end. The disc after the loop fills the
      // middle.
      const angle = Math.PI * (0.86 + (curl / 18) * 1.28);
      const bounce = wave(phase, 2, curl * 0.13) * 2;
      disc(brush, Math.cos(angle) * (112 + bounce), Math.sin(angle) * (112 + bounce) - 18, 44);
      brush.fill();
    }
    disc(brush, 0, -40, 120, 105);
    brush.fill();
  } else if (looks.style === 'bun') {
    disc(brush, drift * 0.4, -148, 46, 42);
    brush.fill();
    disc(brush, 0, -36, 103, 96);
    brush.fill();
  }
}

function drawFrontHair(brush: Brush, looks: Looks, phase: number): void {
  brush.fillStyle = hairFill(brush, looks);
  const drift = wave(phase, 1, 0.3) * 3;
  brush.beginPath();
  if (looks.style === 'long') {
    brush.moveTo(-18, -132);
    brush.bezierCurveTo(-112, -132, -112, -40, -106 + drift, 62);
    brush.bezierCurveTo(-92, 30, -92, -22, -70, -48);
    brush.bezierCurveTo(-44, -72, -22, -84, -10, -104);
    brush.bezierCurveTo(10, -76, 58, -66, 78, -36);
    brush.bezierCurveTo(92, -10, 92, 30, 106 + drift, 62);
    brush.bezierCurveTo(114, -40, 104, -136, -18, -132);
    brush.fill();
  } else if (looks.style === 'curly') {
    for (let curl = 0; curl < 9; curl++) {
      // These nine smaller curls sit closer in and form the fringe over the forehead.
      const angle = Math.PI * (1.06 + (curl / 8) * 0.88);
      disc(brush, Math.cos(angle) * 78, Math.sin(angle) * 78 - 22, 27);
      brush.fill();
    }
  } else if (looks.style === 'short') {
    brush.moveTo(-95, -14);
    brush.bezierCurveTo(-112, -108, -66, -146, 6, -146);
    brush.bezierCurveTo(86, -148, 112, -92, 95, -14);
    brush.bezierCurveTo(88, -34, 86, -50, 76, -62);
    brush.bezierCurveTo(40, -62, -20, -66, -48, -88);
    brush.bezierCurveTo(-58, -70, -84, -58, -95, -14);
    brush.fill();
  } else {
    brush.moveTo(-94, 6);
    brush.bezierCurveTo(-106, -112, -50, -134, 0, -134);
    brush.bezierCurveTo(50, -134, 106, -112, 94, 6);
    brush.bezierCurveTo(88, -44, 60, -86, 0, -92);
    brush.bezierCurveTo(-60, -86, -88, -44, -94, 6);
    brush.fill();
  }
  // A highlight in the hair.
  brush.save();
  brush.strokeStyle = `color-mix(in srgb, ${looks.hairLight} 55%, white)`;
  brush.globalAlpha = 0.35;
  brush.lineWidth = 7;
  brush.filter = 'blur(2px)';
  brush.beginPath();
  // An arc over the upper left, where hairFill is lightest. It is drawn for every style.
  brush.ellipse(-4, -36, 84, 84, 0, Math.PI * 1.14, Math.PI * 1.44);
  brush.stroke();
  brush.restore();
}

function drawGlasses(brush: Brush): void {
  brush.save();
  brush.strokeStyle = '#1c1426';
  brush.lineWidth = 5;
  for (const side of [-1, 1]) {
    brush.beginPath();
    // Lenses are 58 wide and centred at 40, so the bridge joins them at 11 and the arms start at
    // 69 and end at the side of the head.
    brush.roundRect(side * 40 - 29, -25, 58, 48, 20);
    brush.fillStyle = 'rgb(255 255 255 / 0.1)';
    brush.fill();
    brush.stroke();
    brush.beginPath();
    brush.moveTo(side * 69, -6);
    brush.lineTo(side * 88, -10);
    brush.stroke();
  }
  brush.beginPath();
  brush.moveTo(-11, -4);
  brush.quadraticCurveTo(0, -10, 11, -4);
  brush.stroke();
  brush.restore();
}

function drawHeadphones(brush: Brush, colour: string): void {
  brush.save();
  brush.lineWidth = 15;
  brush.strokeStyle = '#1d1830';
  brush.beginPath();
  brush.ellipse(0, -14, 111, 130, 0, Math.PI * 1.03, Math.PI * 1.97);
  brush.stroke();
  brush.lineWidth = 4;
  brush.strokeStyle = colour;
  // Strokes the same path again, thinner, so a coloured line runs along the middle of the dark
  // band.
  brush.stroke();
  for (const side of [-1, 1]) {
    brush.beginPath();
    brush.roundRect(side * 108 - 18, -34, 36, 78, 17);
    brush.fillStyle = '#231d3a';
    brush.fill();
    brush.lineWidth = 5;
    brush.strokeStyle = colour;
    brush.shadowColor = colour;
    brush.shadowBlur = 18;
    brush.stroke();
    // Without this the second cup would be filled with the glow still on.
    brush.shadowBlur = 0;
  }
  brush.restore();
}
