import { stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, pearl, warmGold } from '../studio/looks.ts';
import { type Point, place, scroll, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod } from '../studio/shapes.ts';
import { emerald } from '../studio/stones.ts';
import { around, band, beads, blade, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const green = enamel('#0a5a3c');

/** The carved frame of a painting, with four emeralds. */
export default function patron(): Subject {
  const stage = frameStage();
  band(stage, green, 0.65, 0.74, 0.03);
  hoop(stage, gold, 0.645, 0.025, 0.02);
  hoop(stage, gold, 0.745, 0.026, 0.01);
  beads(stage, gold, 0.695, { count: 60, size: 0.014, z: 0.035 });
  const curl = (length: number, bend: number, thick: number) =>
    rod(
      scroll(0, 0, 90, length, bend, { late: 1.5, steps: 26 }) as Point[],
      (t) => thick * (0.55 + 0.75 * Math.sin(Math.PI * t) ** 0.7),
      { along: 90, around: 14 },
    );
  const [large, small] = [curl(0.56, 470, 0.034), curl(0.34, 420, 0.026)];
  const tongue = blade(0.3, { bend: 0.3 });
  for (let quarter = 0; quarter < 4; quarter++) {
    const at = quarter * 90;
    for (const side of sides) {
      const turned = within(place(0, 0, 0, { turn: [0, 0, -at] }), side);
      stage.add(warmGold, large, within(turned, around(12, 0.765, 0.07, { lean: 66, size: 0.86 })));
      stage.add(warmGold, small, within(turned, around(40, 0.77, 0.05, { lean: -76 })));
      stage.add(gold, tongue, within(turned, around(34, 0.765, 0.03, { lean: 18, size: 0.17 })));
      stage.add(gold, tongue, within(turned, around(24, 0.765, 0.01, { lean: 44, size: 0.2 })));
    }
    setStone(
      stage,
      stepCut,
      emerald,
      around(at, 0.81, 0.12, { size: quarter % 2 ? [0.085, 0.075, 0.08] : [0.1, 0.09, 0.09] }),
      { rim: 0.17, claws: 4, beads: true },
    );
    stage.add(pearl, ball(0.03, 18), around(at + 45, 0.83, 0.06));
  }
  return framed(stage);
}
