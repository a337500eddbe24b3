import { Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, lit, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, tinted, turned } from '../studio/shapes.ts';
import { topaz } from '../studio/stones.ts';
import { glaze, shaded, threeQuarter } from './view.ts';

const glow = lit('#ffffff', 1.5);
const [rim, core] = [new Color('#ff2aa0'), new Color('#ffb0e2')];

/** The microphone of a live before its ring of light. */
export default function streamer(): Subject {
  return threeQuarter((stage) => {
    const halo = (z: number) => place(-0.3, -0.08, -0.7 + z);
    stage.add(glaze, shaded(ring(1.3, 0.23, 120), '#3a0cb8', '#8a34ff'), halo(-0.04));
    const tube = tinted(ring(1.3, 0.15, 120), (_, facing) => rim.clone().lerp(core, ease(0.55, 0.98, facing.z)));
    stage.add(glow, tube, halo(0.1));
    for (const radius of [1.1, 1.5]) stage.add(gold, ring(radius, 0.06, 120), halo(0.1));

    const microphone = stage.at(place(0.42, 0.5, 0.2, { turn: [12, 0, -36], size: 1.12 }));
    microphone.add(glaze, shaded(ball(0.66, 48), '#4a10c8', '#a850ff'));
    for (let i = 0; i < 7; i++) {
      const angle = (i / 7) * (turn / 2);
      const wire = Array.from({ length: 32 }, (_, step): Point => {
        const up = (step / 32) * turn;
        return [Math.cos(angle) * Math.cos(up) * 0.69, Math.sin(up) * 0.69, Math.sin(angle) * Math.cos(up) * 0.69];
      });
      microphone.add(gold, rod(wire, 0.045, { along: 72, around: 8, closed: true }));
    }
    const flat = (y: number) => place(0, y, 0, { turn: [90, 0, 0] });
    for (const up of [0.42, 0.86])
      microphone.add(gold, ring(Math.cos(up) * 0.69, 0.045, 70), flat(Math.sin(up) * 0.69));
    microphone.add(gold, ring(0.71, 0.085, 80), flat(0));
    microphone.add(
      warmGold,
      turned([
        [0.32, -0.98],
        [0.42, -0.86],
        [0.54, -0.6],
        [0.5, -0.46],
        [0.3, -0.44],
      ]),
    );
    const handle: [number, number][] = [
      [0.001, -2.62],
      [0.2, -2.6],
      [0.26, -2.48],
      [0.36, -1.2],
      [0.38, -0.9],
    ];
    microphone.add(glaze, shaded(turned(handle), '#a8047c', '#ff3ca8'));
    for (const [y, radius, thick] of [
      [-0.92, 0.4, 0.075],
      [-1.55, 0.34, 0.05],
      [-2.46, 0.27, 0.075],
    ] as const)
      microphone.add(gold, ring(radius, thick, 70), flat(y));
    setStone(microphone, roundCut, topaz, place(0.1, -1.24, 0.36, { turn: [0, 16, 0], size: 0.17 }), {
      rim: 0.24,
      claws: 4,
    });
  });
}
