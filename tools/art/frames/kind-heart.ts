import { type BufferGeometry, Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';
import { heart, heartLine } from '../studio/signs.ts';
import { diamond } from '../studio/stones.ts';
import { addBow } from '../subjects/bow.ts';
import { around, band, framed, frameStage, hoop } from '../subjects/portrait.ts';

/** Glass: dark at its edge, and light gathers in it below, opposite to the lamp. */
const glass: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.16,
  specularColor: '#ffb0c0',
  clearcoat: 1,
  clearcoatRoughness: 0.03,
  emissive: '#ffffff',
  emissiveIntensity: 0.5,
};
const enamelled: Look = { ...enamel('#d81c64'), emissive: '#a00848', emissiveIntensity: 0.25 };
const satin: Look = {
  color: '#ff9cc4',
  metalness: 0.35,
  roughness: 0.32,
  clearcoat: 0.4,
  emissive: '#ff3c88',
  emissiveIntensity: 0.3,
};
function blown(edge: string, body: string, heartlight: string): BufferGeometry {
  const [dark, full, light] = [edge, body, heartlight].map((color) => new Color(color)) as [Color, Color, Color];
  return tinted(heart(0.8, 72), (at, facing) =>
    dark
      .clone()
      .lerp(full, ease(0.1, 0.75, facing.z))
      .lerp(
        light,
        0.85 * Math.exp(-(((at.x - 0.12) / 0.5) ** 2) - ((at.y + 0.42) / 0.3) ** 2) * ease(0, 0.6, facing.z),
      ),
  );
}
const red = blown('#6c0018', '#e00428', '#ff5c58');
const pink = blown('#b00858', '#ff3c8c', '#ffc0c8');
const golden = heart(0.7, 20);

/** The golden edge of a small heart. */
const rim = rod(
  Array.from({ length: 50 }, (_, i) => heartLine(i / 50, 1.07)),
  0.1,
  { along: 120, around: 8, closed: true },
);

/** A large heart, small ones that rise from it, and the ribbon that came with them. */
export default function kindHeart(): Subject {
  const stage = frameStage();
  band(stage, enamelled, 0.645, 0.765, 0.05);
  hoop(stage, gold, 0.643, 0.023, 0.03);
  hoop(stage, gold, 0.772, 0.022, 0.02);
  // Small hearts of gold are inlaid all around, a pearl between each two.
  for (let i = 0; i < 26; i++) {
    const angle = (i * 360) / 26;
    if (i % 2) stage.add(pearl, ball(0.018, 16), around(angle, 0.706, 0.055));
    else stage.add(warmGold, golden, around(angle, 0.706, 0.05, { size: 0.036 }));
  }
  addBow(stage.at(around(-45, 0.8, 0.14)), satin);
  setStone(stage, roundCut, diamond, around(-45, 0.8, 0.24, { size: 0.05 }), { rim: 0.24, beads: true });
  const large = around(135, 0.9, 0.2, { lean: -147 });
  stage.add(glass, red, within(large, place(0, 0, 0, { size: 0.255 })));
  stage.add(
    gold,
    rod(
      Array.from({ length: 60 }, (_, i) => heartLine(i / 60, 0.272, 0.015)),
      0.024,
      { along: 200, closed: true },
    ),
    within(large, place(0, -0.015, 0)),
  );
  for (const [i, [angle, away, size]] of (
    [
      [97, 0.845, 0.112],
      [74, 0.86, 0.1],
      [55, 0.85, 0.075],
      [39, 0.84, 0.055],
      [173, 0.85, 0.112],
      [196, 0.86, 0.1],
      [215, 0.85, 0.075],
      [231, 0.84, 0.055],
    ] as const
  ).entries()) {
    const at = around(angle, away, 0.12, { lean: -angle + (i % 2 ? 16 : -14), size });
    stage.add(glass, i % 2 ? red : pink, at);
    stage.add(gold, rim, at);
  }
  return framed(stage, { glow: 1.1 }, [], 0.94);
}
