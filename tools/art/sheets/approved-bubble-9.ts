/*
 * Animates a blue dragon head with a golden ring around it and a ringed planet that circles along
 * that ring. One ellipse in pixels, through onOrbit, drives the hoop's shape, the planet's path
 * and the mask for the near half, so the three stay aligned. Since the pictures are flat, depth
 * comes from the order of the layers: hoop and far planet first, then the head, then the near half
 * of the hoop and the near planet.
 */
import { Color } from 'three';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight, palaceLight } from '../studio/lamps.ts';
import { glint, glow, type Light } from '../studio/lights.ts';
import { blend, dye } from '../studio/locks.ts';
import { type Look, warmGold } from '../studio/looks.ts';
import { clamp, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, ring, rod, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import type { Coat } from '../subjects/dragon_head.ts';
import { breathingHead, bubbleShow, flash, phase, sway } from './approved.ts';

/**
 * This bubble has its own canvas size, which the head, the hoop, the mask and the show must share,
 * because they are laid over each other at the same middle.
 */
const size = { width: 320, height: 202 };
const unit = 100;
const poses = 48;
const finish = { exposure: 1.15, glow: 0.6, threshold: 1.5, rim: ['#020c2a', 0.007] as const };

const celestial: Coat = {
  skin: '#b4dcff',
  pale: '#ffffff',
  scale: '#7cb8ff',
  lining: '#1438b8',
  mane: dye('#1040d0', '#3ca0ff', '#a8f0ff', '#f0fcff'),
  shade: dye('#0a2ca8', '#2c78ff', '#70c4ff', '#a8e0ff'),
  iris: ['#fff4b0', '#ffb030'],
  antlers: ['#e0a030', '#fff0b8'],
};
const glass: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.25,
  clearcoat: 1,
  emissive: '#ffffff',
  emissiveIntensity: 0.25,
};

const head = (): Subject =>
  breathingHead({
    size,
    view: 3.3,
    at: [-0.28, 0.3, -0.1],
    turn: 40,
    light: dayLight,
    finish,
    pose: { coat: celestial, antlers: [1, 0.74, 0.95], bold: 1.4 },
  });

/** The orbit, in pixels: its middle, half axes and tilt in degrees. */
const orbit = { x: 163, y: 122, wide: 133, tall: 38, tilt: -13 };

/** A point on the orbit. The first half is in front of the head. */
function onOrbit(part: number): { x: number; y: number } {
  const [cos, sin] = [Math.cos(part * turn), Math.sin(part * turn)];
  const tilt = (orbit.tilt / 360) * turn;
  // Pixel y grows downwards, so a positive sine, for parts from 0 to 0.5, gives the lower half of
  // the ellipse.
  const [x, y] = [orbit.wide * cos, orbit.tall * sin];
  // Rotates by the tilt. Part 0 lands at about (293, 92), so the right end is raised.
  return { x: orbit.x + x * Math.cos(tilt) - y * Math.sin(tilt), y: orbit.y + x * Math.sin(tilt) + y * Math.cos(tilt) };
}

function hoop(): Subject {
  const stage = new Stage({ ...size, view: size.height / unit, distance: 20, cells: 100, light: palaceLight });
  // The points stop one step short of the start, and closed joins the last to the first.
  const line = Array.from({ length: 64 }, (_, i): Point => {
    const { x, y } = onOrbit(i / 64);
    // From pixels to scene units around the middle, with y flipped: (292.6, 92.1) becomes about
    // (1.33, 0.09).
    return [(x - size.width / 2) / unit, (size.height / 2 - y) / unit, 0];
  });
  stage.add(warmGold, rod(line, 0.04, { along: 240, closed: true }));
  stage.build();
  return { stage, finish };
}

/** The area in which the orbit is in front of the head. */
const near: Light = {
  ...size,
  color: (x, y) => {
    // The incoming coordinates run from -1 to 1; this makes them pixels relative to the orbit's
    // middle.
    const [across, down] = [((x + 1) / 2) * size.width - orbit.x, ((y + 1) / 2) * size.height - orbit.y];
    const tilt = (orbit.tilt / 360) * turn;
    // The distance in pixels below the orbit's tilted long axis, used as opacity. It is clamped,
    // so the mask is empty above the axis, full from one pixel below it, and has a soft edge
    // between.
    return [255, 255, 255, 255 * clamp(down * Math.cos(tilt) - across * Math.sin(tilt))];
  },
};

function planet(): Subject {
  const stage = new Stage({ width: 64, height: 64, view: 2.6, cells: 60, light: dayLight });
  const [deep, sea, cloud] = ['#1c4cff', '#58d0ff', '#ffffff'].map((color) => new Color(color)) as [
    Color,
    Color,
    Color,
  ];
  // The white share is 0.8 times a sine minus 0.3, so it peaks at 0.5 and the clouds form slanting
  // bands that are never fully white.
  stage.add(
    glass,
    tinted(ball(0.72, 40), ({ x, y }) => blend(blend(deep, sea, 0.5 + y), cloud, 0.8 * Math.sin(7 * y + 2 * x) - 0.3)),
    place(0, 0, 0, { turn: [0, 0, 20] }),
  );
  stage.add(warmGold, ring(1.05, 0.09, 60), place(0, 0, 0, { turn: [74, 16, 0] }));
  stage.build();
  return { stage, finish: { ...finish, rim: ['#020c2a', 0.03] } };
}

export default {
  pictures: {
    head: { subject: head, frames: poses, samples: 1 },
    hoop: { subject: hoop },
    near,
    planet: { subject: planet },
    glow: glow('#4c9cff', 120),
    star: glow('#d8f0ff', 14, 1),
    glint: glint('#f0f8ff', 64),
  },
  still: 'head0',
  format: 'webp',
  show: (pictures) => {
    const show = bubbleShow(pictures, size);
    const middle = { x: size.width / 2, y: size.height / 2 };
    // Two rounds per loop. The moon is larger where it is near.
    const moving = (before: boolean) => (t: number) => {
      // The offset sets the start: at phase 0 the planet is at 0.42, still in front, and at phase
      // 0.04 it reaches 0.5 and passes behind.
      const part = (phase(t) * 2 + 0.42) % 1;
      // The planet is added twice, with opposite values of before, and for any moment just one of
      // the two layers gets a position.
      if (part < 0.5 !== before) return undefined;
      // Size peaks at 1.02 in the middle of the near half and falls to 0.62 in the middle of the
      // far half.
      return { ...onOrbit(part), size: 0.82 + 0.2 * Math.sin(part * turn), turn: orbit.tilt };
    };
    show.matte('near', () => middle);
    show.add('hoop', () => middle);
    show.add('planet', moving(false));
    show.film(
      'head',
      poses,
      (t) => Math.round(phase(t) * 2 * poses) % poses,
      (t) => ({ x: middle.x, y: middle.y + 1.5 * sway(t, 2) }),
    );
    // The same hoop again, limited to the near mask, so that only its front half crosses the head.
    show.add('hoop', () => middle, 'near');
    show.add('planet', moving(true));
    for (const [i, [x, y]] of [
      [30, 40],
      [292, 38],
      [48, 180],
    ].entries())
      show.add('star', (t) => ({ x: x!, y: y!, size: 1.3, alpha: 0.5 + 0.5 * sway(t, 2 + (i % 2), i / 5) }));
    show.add('glint', flash(0.2, { x: 224, y: 24 }, 1));
    show.add('glint', flash(0.65, { x: 110, y: 84 }, 0.8));
    return show;
  },
} satisfies Gift;
