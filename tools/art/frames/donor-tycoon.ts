import { grandCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { cushion } from '../studio/shapes.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { around, band, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const platinum: Look = { ...coldSilver, color: '#f0f3fa', roughness: 0.16 };
const brass: Look = { color: '#ffc45a', metalness: 1, roughness: 0.24 };
const black = enamel('#0c1030');

/** Platinum steps like the roof of a tower, in four directions. */
export default function donorTycoon(): Subject {
  const stage = frameStage(dayLight);
  band(stage, black, 0.64, 0.78, 0.03);
  for (let side = 0; side < 4; side++) {
    for (let i = -4; i <= 4; i++) {
      const step = Math.abs(i);
      const tall = 0.27 - step * 0.038;
      const at = (length: number, z: number) => around(side * 90 + i * 8.2, 0.72 + length / 2, z);
      stage.add(i % 2 ? brass : platinum, cushion(0.112, tall, 0.13, 0.18), at(tall, 0.05 - step * 0.008));
      if (i % 2 === 0)
        setStone(
          stage,
          stepCut,
          step % 4 ? sapphire : diamond,
          around(side * 90 + i * 8.2, 0.71 + tall, 0.11 - step * 0.006, { size: 0.03 }),
          { metal: platinum, plain: true },
        );
    }
    const corner = side * 90 + 45;
    setStone(stage, stepCut, sapphire, around(corner, 0.79, 0.08, { size: 0.07 }), {
      metal: platinum,
      rim: 0.18,
      claws: 4,
    });
  }
  hoop(stage, platinum, 0.643, 0.023, 0.09);
  hoop(stage, platinum, 0.745, 0.02, 0.11);
  stones(stage, [diamond], 0.694, { count: 44, size: 0.023, z: 0.1, metal: platinum });
  setStone(stage, grandCut, diamond, place(0, -0.76, 0.2, { size: 0.1 }), { metal: platinum, rim: 0.16, beads: true });
  setStone(stage, grandCut, sapphire, place(0, 0.76, 0.2, { size: 0.085 }), {
    metal: platinum,
    rim: 0.16,
    beads: true,
  });
  return framed(stage);
}
