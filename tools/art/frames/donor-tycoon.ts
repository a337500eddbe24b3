import { grandCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { cushion } from '../studio/shapes.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { around, band, coldSilver, framed, frameStage, hoop } from '../subjects/portrait.ts';

const platinum: Look = { ...coldSilver, color: '#f0f3fa', roughness: 0.16 };
const brass: Look = { color: '#ffc45a', metalness: 1, roughness: 0.24 };
const blue = enamel('#1430c0');

/** Platinum steps like the roof of a tower, in four directions. */
export default function donorTycoon(): Subject {
  const stage = frameStage(dayLight);
  band(stage, blue, 0.64, 0.75, 0.05, 0.08);
  for (let side = 0; side < 4; side++) {
    for (let i = -2; i <= 2; i++) {
      const step = Math.abs(i);
      const tall = 0.275 - step * 0.062;
      stage.add(
        i % 2 ? platinum : brass,
        cushion(0.2 - step * 0.01, tall, 0.16, 0.16),
        around(side * 90 + i * 13.6, 0.715 + tall / 2, 0.05 - step * 0.012),
      );
    }
    const corner = side * 90 + 45;
    setStone(stage, stepCut, sapphire, around(corner, 0.8, 0.1, { size: 0.1 }), {
      metal: platinum,
      rim: 0.18,
      claws: 4,
    });
  }
  hoop(stage, platinum, 0.643, 0.023, 0.09);
  hoop(stage, brass, 0.745, 0.016, 0.12);
  setStone(stage, grandCut, diamond, place(0, -0.775, 0.2, { size: 0.13 }), {
    metal: platinum,
    rim: 0.16,
    beads: true,
  });
  setStone(stage, grandCut, sapphire, place(0, 0.775, 0.2, { size: 0.13 }), {
    metal: platinum,
    rim: 0.16,
    beads: true,
  });
  return framed(stage);
}
