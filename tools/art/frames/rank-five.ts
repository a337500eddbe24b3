import { hexCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, pearl } from '../studio/looks.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { around, band, blade, coldSilver, framed, frameStage, hoop } from '../subjects/portrait.ts';

const blue = enamel('#10288c');

/** Sapphires in coldSilver, with lilies between them. */
export default function rankFive(): Subject {
  const stage = frameStage();
  band(stage, blue, 0.65, 0.82, 0.03);
  hoop(stage, coldSilver, 0.645, 0.025, 0.02);
  hoop(stage, coldSilver, 0.83, 0.024, 0.01);
  const tongue = blade(0.26, { ridge: 0.45 });
  for (let i = 0; i < 12; i++) {
    const angle = i * 30;
    const large = i % 3 === 0;
    setStone(stage, large ? hexCut : stepCut, sapphire, around(angle, 0.745, 0.06, { size: large ? 0.085 : 0.062 }), {
      metal: coldSilver,
      rim: 0.17,
      claws: large ? 6 : 4,
    });
    setStone(stage, hexCut, diamond, around(angle + 15, 0.745, 0.04, { size: 0.026 }), {
      metal: coldSilver,
      plain: true,
    });
    if (!large) continue;
    for (const lean of [-40, 0, 40]) {
      stage.add(coldSilver, tongue, around(angle + lean * 0.13, 0.83, 0.03, { lean, size: lean ? 0.12 : 0.15 }));
    }
    stage.add(pearl, ball(0.026, 18), around(angle, 0.955, 0.05));
  }
  return framed(stage);
}
