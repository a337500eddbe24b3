import { clay, type Lump } from '../studio/clay.ts';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look } from '../studio/looks.ts';
import { mix } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, plate, ring, rod, tile } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { topaz } from '../studio/stones.ts';
import { glaze, ledge, shaded, soft, threeQuarter } from './view.ts';

/** Skin and cloth shine less than glass. */
const matt: Look = { ...soft, roughness: 0.45, clearcoat: 0.5, clearcoatRoughness: 0.2 };
const ink: Look = { ...glaze, color: '#1c0638', metalness: 0, emissiveIntensity: 0 };
const lips: Look = { ...glaze, color: '#d81c50' };

interface Person {
  skin: string;
  hair: string;
  shirt: string;
  /** What the hair has beyond the cap over the head. */
  locks: readonly Omit<Lump, 'color'>[];
}

/** Head, neck and shoulders in one piece, with hair. The head has the radius 0.5 around the origin. */
function addPerson(stage: Stage, { skin, hair, shirt, locks }: Person): void {
  const body = clay(
    [
      { at: [0, 0, 0], size: [0.47, 0.52, 0.48], color: skin },
      { at: [0, -0.4, -0.04], to: [0, -0.8, -0.06], size: 0.2, color: skin, soft: 0.08 },
      { at: [-0.42, -1.02, -0.06], to: [0.42, -1.02, -0.06], size: 0.3, color: shirt, soft: 0.06 },
      { at: [0, -1.4, -0.06], size: [0.7, 0.6, 0.36], color: shirt, soft: 0.1 },
    ],
    [0.95, 2, 0.7],
    120,
  );
  stage.add(matt, body);
  const cap = clay(
    [
      { at: [0, 0.08, -0.06], size: [0.56, 0.56, 0.55], color: hair },
      ...locks.map((lock) => ({ ...lock, color: hair })),
      // The face stays free.
      { at: [0.05, -0.2, 0.46], size: [0.4, 0.56, 0.4], turn: [0, 0, -24], color: hair, carve: true, soft: 0.05 },
    ],
    [0.95, 1.2, 0.8],
    100,
  );
  stage.add(glaze, cap);
  for (const side of [-1, 1])
    stage.add(ink, ball(0.07, 16), place(side * 0.17, -0.02, 0.46, { size: [0.85, 1.2, 0.5] }));
  const smile: Point[] = [
    [-0.13, -0.21, 0.43],
    [0, -0.27, 0.44],
    [0.13, -0.21, 0.43],
  ];
  stage.add(lips, rod(smile, 0.03));
}

const people: readonly Person[] = [
  {
    skin: '#ffb488',
    hair: '#ff5a2c',
    shirt: '#12a8ff',
    locks: [{ at: [0.06, 0.62, -0.1], size: 0.26, soft: 0.08 }],
  },
  {
    skin: '#a85a30',
    hair: '#3a1470',
    shirt: '#ffb41c',
    locks: [{ at: [0.12, 0.42, 0.12], size: [0.46, 0.24, 0.4], turn: [0, 0, -14], soft: 0.1 }],
  },
  {
    skin: '#ffb88c',
    hair: '#ffb01c',
    shirt: '#ff3c9c',
    locks: [-1, 1].map((side) => ({
      at: [side * 0.44, 0, -0.08] as Point,
      to: [side * 0.56, -0.86, 0] as Point,
      size: 0.2,
      end: 0.15,
      soft: 0.12,
    })),
  },
];

/** What streamers wear: two cushions and a bow over the hair. */
function addHeadset(stage: Stage): void {
  const bow = Array.from({ length: 13 }, (_, i): Point => {
    const angle = mix(-1.62, 1.62, i / 12);
    return [Math.sin(angle) * 0.63, Math.cos(angle) * 0.62 + 0.04, 0.02];
  });
  stage.add(gold, rod(bow, 0.07));
  for (const side of [-1, 1]) {
    const ear = place(side * 0.62, -0.02, 0.04, { turn: [0, 90, 0] });
    stage.add(glaze, shaded(cushion(0.42, 0.5, 0.3, 1), '#5a10d8', '#b060ff'), ear);
    stage.add(gold, ring(0.2, 0.05, 40), ear);
  }
}

/** A team behind its sign, which carries the agency's star. */
export default function agency(): Subject {
  return threeQuarter((stage) => {
    for (const [i, person] of people.entries()) {
      const x = [-1.32, 0.7, -0.14][i]!;
      const at = place(x, i < 2 ? 0.46 : 0.72, i < 2 ? -0.3 : 0.1, { turn: [0, 14, 0], size: i < 2 ? 0.98 : 1.14 });
      addPerson(stage.at(at), person);
      if (i === 2) addHeadset(stage.at(at));
    }
    const sign = stage.at(place(0.1, -1.0, 0.66));
    const [wide, tall] = [3.34, 0.88];
    sign.add(glaze, shaded(plate(tile(wide, tall, 0.36), 0.3, 0.05), '#3a0cb8', '#9a44ff'));
    const border = tile(wide, tall, 0.36).getSpacedPoints(72).slice(0, -1);
    const line = border.map(({ x, y }): Point => [x, y, 0.16]);
    sign.add(gold, rod(line, 0.1, { along: 200, closed: true }));
    sign.add(ledge, star(5, 0.5, 0.42), place(0, 0.02, 0.2, { size: 0.5 }));
    for (const side of [-1, 1])
      setStone(sign, roundCut, topaz, place(side * 1.06, 0, 0.24, { size: 0.17 }), { rim: 0.24, claws: 4 });
  });
}
