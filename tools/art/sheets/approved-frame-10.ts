/*
 * Renders a round picture frame with a dragon wound around it, a crown, jewels and a burning pearl
 * at the tail, and animates them. Shapes are placed relative to the elliptical opening through rim
 * and outwards, in scene units at 100 pixels each, and pixel converts such points for the show.
 * Body and crown are rendered twice, plain and bright, and moving masks reveal the bright copy as
 * light passes. The head has poses that refill a single stage; the other subjects are still
 * pictures.
 */
import { Color, Vector3 } from 'three';
import { Show } from '../show/show.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { emberLight } from '../studio/lamps.ts';
import { glint, glow, sweep } from '../studio/lights.ts';
import { blend, dye, lock } from '../studio/locks.ts';
import { gold, type Look, pearl } from '../studio/looks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { ruby, sapphire } from '../studio/stones.ts';
import { addDragonBody } from '../subjects/dragon_body.ts';
import { addDragonHead, ivory, lacquer, metal } from '../subjects/dragon_head.ts';
import { addOpenCrown } from '../subjects/open_crown.ts';
import { capCloth } from '../subjects/royal_crown.ts';
import { flash } from './approved.ts';

const side = 384;
const unit = 100;
/** The ellipse where the user's picture is visible, in pixels. */
const free = [190, 180.8, 113.2, 99.8] as const;
/**
 * The opening in scene units, measured from the middle of the frame with y upwards: its middle is
 * (-0.02, 0.112) and its half axes are 1.132 and 0.998.
 */
const [midX, midY, wide, tall] = [
  (free[0] - side / 2) / unit,
  (side / 2 - free[1]) / unit,
  free[2] / unit,
  free[3] / unit,
];

const fire = dye('#5a0618', '#f0203a', '#ff9a2a', '#ff7a3a');
const ember = dye('#e0142e', '#ff8a2a', '#ffd060', '#ffba45');
const gilt = dye('#ffba45', '#ffba45', '#ffe0a0', '#ffe0a0');

/** A point at a distance from the edge of the user's picture. The angle is counterclockwise from the right. */
function rim(angle: number, away: number, z = 0): Vector3 {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  // The normal of the ellipse, not the direction from its middle, so a constant distance gives a
  // band of even width.
  const out = new Vector3(cos / wide, sin / tall, 0).normalize();
  return new Vector3(midX + wide * cos, midY + tall * sin, z).addScaledVector(out, away);
}
/**
 * The same normal for a point that is already known, on or off the edge. The division is by
 * squares here because x and y still contain the half axes.
 */
const outwards = ({ x, y }: Vector3) => new Vector3((x - midX) / wide ** 2, (y - midY) / tall ** 2, 0).normalize();

const scarlet = capCloth('#c80a1c');
const burning: Look = { color: '#ffffff', metalness: 0, roughness: 0.15, emissive: '#ffffff', emissiveIntensity: 0.7 };

/**
 * The view follows from the height, so pictures of any size have the same scale and fit together
 * when placed at the pixel of their own middle.
 */
const stageOf = (width: number, height: number, at: Point, cells: number) =>
  new Stage({ width, height, view: height / unit, at, distance: 40, cells, light: emberLight });
const finish = { exposure: 1.1, glow: 0.9, threshold: 1.4, rim: ['#2a0208', 0.005] as const };

/** The same subject in bright light, which is visible where light moves over it. */
const lit = (subject: () => Subject) => (): Subject => {
  // Runs the subject again for a second stage of the same shape, so the bright picture covers the
  // plain one exactly.
  const { stage, finish } = subject();
  return { stage, finish: { ...finish, exposure: 3.2, saturation: 1.2, glow: 0 } };
};

/** The ring, and the dragon's body that winds around it. */
function body(): Subject {
  const stage = stageOf(side, side, [0, 0, 0], 230);
  // Makes one closed ring at a given distance from the opening.
  const hoop = (away: number, thick: number, high: number, color: string, twisted = 0) => {
    const line = way(
      Array.from({ length: 64 }, (_, i) => rim((i / 64) * turn, away, 0.02)),
      true,
    );
    return limb(line, {
      up: [0, 0, 1],
      along: 420,
      around: 12,
      size: () => [thick, high],
      // Adding the angle around the section to the position along the ring turns the ridges into a
      // spiral like a rope. The 90 is a whole number, so the pattern meets itself without a seam.
      relief: (t, angle) => twisted * Math.sin(t * turn * 90 + angle),
      tint: () => new Color(color),
    });
  };
  // Two gold rings border a dark red band, and only the outer one is twisted.
  stage.add(metal, hoop(0.026, 0.048, 0.05, '#ffba45'));
  stage.add(metal, hoop(0.235, 0.032, 0.045, '#ffba45', 0.2));
  stage.add(lacquer, hoop(0.14, 0.085, 0.045, '#8c0c22'));
  for (let i = 0; i < 40; i++) {
    // Raised to 0.065, so the beads sit on the front of the red band.
    const { x, y, z } = rim((i / 40) * turn, 0.14, 0.065);
    if (i % 2) stage.add(gold, ball(0.026, 14), place(x, y, z));
    else stage.add(pearl, ball(0.044), place(x, y, z));
  }

  const spots: (Point | Vector3)[] = [
    [1.3, 1, 0.1],
    [1.47, 0.78, 0.02],
    [1.51, 0.48, 0.1],
  ];
  // Two and a half windings around the ring, clockwise from the right side past the bottom. The
  // points before the loop form the neck and those after it the tail.
  for (let i = 0; i <= 40; i++) {
    const t = i / 40;
    const angle = t * 2.5 * turn + 0.9;
    // The cosine is squared so that the body bulges outwards at both crossings between front and
    // back. Its line thus stays at least 0.15 outside the opening. At t = 0 the distance is about
    // 0.25 and z about 0.16.
    spots.push(rim(mix(0.1, -3.75, t), 0.19 + 0.16 * Math.cos(angle) ** 2 - 0.04 * t, 0.2 * Math.sin(angle)));
  }
  spots.push([-1.28, 0.98, 0.1], [-1.56, 1.06, 0.14], [-1.7, 1.28, 0.14], [-1.6, 1.52, 0.12], [-1.38, 1.59, 0.12]);
  const line = way(spots);
  // The body gets thinner towards the tail and slightly at the neck, and its back faces away from
  // the picture all along the way.
  addDragonBody(stage, line, {
    half: (t) => mix(0.19, 0.062, ease(0.45, 1, t)) * (1 - 0.15 * ease(0.12, 0, t)),
    up: (t) => outwards(line.getPointAt(t)),
    flames: { count: 76, dye: fire },
  });
  const [end, forward] = [line.getPointAt(1), line.getTangentAt(1)];
  // Seven locks fan out from the tail. The middle one is the longest at 0.42, the outer ones
  // measure 0.27.
  for (let i = -3; i <= 3; i++) {
    // Set back along the tail, so that the locks grow out of the body and not from its very tip.
    const root = end.clone().addScaledVector(forward, -0.08);
    const direction = forward.clone().add(new Vector3(0, i * 0.3, 0.08 * i));
    // Locks below the middle bend down, the others up.
    const bend: Point = [0, i < 0 ? -1 : 1, 0];
    stage.add(lacquer, lock(root, direction, bend, 0.42 - Math.abs(i) * 0.05, 0.07, fire, { curl: 0.5 }));
  }
  // Lower right and lower left, in radians. Here and in the ruby's loop below, way is a sign that
  // hides the imported function of that name, so curves can't be made with it inside these loops.
  for (const [angle, way] of [
    [-0.62, 1],
    [-2.62, -1],
  ] as const)
    addPaw(stage, angle, way);

  // The large ruby between golden leaves.
  const foot = rim(-turn / 4, 0.35, 0.3);
  for (const way of [-1, 1]) {
    for (let i = 0; i < 4; i++) {
      // Each further leaf starts lower, nearer to the middle and deeper, so the earlier ones
      // overlap it.
      const root = foot.clone().add(new Vector3(way * (0.12 - i * 0.03), 0.06 - i * 0.07, -0.02 - i * 0.02));
      // The direction turns from outwards and up (0.5) for the first leaf to outwards and down
      // (-1) for the last.
      const leaf = lock(root, [way, 0.5 - i * 0.5, 0], [0, 1, 0], 0.48 - i * 0.045, 0.11, gilt, {
        curl: 0.35,
        thick: 0.3,
      });
      stage.add(metal, leaf);
    }
  }
  setStone(stage, grandCut, ruby, place(foot.x, foot.y, foot.z, { size: 0.22 }), { rim: 0.14, beads: true });
  setStone(stage, roundCut, ruby, place(foot.x, foot.y - 0.37, foot.z, { size: 0.08 }), { rim: 0.2, claws: 4 });
  stage.build();
  return { stage, finish };
}

/** Smooth gold with ivory claws, because scales would be invisible on those of the body. */
function addPaw(stage: Stage, angle: number, way_: number): void {
  // Makes a limb that is slightly flatter than wide. The sign parameter is called way_ because way
  // is needed here as a function.
  const part = (points: Vector3[], size: (t: number) => number, tint: (t: number) => Color, look = metal) =>
    stage.add(look, limb(way(points), { along: 26, around: 16, size: (t) => [size(t), size(t) * 0.9], tint }));
  const [skin, cream, root] = [new Color('#ffba45'), new Color('#ffd68c'), new Color('#ffc878')];
  const palm = rim(angle, 0.3, 0.36);
  // The wrist rises from close to the ring to above the palm. The sign decides from which side it
  // comes, which mirrors the two paws.
  const wrist = [
    rim(angle + way_ * 0.22, 0.28, 0.08),
    rim(angle + way_ * 0.12, 0.35, 0.36),
    rim(angle, 0.27, 0.42),
    rim(angle, 0.2, 0.38),
  ];
  part(
    wrist,
    () => 0.1,
    () => skin,
  );
  // The middle toe has no spread; the outer two take the same steps to either side of the paw's
  // angle.
  for (const toe of [-1, 0, 1]) {
    const at = (spread: number, away: number, z: number) => rim(angle + toe * spread, away, z);
    // The cosine makes almost two waves along the toe, so its thickness varies between 0.042 and
    // 0.066 like knuckles.
    part(
      [palm, at(0.13, 0.24, 0.47), at(0.2, 0.15, 0.42)],
      (t) => 0.054 + 0.012 * Math.cos(t * 12),
      () => cream,
    );
    // The claw continues from the toe's end towards the opening and dips at its tip. Its thickness
    // falls from 0.051 to 0.001, so it looks pointed without reaching zero.
    const claw = [at(0.18, 0.17, 0.42), at(0.21, 0.085, 0.43), at(0.2, 0.03, 0.34)];
    part(
      claw,
      (t) => 0.05 * (1 - t) ** 0.9 + 0.001,
      (t) => blend(root, new Color('#fff4e0'), t * 2.5),
      ivory,
    );
    const direction = outwards(palm).add(new Vector3(toe * 0.5, 0.3, 0.1));
    const tuft = lock(rim(angle + way_ * 0.12, 0.36, 0.36), direction, [way_, 0.3, 0], 0.3, 0.07, fire, { curl: 0.5 });
    stage.add(lacquer, tuft);
  }
}

/** The position of the head's picture in the frame. */
const headAt: Point = [1.045, 1.12, 0];
const poses = 34;

function head(): Subject {
  const stage = stageOf(190, 190, headAt, 100);
  const shaped = (t: number) => {
    // Cosine and sine are a quarter beat apart, so the head moves in a small loop of 2 by 6
    // degrees and does not just swing to and fro.
    const [nod, look] = [2 * Math.cos(t * turn), 6 * Math.sin(t * turn)];
    const tilted = place(headAt[0] + 0.03, headAt[1] + 0.05, 0.5, { turn: [0, 0, -31 + nod], size: 0.53 });
    stage.clear();
    // Two nested placements: the outer one tilts and nods the head in the picture plane, the inner
    // one turns its face sideways.
    addDragonHead(stage, within(tilted, place(0, 0, 0, { turn: [-2.9, -48.7 + look, 0] })), {
      detail: 0.034,
      long: 0.4,
      antlers: [0.8, 0.6, 0.56],
      bold: 1.3,
      blown: t * turn,
    });
    return stage;
  };
  // Fills the stage once up front; later poses empty it and build it again.
  shaped(0).build();
  return {
    stage,
    finish: { ...finish, exposure: 1.25 },
    pose: (t) => {
      shaped(t).build({ mirrors: false });
      return undefined;
    },
  };
}

function crown(): Subject {
  // The middle of this view is also crownAt in the show; both have to change together.
  const stage = stageOf(170, 130, [midX, 1.45, 0], 140);
  const stand = place(midX - 0.05, 1.16, 0, { turn: [5, 0, 0], size: [0.46, 0.47, 0.46] });
  addOpenCrown(stage, stand, { stones: [ruby, sapphire], cap: scarlet, tall: 1.12 });
  stage.build();
  return { stage, finish: { ...finish, exposure: 1.25 } };
}

/** The pearl, held by the tail. */
function wish(): Subject {
  const stage = stageOf(64, 64, [0, 0, 0], 60);
  for (let i = 0; i < 9; i++) {
    const angle = (i / 9) * turn;
    const out = new Vector3(Math.cos(angle), Math.sin(angle), -0.2);
    // Cloned because out is used again as the lock's direction.
    const root = out.clone().multiplyScalar(0.09);
    stage.add(lacquer, lock(root, out, [-out.y, out.x, 0], 0.2, 0.055, ember, { curl: 0.9 }));
  }
  const [deep, bright] = [new Color('#ff6a10'), new Color('#ffd070')];
  stage.add(
    burning,
    tinted(ball(0.14, 32), ({ x, y }) => blend(deep, bright, 0.5 + 3.5 * y - 2 * x)),
  );
  stage.build();
  return { stage, finish };
}

/**
 * At 24 frames a second this makes 135 frames per loop, so the 68 head poses of two rounds last
 * about two frames each.
 */
const seconds = 5.625;
/**
 * The reverse of the conversion for the opening: [1.045, 1.12] becomes (296.5, 80).
 */
const pixel = ([x, y]: readonly number[]) => ({ x: side / 2 + x! * unit, y: side / 2 - y! * unit });
const crownAt = pixel([midX, 1.45]);

export default {
  pictures: {
    body: { subject: body },
    litBody: { subject: lit(body) },
    crown: { subject: crown },
    litCrown: { subject: lit(crown) },
    wish: { subject: wish },
    head: { subject: head, frames: poses, samples: 1 },
    glow: glow('#ff6a1c', 120),
    gleam: glow('#ffffff', 150),
    follower: glow('#ffffff', 150),
    blood: glow('#ff5060', 80, 0.3),
    sweep: sweep([60, 130]),
    glint: glint('#fff6d8', 72),
  },
  still: 'body',
  format: 'webp',
  free,
  show: (pictures) => {
    const show = new Show(pictures, { width: side, height: side, seconds, rate: 24 });
    const middle = { x: side / 2, y: side / 2 };
    // Whole numbers of rounds bring the wave back to its start at the end of the loop.
    const wave = (t: number, rounds: number, from = 0) => Math.sin((t / seconds) * rounds * turn + from);
    // The part is subtracted, so a growing part moves clockwise, as the body does from head to
    // tail.
    const onRing = (part: number, away: number) => pixel(rim(turn * (0.1 - part), away).toArray());
    // Light that moves down the body from head to tail, which makes it seem to move.
    const lights = ['gleam', 'follower'] as const;
    // The two lights are half a ring apart, and each makes one full round per loop.
    for (const [i, light] of lights.entries())
      show.matte(light, (t) => ({ ...onRing(t / seconds + i / 2, 0.22), size: 1.1 }));
    // Crosses the crown in the first third of the loop, from 130 pixels left of its middle to 130
    // right, and then waits there, beyond the crown picture's half width of 85.
    show.matte('sweep', (t) => ({
      x: crownAt.x - 130 + 260 * Math.min(1, (t / seconds) * 3),
      y: crownAt.y,
      size: 1.3,
    }));
    show.add('body', () => middle);
    // One bright copy for each light, each limited to its own mask.
    for (const light of lights) show.add('litBody', () => middle, light);
    // Sits on the large ruby, whose middle is rim(-turn / 4, 0.35), at y = 0.112 - 0.998 - 0.35 =
    // -1.236.
    show.add('blood', (t) => ({ ...pixel([midX, -1.24]), size: 0.8, alpha: 0.3 + 0.25 * wave(t, 2) }));
    // Shared by the pearl and its glow, inside the curl made by the last points of the body.
    const tail = pixel([-1.4, 1.29]);
    show.add('glow', (t) => ({ ...tail, size: 0.62 + 0.08 * wave(t, 3), alpha: 0.6 + 0.25 * wave(t, 3) }));
    show.add('wish', (t) => ({ ...tail, turn: (-360 * t) / seconds }));
    show.add('crown', () => crownAt);
    show.add('litCrown', () => crownAt, 'sweep');
    show.film(
      'head',
      poses,
      (t) => Math.round((t / seconds) * 2 * poses) % poses,
      () => pixel(headAt),
    );
    // Position in scene units, start within the loop, and size; the starts are spread out so that
    // the glints take turns.
    const stars = [
      [-0.02, 1.7, 0.3, 0.5],
      [1.46, 1.56, 0.52, 0.6],
      [-0.09, -1.15, 0.7, 0.9],
      [-1.44, 0.1, 0.88, 0.6],
      [1.36, -0.1, 0.1, 0.55],
    ] as const;
    for (const [x, y, start, size] of stars) show.add('glint', flash(start, pixel([x, y]), size, seconds));
    return show;
  },
} satisfies Gift;
