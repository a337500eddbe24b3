/*
 * Models a microphone leaning in front of a ring light with bulbs. Both are built around their own
 * origins on separate sub-stages, so each can be moved or turned as a whole. The sizes of the
 * microphone's parts depend on each other: the hoops follow the radius of the head, and the golden
 * rings the profiles of the collar and the handle.
 */
import { Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, lit, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, tinted, turned } from '../studio/shapes.ts';
import { topaz } from '../studio/stones.ts';
import { glaze, shaded, threeQuarter } from './view.ts';

/** Bright in the middle and amber at the edge, because a plain white one looks like a hole. */
const bulb = lit('#ffffff', 2.4);
const [core, edge] = [new Color('#fff4d8'), new Color('#ff9a30')];

/** A microphone in front of a ring light. */
export default function streamer(): Subject {
  return threeQuarter((stage) => {
    const halo = stage.at(place(-0.3, -0.08, -0.7));
    halo.add(glaze, shaded(ring(1.3, 0.24, 120), '#b8047c', '#ff4cb4'), place(0, 0, 0, { size: [1, 1, 0.7] }));
    // The two rims sit at the edges of the thick ring: 1.3 less and plus its thickness of 0.24.
    for (const radius of [1.06, 1.54]) halo.add(gold, ring(radius, 0.065, 120), place(0, 0, 0.08));
    // Coloured by how far the surface faces the front: amber up to 0.3, white from 0.9. The edge
    // colour is cloned because lerp changes a colour in place. All the bulbs share this one shape.
    const light = tinted(ball(0.155, 24), (_, facing) => edge.clone().lerp(core, ease(0.3, 0.9, facing.z)));
    for (let i = 0; i < 12; i++) {
      const angle = (i / 12) * turn;
      halo.add(bulb, light, place(Math.sin(angle) * 1.3, Math.cos(angle) * 1.3, 0.18));
    }

    const microphone = stage.at(place(0.42, 0.5, 0.2, { turn: [12, 0, -36], size: 1.12 }));
    const head = 0.62;
    microphone.add(glaze, shaded(ball(head - 0.02, 48), '#26067c', '#6a20d8'));
    // The microphone's mesh: two sets of parallel hoops, which cross at the front.
    for (const lean of [45, -45])
      for (let i = -4; i <= 4; i++) {
        const off = i * 0.128;
        const at = within(place(0, 0, 0, { turn: [0, 90, lean] }), place(0, 0, off));
        // Pythagoras gives the radius at which a hoop lies on the ball: 0.62 in the middle, about
        // 0.35 at the outermost offset of 0.512. A fifth hoop on each side, at 0.64, would miss
        // the ball and give NaN.
        microphone.add(gold, ring(Math.sqrt(head ** 2 - off ** 2), 0.028, 72), at);
      }
    const flat = (y: number) => place(0, y, 0, { turn: [90, 0, 0] });
    microphone.add(gold, ring(head + 0.01, 0.085, 80), flat(-0.06));
    microphone.add(
      warmGold,
      turned([
        [0.32, -0.98],
        [0.4, -0.88],
        [0.47, -0.66],
        [0.6, -0.3],
        [0.63, -0.1],
      ]),
    );
    // The upper end reaches into the collar, and the first ring below covers the joint.
    const handle: [number, number][] = [
      [0.001, -2.62],
      [0.2, -2.6],
      [0.26, -2.48],
      [0.36, -1.2],
      [0.38, -0.9],
    ];
    microphone.add(glaze, shaded(turned(handle), '#3a0cb8', '#8a34ff'));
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
