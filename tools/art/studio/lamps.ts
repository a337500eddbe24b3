import {
  ClampToEdgeWrapping,
  Color,
  DataTexture,
  DataUtils,
  EquirectangularReflectionMapping,
  HalfFloatType,
  LinearFilter,
  MathUtils,
  RepeatWrapping,
  RGBAFormat,
  Vector3,
} from 'three';
import { ease, seeded } from './numbers.ts';

/**
 * A soft box. Its position is in degrees from the subject: azimuth 0 is behind the camera and 90 on the right, and
 * height 90 is above.
 */
interface Lamp {
  azimuth: number;
  height: number;
  wide: number;
  tall: number;
  tilt?: number;
  soft?: number;
  round?: number;
  color: string;
  power: number;
}

/** What a subject reflects: lamps in front of a background with three colours. */
export interface Lighting {
  above: string;
  around: string;
  below: string;
  lamps: Lamp[];
}

/**
 * For jewellery, which depends on its reflections: large white boxes make it shine, and thin ones give crisp lines.
 * Red-brown instead of black between them prevents gold from looking olive. A pink and a blue lamp behind the subject
 * make its outline visible.
 */
export const jewelLight: Lighting = {
  above: '#6e4226',
  around: '#3c150a',
  below: '#86340e',
  lamps: [
    { azimuth: -38, height: 42, wide: 46, tall: 34, color: '#fff4e2', power: 7 },
    { azimuth: 62, height: 18, wide: 16, tall: 70, color: '#fff0d8', power: 5 },
    { azimuth: 0, height: 88, wide: 80, tall: 60, color: '#ffe9c4', power: 3.5 },
    { azimuth: -80, height: 0, wide: 14, tall: 80, color: '#ffe2b8', power: 3 },
    { azimuth: 14, height: -34, wide: 60, tall: 16, color: '#ff9a3c', power: 1.6, soft: 0.3 },
    { azimuth: -138, height: 12, wide: 34, tall: 90, color: '#ff5fd0', power: 3.5 },
    { azimuth: 138, height: 12, wide: 34, tall: 90, color: '#7a7bff', power: 4 },
    { azimuth: -64, height: 30, wide: 3, tall: 60, soft: 0.02, color: '#ffffff', power: 12 },
    { azimuth: 40, height: 52, wide: 40, tall: 3, soft: 0.02, color: '#ffffff', power: 12 },
    { azimuth: 18, height: 30, wide: 7, tall: 7, round: 1, soft: 0.03, color: '#ffffff', power: 26 },
    { azimuth: -12, height: 12, wide: 5, tall: 5, round: 1, soft: 0.03, color: '#ffffff', power: 18 },
    { azimuth: 34, height: -8, wide: 5, tall: 5, round: 1, soft: 0.03, color: '#ffffff', power: 14 },
  ],
};

/** For gold around a portrait: yellow lamps in front of brown walls, with deep shadows. */
export const palaceLight: Lighting = {
  above: '#6a5034',
  around: '#2c1a0c',
  below: '#5a3c1a',
  lamps: jewelLight.lamps.map((lamp) => (lamp.color === '#ff9a3c' ? { ...lamp, color: '#ffcf80' } : lamp)),
};

/** For fiery subjects: the outline is red and amber, and the white lamps are slightly warmer. */
export const emberLight: Lighting = {
  ...jewelLight,
  lamps: jewelLight.lamps.map((lamp) => {
    if (Math.abs(lamp.azimuth) === 138) return { ...lamp, color: lamp.azimuth < 0 ? '#ff5a2a' : '#ff9a50' };
    return { ...lamp, color: `#${new Color(lamp.color).multiply(new Color('#fff0dc')).getHexString()}` };
  }),
};

/**
 * For subjects that aren't golden: the same boxes in front of a cool, brighter background, which keeps colours clean.
 */
export const dayLight: Lighting = {
  above: '#8f96b8',
  around: '#4a4458',
  below: '#5c4450',
  lamps: jewelLight.lamps.map((lamp) => (lamp.color === '#ff9a3c' ? { ...lamp, color: '#ffc9a8' } : lamp)),
};

/** For camera effects: without coloured outlines, which wouldn't match the user's room. */
const inRooms = (light: Lighting): Lighting => ({
  ...light,
  lamps: light.lamps.map((lamp) =>
    Math.abs(lamp.azimuth) === 138 ? { ...lamp, color: lamp.azimuth < 0 ? '#fff0e0' : '#eaf2ff', power: 2.2 } : lamp,
  ),
});
export const wornGoldLight = inRooms(palaceLight);
export const wornLight = inRooms({ ...dayLight, around: '#54525c', below: '#6a6260' });

const dice = seeded(11);

/**
 * What gemstones reflect. Many lamps with gaps between them make neighbouring facets differ, which looks like sparkle.
 */
export const sparkleLight: Lighting = {
  above: '#b9b3c8',
  around: '#5c5664',
  below: '#2a2630',
  lamps: Array.from({ length: 34 }, (_, i) => ({
    azimuth: dice() * 170 - 85,
    height: dice() * 150 - 70,
    wide: 10 + dice() * 26,
    tall: 8 + dice() * 20,
    tilt: dice() * 180,
    soft: 0.08,
    color: ['#ffffff', '#fff0f8', '#e8f4ff', '#ffd9ec'][i % 4]!,
    power: [0.7, 1.6, 4, 0.5, 9][i % 5]!,
  })),
};

/** Renders the lighting as a panorama. three.js blurs it for rough surfaces. */
export function panorama({ above, around, below, lamps }: Lighting, width = 1024): DataTexture {
  const height = width / 2;
  const pixels = new Uint16Array(width * height * 4);
  const walls = { above: new Color(above), around: new Color(around), below: new Color(below) };
  const boxes = lamps.map(softBox);
  const direction = new Vector3();
  const light = new Color();
  for (let row = 0; row < height; row++) {
    const up = ((row + 0.5) / height - 0.5) * Math.PI;
    for (let column = 0; column < width; column++) {
      const side = ((column + 0.5) / width - 0.5) * 2 * Math.PI;
      direction.set(Math.cos(side) * Math.cos(up), Math.sin(up), Math.sin(side) * Math.cos(up));
      light.copy(walls.around).lerp(direction.y > 0 ? walls.above : walls.below, Math.abs(direction.y) ** 0.7);
      for (const shine of boxes) shine(direction, light);
      pixels.set([...light.toArray(), 1].map(DataUtils.toHalfFloat), (row * width + column) * 4);
    }
  }
  const texture = new DataTexture(
    pixels,
    width,
    height,
    RGBAFormat,
    HalfFloatType,
    EquirectangularReflectionMapping,
    RepeatWrapping,
    ClampToEdgeWrapping,
    LinearFilter,
    LinearFilter,
  );
  texture.needsUpdate = true;
  return texture;
}

function softBox(lamp: Lamp): (direction: Vector3, light: Color) => void {
  const { degToRad } = MathUtils;
  const [azimuth, height] = [degToRad(lamp.azimuth), degToRad(lamp.height)];
  const towards = new Vector3(
    Math.sin(azimuth) * Math.cos(height),
    Math.sin(height),
    Math.cos(azimuth) * Math.cos(height),
  );
  const right = new Vector3(Math.cos(azimuth), 0, -Math.sin(azimuth)).applyAxisAngle(towards, degToRad(lamp.tilt ?? 0));
  const up = new Vector3().crossVectors(towards, right);
  const [halfWide, halfTall] = [Math.tan(degToRad(lamp.wide / 2)), Math.tan(degToRad(lamp.tall / 2))];
  const corner = (lamp.round ?? 0.3) * Math.min(halfWide, halfTall);
  const soft = lamp.soft ?? 0.12;
  const color = new Color(lamp.color).multiplyScalar(lamp.power);
  return (direction, light) => {
    const depth = direction.dot(towards);
    if (depth < 0.05) return;
    const x = Math.abs(direction.dot(right) / depth) - halfWide + corner;
    const y = Math.abs(direction.dot(up) / depth) - halfTall + corner;
    const outside = Math.hypot(Math.max(x, 0), Math.max(y, 0)) + Math.min(Math.max(x, y), 0) - corner;
    const part = 1 - ease(-soft, soft * 0.3, outside);
    if (part > 0) light.add(color.clone().multiplyScalar(part));
  };
}
