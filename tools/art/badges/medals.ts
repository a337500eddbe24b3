/*
 * Builds round badges from a table that gives each one an outline, an enamel colour and a function
 * for its sign. `photographed` turns an entry into a subject: it makes plates, rims and beads from
 * the same outline at different scales, then lets the entry add its sign on top. `pieces` wraps
 * each entry in a function, so nothing is built until a badge is asked for. The table must stand
 * before `pieces`, which reads it as the module loads.
 */
import { Color, Shape } from 'three';
import { buildMicrophone } from '../gifts/microphone.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, cushion, plate, rod, tinted } from '../studio/shapes.ts';
import { heart, star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { addBow } from '../subjects/bow.ts';
import { addMask } from '../subjects/mask.ts';
import { blade } from '../subjects/portrait.ts';

interface Medal {
  /**
   * The radius of the outline at an angle, about 1. At the size of a badge, the outline is easier to recognise than the
   * sign.
   */
  outline: (angle: number) => number;
  field: string;
  /** Adds the sign, within 0.75 of the middle. */
  sign: (stage: Stage) => void;
}

/** A wavy circle. High values of `sharp` make points, low ones petals. */
const waves =
  (count: number, depth: number, sharp = 1) =>
  (angle: number) =>
    1 - depth + depth * Math.abs(Math.cos((angle * count) / 2)) ** sharp;

const burning: Look = {
  color: '#ffffff',
  metalness: 0.3,
  roughness: 0.22,
  clearcoat: 1,
  emissive: '#ff8a3c',
  emissiveIntensity: 0.25,
};

/**
 * The outlines swing between 1 - depth and 1 and have a peak at the top. With `waves(12, 0.09)`,
 * the radius is 1 at 0 degrees, 0.91 at 15 and 1 again at 30. The count must be a whole number, or
 * the outline would not meet itself after a full turn.
 */
const medals: Record<string, Medal> = {
  festival: {
    outline: waves(12, 0.09, 1),
    field: '#7a0cc8',
    sign: (stage) => {
      const box = candy('#ff2f86', '#ffd0e4');
      stage.add(box, cushion(1.02, 0.74, 0.5, 0.2), place(0, -0.34, 0.16));
      stage.add(box, cushion(1.16, 0.26, 0.6, 0.2), place(0, 0.02, 0.18));
      // The ribbon is deeper than box and lid, so that it stands out in front of both: its face is
      // at 0.2 + 0.31 = 0.51, the lid's at 0.48.
      stage.add(warmGold, cushion(0.2, 1, 0.62, 0.2), place(0, -0.26, 0.2));
      addBow(stage.at(place(0, 0.3, 0.34, { size: 0.95 })), warmGold);
    },
  },
  voice: {
    outline: waves(8, 0.13, 1.6),
    field: '#0a3cc0',
    sign: (stage) => buildMicrophone(stage.at(place(-0.07, 0.1, 0.3, { turn: [0, 0, -36], size: [0.4, 0.4, 0.3] }))),
  },
  carnival: {
    outline: waves(16, 0.1, 0.7),
    field: '#0a8a5c',
    sign: (stage) => addMask(stage.at(place(0, -0.06, 0.05, { size: [0.56, 0.76, 0.4] }))),
  },
  meteors: {
    outline: waves(6, 0.07, 1),
    field: '#160a6a',
    sign: (stage) => {
      const [pale, hot] = [new Color('#ffe9a0'), new Color('#ff3c9a')];
      // The offset is added to x and taken from y, which spreads the tails at right angles to
      // their common direction. The star later covers the place where they start.
      for (const [lean, long, across] of [
        [-45, 1.2, 0],
        [-34, 0.94, 0.1],
        [-56, 0.94, -0.1],
      ] as const) {
        const tail = tinted(blade(0.26, { ridge: 0.3 }), (at) => pale.clone().lerp(hot, at.y));
        stage.add(
          burning,
          tail,
          place(-0.3 + across, -0.3 - across, 0.16, { turn: [0, 0, lean], size: [1, long, 0.6] }),
        );
      }
      stage.add(warmGold, star(5, 0.48, 0.42), place(-0.22, -0.22, 0.3, { turn: [0, 0, 14], size: 0.54 }));
    },
  },
  friendship: {
    outline: waves(5, 0.14, 1),
    field: '#0a7a9c',
    sign: (stage) => {
      stage.add(
        candy('#7a2cf0', '#e0c8ff'),
        heart(0.6, 48),
        place(0.24, 0.14, 0.08, { turn: [0, 0, -14], size: 0.42 }),
      );
      stage.add(
        candy('#ff1c64', '#ffd0e4'),
        heart(0.6, 48),
        place(-0.14, -0.08, 0.28, { turn: [0, 0, 12], size: 0.52 }),
      );
    },
  },
};

/** Badges of events: enamel in gold with the event's sign. */
export const pieces: Record<string, () => Subject> = Object.fromEntries(
  Object.entries(medals).map(([name, medal]) => [name, () => photographed(medal)]),
);

function photographed({ outline, field, sign }: Medal): Subject {
  const stage = new Stage({ width: 160, height: 160, view: 2.2, distance: 16, cells: 150 });
  // Sine gives x and cosine gives y, so point 0 is at the top and the points run clockwise.
  const corner = (i: number, count: number, grow: number): [number, number] => {
    const angle = (i / count) * turn;
    const away = outline(angle) * grow;
    return [Math.sin(angle) * away, Math.cos(angle) * away];
  };
  // The first point is not repeated at the end. `closed` joins the rods instead.
  const line = (grow: number, z: number) => Array.from({ length: 180 }, (_, i): Point => [...corner(i, 180, grow), z]);
  const shape = (grow: number) => {
    const drawn = new Shape().moveTo(...corner(0, 180, grow));
    for (let i = 1; i < 180; i++) drawn.lineTo(...corner(i, 180, grow));
    return drawn.closePath() as Shape;
  };
  stage.add(gold, plate(shape(0.94), 0.1, 0.03), place(0, 0, -0.08));
  stage.add(enamel(field), plate(shape(0.8), 0.06, 0.04), place(0, 0, 0.02));
  // The two rods run just outside the edges of the plates, at 0.94 and 0.8, and cover them.
  stage.add(gold, rod(line(0.96, 0.02), 0.06, { along: 360, closed: true }));
  stage.add(gold, rod(line(0.82, 0.06), 0.035, { along: 360, closed: true }));
  // 0.89 is halfway between the rods at 0.96 and 0.82.
  for (let i = 0; i < 40; i++) stage.add(warmGold, ball(0.034, 12), place(...corner(i, 40, 0.89), 0.05));
  sign(stage);
  return { stage: stage.build().fit(0.02), finish: { exposure: 1.16 } };
}
