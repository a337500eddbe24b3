/*
 * Builds a glowing visor with a small display, a separate line of light that lies in front of it,
 * and three kinds of particles. Angles in degrees and heights are turned into points by a single
 * curve function, so glass, rims and display share the same bend. Small steps in the distance from
 * that curve decide what lies on top. The edge pieces at the temples are flat and are placed in
 * their own frames.
 */
import type { Subject } from '../studio/gift.ts';
import { wornLight } from '../studio/lamps.ts';
import { type Look, lit } from '../studio/looks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { plate, rod, surface, tile } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import type { Worn } from '../studio/worn.ts';

const glass: Look = {
  color: '#06304a',
  metalness: 0.3,
  roughness: 0.05,
  clearcoat: 1,
  clearcoatRoughness: 0.02,
  iridescence: 1,
  iridescenceIOR: 1.8,
  transparent: true,
  opacity: 0.62,
};
const shell: Look = { color: '#1c2230', metalness: 0.8, roughness: 0.3, clearcoat: 0.8, clearcoatRoughness: 0.1 };
const chrome: Look = { color: '#cfd8e6', metalness: 1, roughness: 0.16, userData: { patina: false } };
const cyan = lit('#22e4ff', 2.4);
const magenta = lit('#ff2ab0', 2.6);
const dim = lit('#1aa8d8', 1.1);

/** A point on the curved visor. `angle` 0 is in front of the nose. */
const on = (angle: number, y: number, out = 0): Point => {
  // The curve is an ellipse around z = -0.74: angle 0 gives z = 0.4 and angle 90 gives x = 1.2. A
  // positive out moves the point away from the face.
  const a = (angle * Math.PI) / 180;
  return [Math.sin(a) * (1.2 + out), y, -0.74 + Math.cos(a) * (1.14 + out)];
};
/**
 * Falls from 0.4 at the nose to 0.34 at 84 degrees. The lower edge is at about -0.2 at both of
 * these places and deepest in between.
 */
const upper = (angle: number) => 0.4 - 0.06 * Math.abs(angle / 84) ** 2;
/** The lower edge leaves space for the nose and rises towards the temples. */
const lower = (angle: number) => -0.4 + 0.2 * Math.exp(-((angle / 11) ** 2)) + 0.2 * ease(40, 84, Math.abs(angle));
/**
 * Returns one point more than there are steps, so both end angles are included.
 */
const line = (from: number, to: number, y: (angle: number) => number, out = 0, steps = 48) =>
  Array.from({ length: steps + 1 }, (_, i) => {
    const angle = mix(from, to, i / steps);
    return on(angle, y(angle), out);
  });

const visor: Worn = {
  wear: (stage) => {
    stage.add(
      glass,
      surface(120, 16, (u, v) => {
        // Glass spans from the lower to the upper edge and bulges by 0.04 halfway up. At the edges
        // the bulge is zero, so the rims below meet the glass.
        const angle = mix(-84, 84, u);
        return on(angle, mix(lower(angle), upper(angle), v), 0.04 * Math.sin(v * Math.PI));
      }),
    );
    // Reaches 2 degrees further than the glass on each side and so covers its ends.
    stage.add(shell, rod(line(-86, 86, upper, 0.02, 80), 0.05, { along: 200 }));
    // The rim's surface is at 0.02 + 0.05 = 0.07. This line reaches 0.066 + 0.014 = 0.08 and
    // therefore stands out of it.
    stage.add(
      cyan,
      rod(
        line(-80, 80, (angle) => upper(angle) + 0.012, 0.066, 80),
        0.014,
        { along: 200, around: 8 },
      ),
    );
    stage.add(magenta, rod(line(-84, 84, lower, 0.01, 80), 0.016, { along: 200, around: 8 }));
    // The display on the visor: a crosshair over one eye, bars and a wave over the other.
    const eye = 25;
    // The last two numbers are fractions of a turn, counted from the top. From 0.55 to 1.35 passes
    // the top and covers 80% of the circle.
    for (const [radius, look, from, to] of [
      [0.2, cyan, 0.06, 0.94],
      [0.145, dim, 0.55, 1.35],
      [0.04, magenta, 0, 1],
    ] as const) {
      const arc = Array.from({ length: 33 }, (_, i) => {
        const angle = mix(from, to, i / 32) * turn;
        // Converts a sideways distance into degrees on a curve of radius 1.2, so that the circle
        // stays round: 0.2 becomes about 9.5 degrees.
        return on(eye + (Math.sin(angle) * radius * 180) / Math.PI / 1.2, 0.01 + Math.cos(angle) * radius, 0.06);
      });
      stage.add(look, rod(arc, 0.009, { along: 80, around: 8 }));
    }
    // Four ticks that cross the outer circle, from 0.17 to 0.25 around its radius of 0.2. The
    // factor 48 is the same conversion into degrees, rounded.
    for (const [dx, dy] of [
      [1, 0],
      [-1, 0],
      [0, 1],
      [0, -1],
    ] as const)
      stage.add(
        cyan,
        rod(
          [0.17, 0.2, 0.25].map((far) => on(eye + dx * far * 48, 0.01 + dy * far, 0.062)),
          0.008,
          { along: 6, around: 8 },
        ),
      );
    for (let i = 0; i < 7; i++) {
      // One height for each of the seven bars, so the list and the loop must have the same length.
      // The bars grow upwards from -0.12, and the tallest is the magenta one.
      const high = [0.06, 0.12, 0.09, 0.17, 0.13, 0.2, 0.1][i]!;
      const at = [0, 0.5, 1].map((t) => on(-46 + i * 3.4, -0.12 + high * t, 0.055));
      stage.add(i === 5 ? magenta : cyan, rod(at, 0.014, { along: 4, around: 8 }));
    }
    // The sine takes the degrees as radians, so one wave is about 7 degrees long and between four
    // and five fit. At 0.2 the wave stays above the bars, which end at 0.08.
    stage.add(
      dim,
      rod(
        line(-48, -16, (angle) => 0.2 + 0.035 * Math.sin(angle * 0.9), 0.05),
        0.009,
        { along: 90, around: 8 },
      ),
    );
    stage.add(
      dim,
      rod(
        line(-48, -22, () => -0.17, 0.05),
        0.008,
        { along: 40, around: 8 },
      ),
    );
    for (const side of [-1, 1]) {
      // A frame turned outwards at each temple. The plates inside use growing z values, 0, 0.05
      // and 0.09, so each lies on top of the one before it.
      const there = stage.at(place(side * 1.24, 0.06, -1.02, { turn: [0, side * 84, 0] }));
      there.add(shell, plate(tile(0.86, 0.4, 0.1), 0.06, 0.03));
      there.add(chrome, plate(tile(0.5, 0.16, 0.06), 0.05, 0.015), place(0, 0.03, 0.05));
      there.add(cyan, plate(tile(0.34, 0.03, 0.014), 0.03, 0.006), place(0, 0.03, 0.09));
      there.add(magenta, plate(tile(0.6, 0.018, 0.008), 0.02, 0.005), place(0, -0.13, 0.06));
    }
  },
  light: wornLight,
  finish: { exposure: 1.1, glow: 1.1, threshold: 0.9, saturation: 1.15 },
  shadow: 0.3,
};

/** A line of light that moves over the visor. */
const scan: Worn = {
  // Lies at 0.08, in front of the display at 0.05 to 0.062, and thins from 0.015 in the middle to
  // 0.002 at the ends. The shape itself is still, since no pose is given.
  wear: (stage) =>
    void stage.add(
      cyan,
      rod(
        line(-62, 62, () => 0, 0.08, 60),
        (t) => 0.002 + 0.013 * Math.sin(t * Math.PI),
        { along: 120, around: 8 },
      ),
    ),
  light: wornLight,
  finish: { glow: 1.6, threshold: 0.6 },
  shadow: 0,
  fine: 80,
};

export default { visor, scan };

/**
 * Like a particle recipe: each call creates a new stage, so the looks are shared but the geometry
 * is not.
 */
const bit = (look: Look, width: number) => (): Subject => {
  const stage = new Stage({ width: 48, height: 48, view: 2 });
  stage.add(look, plate(tile(width, 0.32, 0.05), 0.05, 0.01));
  return { stage: stage.build(), finish: { glow: 1.4, threshold: 0.6 } };
};
/**
 * The index in this list is the kind. The third differs from the first in its width alone, 0.9
 * against 0.32.
 */
export const motes = [bit(cyan, 0.32), bit(magenta, 0.32), bit(cyan, 0.9)];
