import { Color } from 'three';
import { beamsFrom, bokeh, lightUp } from '../studio/backdrops.ts';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight, jewelLight } from '../studio/lamps.ts';
import { enamel, type Look, pearl } from '../studio/looks.ts';
import { bell } from '../studio/numbers.ts';
import { within } from '../studio/places.ts';
import type { Scene } from '../studio/scene.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { diamond, type Stone } from '../studio/stones.ts';
import { addPlumes } from '../subjects/plumage.ts';
import { around, band, blade, curl, hoop, sides, stones } from '../subjects/portrait.ts';

/**
 * The ten levels: the accent that the card has too, the light behind the person and the night around it. Those are
 * chosen by hand: a darkened gold would be olive.
 */
const colors = [
  { accent: '#e8c98c', light: '#c8925a', night: '#1a1210' },
  { accent: '#83dff8', light: '#1cb0e8', night: '#051a24' },
  { accent: '#9ae4b1', light: '#2cc078', night: '#061c16' },
  { accent: '#9edbff', light: '#3c90ff', night: '#081630' },
  { accent: '#deb0ff', light: '#a04cff', night: '#180a2c' },
  { accent: '#ffaf88', light: '#ff5c34', night: '#260c0a' },
  { accent: '#ffd27f', light: '#ff9010', night: '#261004' },
  { accent: '#ffb1de', light: '#ff44ac', night: '#28081e' },
  { accent: '#a9daff', light: '#4a6cff', night: '#0a1034' },
  { accent: '#ffd585', light: '#ffa01c', night: '#280a14' },
] as const;
/** Their hollows are red, as those of gold. */
const golden = [1, 6, 7, 10];

const [width, height] = [1240, 1840];
/** The middle of the person's picture, and how many pixels one unit of the crest has. */
const middle = { x: width / 2, y: 280 };
const unit = 262;
const reach = 2;

/** What surrounds the person's picture; its right half, since the left one mirrors it. Each level adds something. */
const crest = (level: number, accent: string) => (): Subject => {
  const tint = new Color(accent);
  const metalness = golden.includes(level) ? 1 : 0.99;
  const metal: Look = { color: tint.clone().lerp(new Color('#ffffff'), 0.1), metalness, roughness: 0.17 };
  const soft: Look = { color: tint.clone().multiplyScalar(0.5), metalness, roughness: 0.28 };
  const deep = enamel(`#${tint.clone().multiplyScalar(0.12).getHexString()}`);
  const jewel: Stone = { color: accent, depth: `#${tint.clone().multiplyScalar(0.2).getHexString()}` };
  const tall = 2.05;
  const stage = new Stage({
    width: Math.round(unit * reach),
    height: Math.round(unit * tall),
    view: tall,
    at: [reach / 2, 0, 0],
    distance: 40,
    light: golden.includes(level) ? jewelLight : dayLight,
    cells: 200,
  });
  band(stage, deep, 0.64, 0.74, 0.03);
  hoop(stage, metal, 0.64, 0.02, 0.02);
  hoop(stage, metal, 0.745, 0.024, 0.02);
  if (level > 1)
    stones(stage, level > 5 ? [diamond, jewel] : [jewel], 0.692, { count: 40, size: 0.024, z: 0.04, metal });
  const room: [number, number] = [0.9 + level * 0.1, 0.98];
  if (level < 4) {
    const shape = blade(0.3, { bend: 0.16, ridge: 0.45 });
    for (let i = 0; i < 8 + level; i++) {
      const angle = 165 - i * 13;
      const size = 0.24 + level * 0.015;
      for (const side of sides) {
        stage.add(metal, shape, within(side, around(angle, 0.77, 0.04, { lean: -40, tilt: 12, size })));
        if (level > 1)
          stage.add(
            soft,
            shape,
            within(side, around(angle + 5, 0.755, 0.01, { lean: -14, tilt: 12, size: size * 1.15 })),
          );
      }
    }
  } else {
    const spread = (t: number) => bell(0.55, 0.4, t);
    const far = 0.12 * (level - 3);
    const rows = [
      { look: soft, long: 0.42 + far, width: 0.11, z: -0.14 },
      { look: metal, long: 0.28 + far * 0.66, width: 0.12, z: -0.06 },
      { look: level > 7 ? metal : soft, long: 0.16 + far * 0.3, width: 0.16, z: 0.02 },
    ];
    for (const { look, long, width, z } of rows.slice(level > 5 ? 0 : 1)) {
      addPlumes(stage, {
        look,
        count: 11,
        from: 146,
        to: 40,
        away: 0.73,
        long: (t) => long * (0.45 + 0.75 * spread(t)),
        width,
        lean: (t) => -62 + 62 * t,
        z,
        room,
      });
    }
  }
  const tendril = curl(0.5, 0.03);
  for (const side of sides) {
    stage.add(metal, tendril, within(side, around(168, 0.8, 0.1, { lean: -72 })));
    if (level > 4) stage.add(pearl, ball(0.035, 20), within(side, around(161, 0.84, 0.14)));
    if (level > 6)
      setStone(stage, roundCut, jewel, within(side, around(90, 0.77, 0.12, { size: 0.065 })), {
        metal,
        rim: 0.2,
        beads: true,
      });
  }
  stage.build();
  const spots = onStones(stage, 44, 6);
  return {
    stage,
    finish: { exposure: golden.includes(level) ? 1 : 0.88, glow: 1.2 },
    pose: (t) => twinkle(stage, spots, t),
  };
};

function card(level: number): Scene {
  const { accent, light, night } = colors[level - 1]!;
  return {
    width,
    height,
    subjects: { crest: crest(level, accent) },
    paint: (canvas, { crest }) => {
      const sky = canvas.createLinearGradient(0, 0, 0, height);
      sky.addColorStop(0, night);
      sky.addColorStop(0.45, night);
      sky.addColorStop(1, '#0b0a12');
      canvas.fillStyle = sky;
      canvas.fillRect(0, 0, width, height);
      lightUp(canvas, { ...middle, radius: 1150, color: light, power: 0.34 });
      lightUp(canvas, { ...middle, radius: 520, color: light, power: 0.36 });
      beamsFrom(canvas, {
        ...middle,
        radius: 1450,
        color: light,
        count: 14 + level,
        power: 0.12 + level * 0.018,
        soft: 14,
        seed: level,
      });
      orbits(canvas, accent, level);
      bokeh(canvas, {
        count: 16 + level * 3,
        area: [60, 60, width - 60, 900],
        colors: [accent, light],
        size: [4, 38],
        power: 0.2,
        seed: level,
      });
      const wide = unit * reach;
      const top = middle.y - (crest!.height * wide) / crest!.width / 2;
      canvas.filter = 'drop-shadow(0 14px 26px #000a)';
      for (const side of [1, -1]) {
        canvas.save();
        canvas.translate(middle.x, 0);
        canvas.scale(side, 1);
        // The halves overlap by a pixel, or a line would show between them.
        canvas.drawImage(crest!, -0.5, top);
        canvas.restore();
      }
      canvas.filter = 'none';
    },
  };
}

/** Fine rings around the picture that lose themselves below. */
function orbits(canvas: OffscreenCanvasRenderingContext2D, accent: string, level: number): void {
  canvas.save();
  canvas.translate(middle.x, middle.y);
  canvas.strokeStyle = accent;
  for (let i = 0; i < 3 + Math.ceil(level / 2); i++) {
    canvas.globalAlpha = 0.16 * (1 - i / 9);
    canvas.lineWidth = i % 2 ? 1.5 : 3;
    canvas.beginPath();
    canvas.arc(0, 0, 330 + i * 84, 0, Math.PI * 2);
    canvas.stroke();
  }
  canvas.restore();
}

export const pieces = Object.fromEntries(colors.map((_, i) => [`svip-${i + 1}`, card(i + 1)]));
