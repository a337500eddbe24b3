/*
 * Models an open chest full of coins, with a present, a portrait frame and a chat bubble above it.
 * Each helper builds its object around its own origin, and the main function moves, turns and
 * scales it through the stage it passes in. The size of the chest is shared, so the lid, the rims,
 * the posts and the spread of the coins follow it.
 */
import { Shape } from 'three';
import { hexCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import { mirrored, type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { cushion, plate, ring, rod, surface, tile } from '../studio/shapes.ts';
import { heart, star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { pinkSapphire, topaz } from '../studio/stones.ts';
import { block, glaze, shaded, soft, threeQuarter } from './view.ts';

const [wide, tall, deep] = [2.9, 1.04, 1.3];
const coin: Look = { ...warmGold, emissive: '#d88a10', emissiveIntensity: 0.5 };

/** The lid of the chest: half a barrel on a hinge, which runs along x through the origin. */
function addLid(stage: Stage): void {
  const radius = deep / 2;
  // A point on the barrel as its distance behind the hinge and its height, so the lid is modelled
  // standing open. With r = radius = 0.65, the angle 0 gives (0, 0) at the hinge, a quarter turn
  // (0.585, 0.65) and a half turn (0, 1.3) at the front edge. The factor 0.9 makes the barrel a
  // little flatter.
  const arc = (angle: number, r: number): [number, number] => [Math.sin(angle) * r * 0.9, radius - Math.cos(angle) * r];
  // From the hinge over the curve to the front edge.
  const shell = (r: number) =>
    surface(30, 30, (u, v): Point => {
      const [out, up] = arc(v * Math.PI, r);
      return [(u - 0.5) * (wide - 0.1), up, -out];
    });
  stage.add(glaze, shaded(shell(radius), '#4a10c8', '#8a34ff'));
  // The lining has the same centre but a smaller radius, so it stays inside the shell all the way
  // round.
  stage.add(soft, shaded(shell(radius - 0.08), '#a0046c', '#ff3ca8'));
  for (const x of [-0.5, 0.5]) {
    const line = Array.from({ length: 20 }, (_, i): Point => {
      const [out, up] = arc((i / 19) * Math.PI, radius);
      return [x * (wide - 0.1), up, -out];
    });
    stage.add(gold, rod(line, 0.09, { along: 60 }));
  }
  // The curve starts at height 0 and ends at deep, so these two bars cover its open edges.
  for (const y of [0, deep])
    stage.add(
      gold,
      rod(
        [
          [-wide / 2 + 0.05, y, 0],
          [0, y, 0],
          [wide / 2 - 0.05, y, 0],
        ],
        0.09,
      ),
    );
}

/** A portrait frame: a golden ring with a stone on top. */
function addFrame(stage: Stage): void {
  stage.add(glaze, shaded(cushion(1.1, 1.1, 0.1, 1), '#5a0cd8', '#c050ff'));
  stage.add(warmGold, star(5, 0.5, 0.4), place(0, -0.04, 0.06, { size: 0.3 }));
  stage.add(warmGold, ring(0.58, 0.13, 90));
  // Thin rings along the inner and outer edges of the thick one: 0.58 less or plus 0.12.
  for (const radius of [0.46, 0.7]) stage.add(gold, ring(radius, 0.045, 90), place(0, 0, 0.08));
  setStone(stage, hexCut, pinkSapphire, place(0, 0.64, 0.14, { size: 0.2 }), { rim: 0.22, claws: 6 });
}

/** A chat bubble with a heart. */
function addBubble(stage: Stage): void {
  const outline = tile(1.2, 0.94, 0.36);
  stage.add(soft, shaded(plate(outline, 0.16, 0.08), '#ffc0e4', '#ffffff'));
  // The two upper corners lie inside the bubble, whose lower edge is at -0.47. Only the tip at
  // -0.7 sticks out.
  const tail = new Shape().moveTo(-0.42, -0.3).lineTo(0, -0.42).lineTo(-0.44, -0.7);
  stage.add(soft, shaded(plate(tail, 0.16, 0.06), '#ffb0dc', '#ffc0e4'));
  stage.add(glaze, shaded(heart(0.6, 48), '#e0106c', '#ff4ca8'), place(0, 0.02, 0.18, { size: 0.32 }));
}

/** A present with a bow. */
function addPresent(stage: Stage): void {
  stage.add(glaze, shaded(block(0.9, 0.9, 0.9), '#0884e8', '#3cd4ff'));
  // The ribbon is slightly taller and deeper than the box, so it stands out by 0.01 at the top and
  // 0.02 at the front instead of sharing a surface with it.
  stage.add(soft, shaded(block(0.22, 0.92, 0.94), '#ffc01c', '#ffd84c'));
  const loop: Point[] = [
    [0, 0, 0],
    [0.3, 0.34, 0],
    [0.52, 0.2, 0],
    [0.36, 0.02, 0],
    [0, 0, 0],
  ];
  for (const line of [loop, mirrored(loop)])
    stage.add(soft, shaded(rod(line, 0.1), '#ff9a0c', '#ffd84c'), place(0, 0.46, 0.2));
}

/** A chest with a frame, a chat bubble and a present. */
export default function content(): Subject {
  return threeQuarter((stage) => {
    const chest = stage.at(place(0, -0.82, 0));
    chest.add(soft, shaded(block(wide, tall, deep), '#5a14e0', '#b45cff'));
    // The last point of the closed outline falls on the first. It is dropped because the rod
    // closes the line itself.
    const around = tile(wide, deep, 0.1).getSpacedPoints(80).slice(0, -1);
    for (const y of [-tall / 2 + 0.04, tall / 2]) {
      const line = around.map(({ x, y: z }): Point => [x, y, z]);
      chest.add(gold, rod(line, 0.09, { along: 240, closed: true }));
    }
    for (const x of [-0.5, 0.5]) {
      const post: Point[] = [-0.5, 0, 0.5].map((y) => [x * wide, y * tall, deep / 2]);
      chest.add(warmGold, rod(post, 0.1));
    }
    // Each panel spans 0.4 to 1.36 from the middle, which leaves room for the lock between them
    // and the posts at 1.45.
    for (const x of [-0.88, 0.88])
      chest.add(glaze, shaded(cushion(0.96, 0.62, 0.26, 0.3), '#5a10e0', '#c060ff'), place(x, 0, deep / 2));
    chest.add(warmGold, cushion(0.74, 0.8, 0.3, 0.5), place(0, 0.14, deep / 2 + 0.06));
    setStone(chest, roundCut, topaz, place(0, 0.14, deep / 2 + 0.24, { size: 0.24 }), { rim: 0.22, claws: 4 });
    addLid(chest.at(place(0, tall / 2, -deep / 2, { turn: [-12, 0, 0] })));

    // The seed is fixed, so the coins lie the same way in each render. One more or one less call
    // of dice() in the loop would move all the coins after it.
    const dice = seeded(5);
    for (let i = 0; i < 26; i++) {
      const lying = { turn: [50 + dice() * 70, dice() * 60 - 30, 0] as Point };
      // For dice() from 0 to 1, x stays within 1.2 of the middle, y runs from 0.56 to 0.7, just
      // above the body's top at 0.52, and z from -0.36 to 0.54, more to the front.
      const at = place(
        (dice() - 0.5) * (wide - 0.5),
        tall / 2 + 0.04 + dice() * 0.14,
        (dice() - 0.4) * (deep - 0.4),
        lying,
      );
      chest.add(coin, cushion(0.42, 0.42, 0.1, 1), at);
    }

    addPresent(stage.at(place(0.02, 0.54, -0.2, { turn: [0, 20, 4], size: 1.04 })));
    addFrame(stage.at(place(-0.94, 0.32, 0.22, { turn: [-6, 10, 10] })));
    addBubble(stage.at(place(1.0, 0.4, 0.28, { turn: [-4, 14, -8], size: 0.9 })));
  });
}
