/*
 * Builds a bow from two mirrored loops, a knot and one hanging end for each given line, and
 * computes the colours point by point. Both the surface of a loop and the rods along its edges
 * sample onLoop, so a change of shape there moves them together. crease feeds the relief as well
 * as the tint, which keeps the fold colour in the hollows. The ends share the silk colour function
 * with the loops and the knot.
 */
import { Color, Vector3 } from 'three';
import type { Look } from '../studio/looks.ts';
import { bell, type Course, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { limb, rod, surface, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

interface Silk {
  look: Look;
  /** The colours of its folds, outside, highlights and inside. */
  dye: readonly [fold: string, body: string, light: string, inside: string];
}

/** Creases that start at the knot and fade outwards. */
const crease = (u: number, out: number): number =>
  (1 - ease(0.25, 0.95, out)) * Math.cos(u * turn * 2.5 + 0.6) + 0.25 * Math.cos(u * turn) * (1 - out);

/**
 * With the offset of 0.02, the middle of a loop reaches 0.34 + 0.02 = 0.36, and its edges reach
 * 0.34 * 0.9 + 0.02 = 0.326.
 */
const long = 0.34;

/**
 * A point on the right loop, which runs outwards at the front and back at the rear. The rear is higher, so that the
 * inside is visible.
 */
function onLoop(u: number, v: number): Point {
  const angle = v * Math.PI;
  // v must stay within 0 and 1, because a negative sine has no real fractional power and would
  // give NaN.
  const out = Math.sin(angle) ** 0.85;
  const back = ease(0.38, 0.62, v);
  const half = mix(0.04, 0.115, out ** 0.8) * (1 - 0.12 * back);
  const across = u * 2 - 1;
  // Lowers the front by up to 0.06 at v = 0.25, and raises the rear by as much at v = 0.75.
  const open = 0.06 * Math.sin(2 * angle);
  return [
    long * out * (1 - 0.1 * across * across * out) + 0.02,
    across * half - open + 0.02 * out,
    0.1 * Math.cos(angle) + 0.07 * (1 - back) * out * (1 - across * across) + 0.014 * crease(u, out) * (1 - back),
  ];
}

/** A silk bow at the origin, about 0.36 wide to each side. Its ends follow given lines and have a V-shaped cut. */
export function addSilkBow(stage: Stage, { look, dye }: Silk, ends: readonly (readonly Point[])[]): void {
  const [fold, body, light, inside] = dye.map((color) => new Color(color)) as [Color, Color, Color, Color];
  // lerp changes a colour in place, so without the clone each call would shift the shared fold
  // colour.
  const silk = (deep: number, shine: number) => fold.clone().lerp(body, deep).lerp(light, shine);
  const loop = surface(48, 80, onLoop, {
    tint: (u, v) => {
      if (v > 0.52) return inside.clone().lerp(fold, ease(0.6, 1, v));
      const out = Math.sin(v * Math.PI);
      return silk(
        ease(-0.9, 0.5, crease(u, out)) * ease(0.02, 0.4, out),
        0.8 * bell(0.66, 0.12, out) * bell(0.6, 0.3, u),
      );
    },
  });
  const edge = (u: number) =>
    tinted(
      rod(
        Array.from({ length: 40 }, (_, i) => onLoop(u, i / 39)),
        0.007,
        { along: 90, around: 8 },
      ),
      () => silk(1, 0.35),
    );
  for (const side of [1, -1]) {
    const half = stage.at(place(0, 0, 0, { size: [side, 1, 1] }));
    half.add(look, loop);
    for (const u of [0, 1]) half.add(look, edge(u));
  }
  for (const end of ends) addEnd(stage, look, end, silk);
  const knot = limb(
    way([
      [0, -0.085, 0.1],
      [0, 0, 0.14],
      [0, 0.095, 0.1],
    ]),
    {
      along: 24,
      around: 48,
      size: (t) => [0.062 + 0.014 * Math.cos(t * turn), 0.06],
      // Relief and tint both use seven waves, so the fold colour stays in the grooves.
      relief: (_, angle) => 0.07 * Math.cos(angle * 7),
      tint: (_, angle) => silk(ease(-1, 0.4, Math.cos(angle * 7)), 0),
    },
  );
  stage.add(look, knot);
}

function addEnd(
  stage: Stage,
  look: Look,
  points: readonly Point[],
  silk: (deep: number, shine: number) => Color,
): void {
  const line = way(points);
  const half: Course = (t) => mix(0.03, 0.068, ease(0, 0.5, t));
  const sway = (t: number) => 0.75 * Math.sin(t * turn * 1.1);
  const on = (u: number, v: number): Point => {
    const across = u * 2 - 1;
    // At v = 1 the middle stops at 0.86 of the line while the edges reach its end, which cuts the
    // V.
    const t = v * mix(0.86, 1, Math.abs(across));
    const forward = line.getTangentAt(t);
    // Perpendicular to the line in the picture plane. Where a line runs straight along z this is
    // zero, and the ribbon loses its width.
    const beside = new Vector3(forward.y, -forward.x, 0).normalize();
    const { x, y, z } = line
      .getPointAt(t)
      .addScaledVector(beside, across * half(t) * Math.cos(sway(t)))
      .add(new Vector3(0, 0, across * half(t) * Math.sin(sway(t)) + 0.012 * Math.cos(across * 4) * (1 - t)));
    return [x, y, z];
  };
  stage.add(
    look,
    surface(24, 70, on, {
      tint: (_, v) => silk(ease(0.1, 0.45, v), 0.6 * Math.max(bell(0.5, 0.1, v), bell(0.85, 0.07, v))),
    }),
  );
  const hem = [0, 1].flatMap((u) => {
    const side = Array.from({ length: 24 }, (_, i) => on(u, i / 23));
    return u ? side.reverse() : side;
  });
  // Down one edge, through the notch and up the other. Both slices rely on the 24 points per edge
  // above.
  const around = [...hem.slice(0, 24), on(0.25, 1), on(0.5, 1), on(0.75, 1), ...hem.slice(24)];
  stage.add(
    look,
    tinted(rod(around, 0.006, { along: 160, around: 8 }), () => silk(1, 0.3)),
  );
}
