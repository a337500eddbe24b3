/*
 * Builds a single scene on one stage: a ghost modelled from soft clay shapes, with a pumpkin in
 * front of its lower half. The ghost and the pumpkin each get a placed stage of their own, so that
 * their parts move and tilt together. The stage is built once, after everything has been added.
 */
import { clay } from '../studio/clay.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, type Look } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { ball } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { addPumpkin, addStalk } from '../subjects/pumpkin.ts';

const sheet: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.42,
  specularColor: '#e0c8ff',
  clearcoat: 0.5,
  clearcoatRoughness: 0.25,
  emissive: '#b48cff',
  emissiveIntensity: 0.22,
};
const dark = candy('#2a0c4a', '#d8a0ff');
const cheek = candy('#ff7ab8');

/** A small ghost waves from behind a pumpkin. */
export default function halloween(): Subject {
  const stage = new Stage({ width: 225, height: 320, view: 3.34, distance: 16, lift: 6, cells: 190, light: dayLight });
  const white = '#f4ecff';
  const ghost = clay(
    [
      { at: [0, 0.36, 0], size: [0.56, 0.6, 0.5], color: white },
      { at: [0, 0.2, 0], to: [0.04, -0.6, 0], size: 0.52, end: 0.62, color: white, soft: 0.2 },
      { at: [-0.5, 0.08, 0.16], to: [-0.86, 0.36, 0.3], size: 0.15, end: 0.12, color: white, soft: 0.2 },
      { at: [0.5, 0.02, 0.16], to: [0.82, -0.06, 0.34], size: 0.15, end: 0.12, color: white, soft: 0.2 },
    ],
    [1.05, 1.1, 0.8],
    110,
  );
  // The face goes on this stage too, so that it follows the tilt of 5 degrees.
  const there = stage.at(place(0, 0.62, -0.3, { turn: [0, 0, 5] }));
  there.add(sheet, ghost);
  for (const side of [-1, 1]) {
    // The head's surface is at a depth of about 0.46 here, so the flattened eye at 0.47 lies on
    // it. Moving an eye sideways means adjusting its depth as well.
    there.add(dark, ball(1, 24), place(side * 0.2, 0.46, 0.47, { size: [0.1, 0.15, 0.06] }));
    there.add(cheek, ball(1, 20), place(side * 0.36, 0.26, 0.42, { size: [0.09, 0.05, 0.04] }));
  }
  there.add(dark, ball(1, 24), place(0, 0.2, 0.5, { size: [0.08, 0.11, 0.05] }));
  const pumpkin = stage.at(place(0, -0.82, 0.3, { size: 0.98 }));
  addPumpkin(pumpkin);
  addStalk(pumpkin);
  stage.build();
  return { stage, finish: { exposure: 1.08, glow: 1 } };
}
