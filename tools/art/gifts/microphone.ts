/*
 * Models a golden microphone and enamel notes, and animates the microphone as it lands, sways on
 * its foot and sings. `buildMicrophone` only adds parts to a stage it is given, so the caller
 * creates the stage and then builds it, as `microphone` does. In `show`, `beat` pulses the size
 * and the glow together, and `role` holds the pose shared by the microphone, its shine and its
 * glints. Sound rings and notes start from the fixed point `head` and are added before the
 * microphone, so they come out from behind it.
 */
import { burst, glints, hinged, shine, spring, squash, untilEnd } from '../show/acts.ts';
import { type Drawn, type Pose, Show } from '../show/show.ts';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { glint, glow, sweep } from '../studio/lights.ts';
import { candy, enamel, gold, warmGold } from '../studio/looks.ts';
import { bell, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { diamond, pinkSapphire } from '../studio/stones.ts';
import { timing } from '../timing.ts';

const handleLook = enamel('#b00c78');

/** Builds the microphone on its base, 4.1 units high, with the mesh on top. */
export function buildMicrophone(stage: Stage): void {
  // The golden mesh.
  stage.add(warmGold, ball(0.79, 48), place(0, 0.95, 0));
  for (let i = 0; i < 20; i++) {
    // Half a turn is enough, because a wire is a full circle through both poles: 20 wires make 40
    // lines, 9 degrees apart. Their radius of 0.84 keeps them just above the ball of 0.79.
    const angle = (i / 20) * (turn / 2);
    const wire = Array.from({ length: 40 }, (_, step): Point => {
      const up = (step / 40) * turn;
      return [Math.cos(angle) * Math.cos(up) * 0.84, 0.95 + Math.sin(up) * 0.84, Math.sin(angle) * Math.cos(up) * 0.84];
    });
    stage.add(gold, rod(wire, 0.022, { along: 90, around: 7, closed: true }));
  }
  for (let i = -6; i <= 6; i++) {
    // Level rings from -1.35 to 1.35 radians, about 77 degrees up and down. They stop short of the
    // poles, where the wires already crowd together.
    const up = i * 0.225;
    stage.add(
      gold,
      ring(Math.cos(up) * 0.84, 0.022, 90),
      place(0, 0.95 + Math.sin(up) * 0.84, 0, { turn: [90, 0, 0] }),
    );
  }
  stage.add(gold, ring(0.86, 0.085), place(0, 0.95, 0, { turn: [90, 0, 0] }));
  stage.add(
    gold,
    turned([
      [0.3, -0.02],
      [0.6, 0.12],
      [0.66, 0.3],
      [0.58, 0.42],
      [0.3, 0.4],
    ]),
  );
  // The pairs are radius and height, from the foot upwards. The first radius of 0.001 all but
  // closes the bottom.
  stage.add(
    handleLook,
    turned([
      [0.001, -2.3],
      [0.24, -2.3],
      [0.27, -2.2],
      [0.36, -1.1],
      [0.46, -0.1],
      [0.4, 0.02],
    ]),
  );
  // Height, radius and thickness of the golden bands. The radii follow the handle: at -0.52 its
  // profile lies near 0.42 and the band has 0.43. Reshaping the handle means adjusting these too.
  for (const [y, radius, thickness] of [
    [-0.06, 0.47, 0.07],
    [-0.52, 0.43, 0.045],
    [-1.86, 0.305, 0.04],
    [-2.26, 0.25, 0.06],
  ] as const) {
    stage.add(gold, ring(radius, thickness, 80), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  for (let i = 0; i < 12; i++) {
    const angle = (i / 12) * turn;
    // Sets a stone on the wide band and turns it outwards. `place` takes degrees, hence the
    // conversion: stone 3 sits at a quarter turn, with x = 0.9 and a turn of 90.
    const at = place(Math.sin(angle) * 0.9, 0.95, Math.cos(angle) * 0.9, {
      turn: [0, (angle * 360) / turn, 0],
      size: 0.075,
    });
    setStone(stage, smallCut, diamond, at, { plain: true });
    // A thread that winds 1.5 radians round the handle, left or right by `side`, from -0.56 down
    // to -1.84, just between two of the bands. Its radius shrinks from 0.442 to 0.322 to stay on
    // the narrowing handle.
    const strand = (side: number) =>
      Array.from({ length: 12 }, (_, step): Point => {
        const t = step / 11;
        const around = angle + side * t * 1.5;
        const radius = 0.43 - 0.12 * t + 0.012;
        return [Math.sin(around) * radius, -0.56 - 1.28 * t, Math.cos(around) * radius];
      });
    // Odd steps alone carry threads, which gives six starting points with two directions each. The
    // crossings form a lattice.
    if (i % 2) for (const side of [-1, 1]) stage.add(gold, rod(strand(side), 0.016, { along: 40, around: 7 }));
  }
  setStone(stage, roundCut, pinkSapphire, place(0, -0.29, 0.46, { turn: [-4, 0, 0], size: 0.13 }), { rim: 0.2 });
}

function microphone(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 4.4, at: [0, -0.35, 0], lift: 4, tilt: 36, cells: 180 });
  buildMicrophone(stage);
  stage.build().fit(0.03);
  const spots = [{ at: [-0.3, 1.45, 0.7] as Point, size: 46, phase: 0.25 }];
  return { stage, finish: { exposure: 1.12 }, pose: (t) => twinkle(stage, spots, t) };
}

/** A musical note of glossy enamel. `pair` makes two with a beam. */
const note = (color: string, pair: boolean) => (): Subject => {
  const stage = new Stage({ width: 84, height: 84, view: 2.6 });
  const look = candy(color);
  const heads = pair ? [-0.62, 0.5] : [-0.2];
  for (const x of heads) {
    stage.add(look, ball(0.36), place(x, -0.8, 0, { turn: [0, 0, 24], size: [1.15, 0.8, 0.7] }));
    stage.add(
      look,
      rod(
        [
          [x + 0.34, -0.7, 0],
          [x + 0.36, 0.85, 0],
        ],
        0.09,
        { along: 6 },
      ),
    );
  }
  // The ends have to meet the stems, which lean to x + 0.36 at the top: -0.62 + 0.36 is -0.26 and
  // 0.5 + 0.36 is 0.86 for the pair, and -0.2 + 0.36 is 0.16 for the single note. Moving a head
  // means moving these points.
  const beam: Point[] = pair
    ? [
        [-0.27, 0.78, 0],
        [0.86, 1, 0],
      ]
    : [
        [0.16, 0.85, 0],
        [0.4, 0.42, 0],
        [0.72, 0.2, 0],
        [0.62, -0.24, 0],
      ];
  // The beam keeps one thickness, while the flag of a single note tapers from 0.14 to 0.028.
  stage.add(look, rod(beam, pair ? 0.17 : (t) => 0.14 * (1 - 0.8 * t), { along: 24 }));
  return { stage: stage.build().fit(0.05) };
};

export default {
  pictures: {
    microphone: { subject: microphone },
    note1: { subject: note('#ff2f96', false) },
    note2: { subject: note('#8a3cff', true) },
    note3: { subject: note('#ffb81c', false) },
    glow: glow('#ff5ab0', 96),
    sweep: sweep([170, 360]),
    glint: glint(),
  },
  still: 'microphone',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.microphone;
    const show = new Show(pictures, { width: 480, height: 480, seconds });
    const foot = { x: -140, y: 150 };
    // Four pulses, 0.38 seconds apart. They swell the microphone by up to about 7 percent and
    // brighten the glow at the same time.
    const beat = (t: number) =>
      [0, 0.38, 0.76, 1.14].reduce((sum, after) => sum + bell(moments.sings + after, 0.08, t), 0);
    const role = (t: number): Pose => {
      const [wide, high] = squash(t - moments.lands, 0.12);
      const size = 0.92 * spring(t - moments.lands + 0.2, 0.8, 1.2) * (1 + 0.07 * beat(t));
      // The pose is given at the foot, which therefore stays put while the microphone turns,
      // squashes and pulses. The 0.92 in x and y is the resting size, so at rest the centre comes
      // out at 240, 262; change all three together. The entry tilt of -50 degrees dies away
      // quickly: after half a second -50 * exp(-3.5) leaves about -1.5.
      return hinged(
        {
          x: 240 + foot.x * 0.92,
          y: 262 + foot.y * 0.92,
          size: [size * wide, size * high],
          turn:
            -50 * Math.exp(-7 * t) +
            7 * Math.sin((t - moments.sings) * 8.3) * ease(moments.sings - 0.1, moments.sings + 0.1, t),
          alpha: untilEnd(t, seconds, 0.3),
        },
        foot,
      );
    };
    // A fixed point in the picture, which does not follow the swaying microphone.
    const head = { x: 300, y: 188 };
    show.add('glow', (t) => ({
      x: 250,
      y: 230,
      size: 4.4 * ease(0.1, 0.5, t),
      alpha: (0.45 + 0.25 * beat(t)) * untilEnd(t, seconds, 0.6),
    }));
    // Sound waves as rings, of which several are visible at once. They fade before the edge of the picture.
    for (let i = 0; i < 7; i++) {
      const start = moments.sings + i * 0.19;
      show.draw(
        (t): readonly Drawn[] => {
          // The range begins 0.3 seconds before the ring appears, so a ring is already wider than
          // 40 and on the move when it becomes visible. At its full radius of 172 it reaches x =
          // 472 and y = 16, still inside the picture.
          const part = ease(-0.3, 0.8, t - start);
          const radius = mix(40, 172, part);
          return [{ ellipse: [radius, radius], stroke: i % 2 ? '#ffd27a' : '#ff9ad6', width: mix(10, 2, part) }];
        },
        (t) =>
          t < start || t > start + 0.8
            ? undefined
            : {
                ...head,
                alpha: 0.9 * ease(0, 0.1, t - start) * ease(0.8, 0.35, t - start) * untilEnd(t, seconds, 0.3),
              },
      );
    }
    // The angles run from nearly left over the top to slightly below right, so most notes fly
    // upwards, and the negative gravity keeps lifting them.
    burst(show, {
      pictures: ['note1', 'note2', 'note3'],
      count: 13,
      at: moments.sings,
      over: 1.1,
      ...head,
      area: [40, 40],
      speed: [260, 480],
      angle: [-175, 20],
      drag: 1.6,
      gravity: -40,
      life: [0.9, 1.3],
      size: [0.5, 1],
      seed: 6,
    });
    show.add('microphone', role);
    shine(show, 'microphone', role, [moments.sings + 0.3], 0.6);
    glints(show, role, [
      { x: 60, y: -104, size: 1.5, at: moments.sings },
      { x: 16, y: -14, size: 1, at: moments.sings + 0.5 },
      { x: 118, y: -46, size: 1.1, at: moments.sings + 0.95 },
    ]);
    return show;
  },
} satisfies Gift;
