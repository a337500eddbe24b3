import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, topaz } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { around, band, blade, coldSilver, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const platinum: Look = { ...coldSilver, color: '#f4f7ff', roughness: 0.14 };
const night = enamel('#2c20b0');

/** Diamonds spread like a peacock's tail under an emperor's crown. */
export default function donorEmperor(): Subject {
  const stage = frameStage(undefined, 220);
  band(stage, night, 0.64, 0.755, 0.04, 0.02);
  band(stage, night, 0.74, 0.885, 0.02, -0.05);
  hoop(stage, gold, 0.885, 0.022, -0.03);
  // A fan as peacocks have it: each plume holds a stone in its eye.
  const plume = blade(0.3, {
    ridge: 0.3,
    thick: 0.3,
    wide: (t) => (0.3 + 0.7 * t) * Math.sqrt(Math.min(1, (1 - t) * 5)),
  });
  // An odd number, so that both sides are alike; the crown covers where it doesn't come out even.
  const count = 23;
  for (let i = 0; i < count; i++) {
    const angle = (i + 0.5) * (360 / count);
    const long = i % 2 === 0;
    if (Math.abs(Math.cos((angle / 180) * Math.PI)) > 0.93) continue;
    stage.add(
      long ? platinum : gold,
      plume,
      around(angle, 0.73, long ? 0 : -0.04, { size: [0.42, long ? 0.235 : 0.185, 0.3] }),
    );
    setStone(
      stage,
      roundCut,
      long ? diamond : topaz,
      around(angle, long ? 0.885 : 0.845, 0.05, { size: long ? 0.064 : 0.044 }),
      {
        metal: long ? gold : platinum,
        rim: 0.18,
        claws: 4,
      },
    );
  }
  for (let i = 0; i < 32; i++) {
    const kind = i % 4 ? diamond : topaz;
    setStone(stage, roundCut, kind, around(i * 11.25, 0.698, 0.06, { size: 0.05 }), {
      metal: platinum,
      rim: 0.16,
      claws: 4,
    });
  }
  hoop(stage, gold, 0.643, 0.023, 0.05);
  hoop(stage, gold, 0.757, 0.018, 0.05);
  addCoronet(stage, place(0, 0.635, 0.2, { turn: [10, 0, 0], size: 0.26 }), {
    metal: warmGold,
    tall: 0.62,
    stones: [diamond, topaz],
    cap: '#1c1090',
  });
  setStone(stage, grandCut, diamond, place(0, -0.775, 0.2, { size: 0.14 }), { rim: 0.14, beads: true });
  for (const side of sides)
    setStone(stage, grandCut, topaz, within(side, place(0.25, -0.74, 0.16, { size: 0.07 })), {
      rim: 0.18,
      beads: true,
    });
  return framed(stage);
}
