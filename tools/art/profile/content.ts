import { type BufferGeometry, Color, LatheGeometry, Shape, Vector2 } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { ball, plate, tile, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

const screen: Look = { ...candy('#ffffff'), emissive: '#e01c9c', emissiveIntensity: 0.5 };
const bright: Look = { ...warmGold, roughness: 0.3, emissive: '#d08410', emissiveIntensity: 0.6 };
const white: Look = { ...candy('#ffffff'), emissive: '#fff0f8', emissiveIntensity: 0.55 };
const [night, dawn, sun] = [new Color('#4a10d0'), new Color('#ff3c9a'), new Color('#ffb04a')];

/** Four straight sides, mitred at the corners; the profile runs from the opening to the outside. */
function mitred(profile: readonly [away: number, height: number][]): BufferGeometry {
  const corners = profile.map(([away, height]) => new Vector2(away * Math.SQRT2, height));
  const sides = new LatheGeometry(corners, 4, Math.PI / 4).rotateX(Math.PI / 2).toNonIndexed();
  sides.computeVertexNormals();
  return sides;
}

/** A film in a bevelled golden frame: what people make and show. */
export default function content(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 3 });
  const picture = tinted(plate(tile(2, 2, 0.05), 0.1, 0.02), (at) =>
    at.y > 0
      ? dawn.clone().lerp(night, ease(0, 0.9, at.y + at.x * 0.3))
      : dawn.clone().lerp(sun, ease(0, -1, at.y + at.x * 0.3)),
  );
  stage.add(screen, picture, place(0, 0, 0.04));
  stage.add(
    bright,
    mitred([
      [0.9, 0.02],
      [0.96, 0.2],
      [1.14, 0.3],
      [1.24, 0.3],
      [1.36, 0.08],
      [1.36, -0.2],
    ]),
  );
  for (const x of [1, -1]) for (const y of [1, -1]) stage.add(gold, ball(0.1, 24), place(x * 1.19, y * 1.19, 0.32));
  const play = new Shape().moveTo(-0.36, -0.5).lineTo(0.52, 0).lineTo(-0.36, 0.5).closePath() as Shape;
  stage.add(gold, plate(play, 0.1, 0.15), place(-0.02, 0, 0.12));
  stage.add(white, plate(play, 0.2, 0.07), place(-0.02, 0, 0.2));
  return { stage: stage.build().fit(0), finish: { exposure: 1.12, glow: 0.8 } };
}
