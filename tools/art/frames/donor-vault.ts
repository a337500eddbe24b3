import { stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, ring, rod, turned } from '../studio/shapes.ts';
import type { Stone } from '../studio/stones.ts';
import { around, band, beads, framed, frameStage, hoop } from '../subjects/portrait.ts';

const green = enamel('#04503a');
/** Lit from within: a darker one sinks into the green door. */
const emerald: Stone = { color: '#62f5ae', depth: '#08b45e' };
const steel: Look = { color: '#c8d4d8', metalness: 1, roughness: 0.2 };

/** The door of a vault: bolts all around, its wheel below. */
export default function donorVault(): Subject {
  const stage = frameStage();
  band(stage, green, 0.65, 0.85, 0.05);
  hoop(stage, gold, 0.645, 0.025, 0.02);
  hoop(stage, steel, 0.86, 0.036, 0);
  hoop(stage, gold, 0.83, 0.014, 0.04);
  const bolt: [number, number][] = [
    [0.001, 0.13],
    [0.05, 0.125],
    [0.062, 0.1],
    [0.062, 0.02],
    [0.08, 0.01],
    [0.08, -0.03],
  ];
  for (let i = 0; i < 12; i++) {
    const angle = i * 30;
    if (i !== 6) {
      stage.add(steel, turned(bolt, 40), around(angle, 0.85));
      for (const y of [0.035, 0.1]) {
        stage.add(gold, ring(0.066, 0.013, 50), within(around(angle, 0.85), place(0, y, 0, { turn: [90, 0, 0] })));
      }
      setStone(stage, stepCut, emerald, around(angle, 0.742, 0.06, { size: i % 3 ? 0.074 : 0.092 }), {
        rim: 0.18,
        claws: 4,
      });
    }
    beads(stage, steel, 0.742, { count: 1, size: 0.02, z: 0.05, from: angle + 15, to: angle + 15 });
  }
  // The dial: a mark for each number.
  const mark = cushion(0.012, 0.04, 0.03);
  for (let i = 0; i < 72; i++) stage.add(gold, mark, around(i * 5, 0.79, 0.04));
  const wheel = place(0, -0.775, 0.18);
  stage.add(warmGold, ring(0.13, 0.024, 80), wheel);
  for (let i = 0; i < 6; i++) {
    const [x, y] = [Math.sin((i / 6) * turn), Math.cos((i / 6) * turn)];
    stage.add(
      warmGold,
      rod(
        [
          [0, 0, 0.02],
          [x * 0.18, y * 0.18, 0],
        ],
        0.015,
        { along: 6 },
      ),
      wheel,
    );
    stage.add(gold, ball(0.03, 16), within(wheel, place(x * 0.19, y * 0.19, 0)));
  }
  setStone(stage, stepCut, emerald, within(wheel, place(0, 0, 0.04, { size: 0.05 })), { rim: 0.24, claws: 4 });
  return framed(stage);
}
