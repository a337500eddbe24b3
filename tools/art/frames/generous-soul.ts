import { Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, pearl, petal, roseGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { setStone } from '../studio/settings.ts';
import { tinted } from '../studio/shapes.ts';
import { pinkSapphire } from '../studio/stones.ts';
import { around, band, beads, blade, framed, frameStage, hoop } from '../subjects/portrait.ts';

const silky = { ...petal('#ffffff', '#ffe8f4'), roughness: 0.3 };
const [white, rose, deep] = [new Color('#fff2f6'), new Color('#ff7ab8'), new Color('#d81c88')];

/** A water lily: the portrait is its heart. */
export default function generousSoul(): Subject {
  const stage = frameStage(dayLight);
  const shape = (from: Color, to: Color) =>
    tinted(
      blade(0.3, {
        wide: (t) => Math.sin(Math.PI * (0.1 + 0.9 * t) ** 0.95) ** 0.7,
        arch: -0.25,
        ridge: 0.12,
        thick: 0.1,
      }),
      (at) => from.clone().lerp(to, ease(0.25, 1, at.y)),
    );
  const [behind, front] = [shape(deep, rose), shape(rose, white)];
  for (let i = 0; i < 12; i++) {
    stage.add(silky, behind, around(i * 30, 0.66, -0.06, { size: [0.52, 0.31, 0.3] }));
    stage.add(silky, front, around(i * 30 + 15, 0.65, 0.04, { tilt: 16, size: [0.46, 0.245, 0.3] }));
  }
  band(stage, roseGold, 0.64, 0.7, 0.04, 0.06);
  hoop(stage, gold, 0.643, 0.023, 0.08);
  beads(stage, pearl, 0.695, { count: 48, size: 0.022, z: 0.1 });
  for (const angle of [0, 90, 180, 270])
    setStone(stage, roundCut, pinkSapphire, around(angle, 0.7, 0.13, { size: 0.05 }), { rim: 0.22, claws: 4 });
  return framed(stage);
}
