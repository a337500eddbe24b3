import { clay, type Lump } from '../studio/clay.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { mix } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { cushion, plate, ring, rod, tile, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { glaze, ledge, shaded, threeQuarter } from './view.ts';

/** Rougher than the rims, because a large smooth surface would reflect its neighbours as dark patches. */
const face: Look = { ...warmGold, color: '#ffffff', roughness: 0.36, emissive: '#ffae18', emissiveIntensity: 0.5 };

interface Bust {
  hair: [below: string, above: string];
  shirt: [below: string, above: string];
  /** The shape of the hair in addition to the cap over the head. */
  locks: readonly Omit<Lump, 'color'>[];
}

const white = '#ffffff';

/**
 * A golden head without a face, with hair and shoulders of enamel. The head is centred on the origin and has the radius
 * 0.5.
 */
function addBust(stage: Stage, { hair, shirt, locks }: Bust): void {
  // Flat at the front. A ball would reflect the shoulders, which looks like a grin.
  stage.add(face, shaded(cushion(0.94, 1.1, 0.83, 1), '#ffc04c', '#fff0a8'));
  stage.add(
    face,
    shaded(
      turned([
        [0.22, -0.78],
        [0.21, -0.6],
        [0.23, -0.3],
      ]),
      '#b85808',
      '#e89020',
    ),
  );
  const shoulders = clay(
    [
      { at: [-0.38, -0.9, -0.04], to: [0.38, -0.9, -0.04], size: 0.28, color: white },
      { at: [0, -0.7, -0.04], size: [0.34, 0.16, 0.3], color: white, soft: 0.2 },
      { at: [-0.42, -1.08, -0.04], to: [0.42, -1.08, -0.04], size: 0.26, color: white, soft: 0.1 },
    ],
    [0.95, 1.5, 0.7],
    120,
  );
  stage.add(glaze, shaded(shoulders, ...shirt));
  const cap = clay(
    [
      { at: [0, 0.08, -0.07], size: [0.57, 0.58, 0.56], color: white },
      ...locks.map((lock) => ({ ...lock, color: white })),
      // Cuts the hair away from the face.
      { at: [0.06, -0.34, 0.44], size: [0.46, 0.72, 0.48], turn: [0, 0, -24], color: white, carve: true, soft: 0.04 },
    ],
    [0.95, 1.2, 0.8],
    110,
  );
  stage.add(glaze, shaded(cap, ...hair));
}

const pink: [string, string] = ['#c00868', '#ff4ca8'];
const violet: [string, string] = ['#4a10c0', '#a050ff'];
const blue: [string, string] = ['#0858d8', '#28c0ff'];

const team: readonly Bust[] = [
  { hair: pink, shirt: blue, locks: [{ at: [0, 0.68, -0.12], size: 0.27, soft: 0.06 }] },
  {
    hair: blue,
    shirt: violet,
    locks: [{ at: [0.1, 0.46, 0.14], size: [0.48, 0.25, 0.42], turn: [0, 0, -14], soft: 0.08 }],
  },
  {
    hair: violet,
    shirt: pink,
    locks: [-1, 1].map((side) => ({
      at: [side * 0.4, 0, -0.12] as Point,
      to: [side * 0.55, -0.52, -0.02] as Point,
      size: 0.2,
      end: 0.19,
      soft: 0.12,
    })),
  },
];

/** A headset: two ear cushions and a band over the hair. */
function addHeadset(stage: Stage): void {
  const bow = Array.from({ length: 13 }, (_, i): Point => {
    const angle = mix(-1.62, 1.62, i / 12);
    return [Math.sin(angle) * 0.66, Math.cos(angle) * 0.64 + 0.04, 0.04];
  });
  stage.add(gold, rod(bow, 0.085));
  for (const side of [-1, 1]) {
    const ear = place(side * 0.66, -0.02, 0.06, { turn: [0, 90, 0] });
    stage.add(glaze, shaded(cushion(0.5, 0.58, 0.32, 1), ...pink), ear);
    stage.add(gold, ring(0.25, 0.06, 40), ear);
  }
}

/** Three streamers behind the agency's star. */
export default function agency(): Subject {
  return threeQuarter((stage) => {
    for (const [i, bust] of team.entries()) {
      const x = [-1.14, 0.92, 0][i]!;
      const at = place(x, i < 2 ? 0.1 : 0.36, [-0.1, -0.4, 0.06][i]!, { turn: [0, 14, 0], size: i < 2 ? 1.04 : 1.28 });
      addBust(stage.at(at), bust);
      if (i === 2) addHeadset(stage.at(at));
    }
    const sign = stage.at(place(0, -1.12, 0.66));
    const [wide, tall] = [2.8, 0.46];
    sign.add(glaze, shaded(plate(tile(wide, tall, 0.2), 0.3, 0.05), '#3a0cb8', '#9a44ff'));
    const border = tile(wide, tall, 0.2).getSpacedPoints(72).slice(0, -1);
    const line = border.map(({ x, y }): Point => [x, y, 0.16]);
    sign.add(gold, rod(line, 0.085, { along: 200, closed: true }));
    sign.add(ledge, star(5, 0.5, 0.42), place(0, 0.04, 0.26, { size: 0.64 }));
  });
}
