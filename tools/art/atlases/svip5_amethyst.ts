import { Color } from 'three';
import { type Atlas, type Region, regionStage, still } from '../studio/atlas.ts';
import { crystalCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { surface } from '../studio/shapes.ts';
import type { Stone } from '../studio/stones.ts';

const regions = {
  petal: [326, 86, 391, 195],
  lightPetal: [350, 239, 428, 332],
  gem: [1014, 940, 1105, 1099],
} satisfies Record<string, Region>;

const satin: Look = { color: '#ffffff', metalness: 0.3, roughness: 0.34, emissive: '#ffffff', emissiveIntensity: 0.12 };
const ground = enamel('#5a1cb0');
const stone: Stone = { color: '#b45cff', depth: '#4c10a8' };

/** The texture of a petal, curved and with veins from its base to its tip. It fills the whole region. */
function petal(region: Region, colors: [base: string, middle: string, tip: string]): Subject {
  const stage = regionStage(region, { light: dayLight });
  const [base, middle, tip] = colors.map((color) => new Color(color)) as [Color, Color, Color];
  const vein = (across: number) => Math.max(0, Math.cos(across * 11)) ** 4;
  stage.add(
    satin,
    surface(
      90,
      60,
      (u, v) => {
        const [across, up] = [u * 2 - 1, v * 2 - 1];
        const spread = 1.15 + 0.25 * (1 - up * up);
        return [across * spread, up * 1.15, 0.5 * (1 - across * across) - 0.05 * vein(across)];
      },
      {
        tint: (u, v) =>
          base
            .clone()
            .lerp(middle, ease(0.05, 0.55, v))
            .lerp(tip, ease(0.5, 1, v))
            .lerp(tip, 0.45 * vein(u * 2 - 1)),
      },
    ),
  );
  return still(stage.build(), { glow: 0 });
}

function gem(): Subject {
  const stage = regionStage(regions.gem, { light: dayLight });
  // Fills the corners behind the petal.
  stage.add(
    ground,
    surface(1, 1, (u, v) => [u * 2.4 - 1.2, v * 2.4 - 1.2, -0.9]),
  );
  stage.stone(crystalCut, stone, place(0, 0.06, 0, { size: [0.64, 0.64, 0.4] }));
  return still(stage.build(), { exposure: 1.3 });
}

/** Only textures. The app uses them for petals and stones that it draws itself. */
export default {
  width: 1120,
  height: 1112,
  regions,
  full: Object.keys(regions),
  pictures: {
    petal: { subject: () => petal(regions.petal, ['#4a1a8c', '#9a4cf0', '#d8a8ff']) },
    lightPetal: { subject: () => petal(regions.lightPetal, ['#7a3cc8', '#c48cff', '#f4e0ff']) },
    gem: { subject: gem },
  },
} satisfies Atlas;
