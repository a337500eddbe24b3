import {
  ClampToEdgeWrapping,
  Color,
  DataTexture,
  DataUtils,
  EquirectangularReflectionMapping,
  FrontSide,
  HalfFloatType,
  LinearFilter,
  MeshPhysicalMaterial,
  RepeatWrapping,
  RGBAFormat,
  ShaderChunk,
  Vector3,
} from 'three';
import type { Look } from './looks.ts';
import { clamp } from './numbers.ts';
import type { Point } from './places.ts';

/** A lamp at a position: its centre, two half edges and its light. */
interface Strip {
  at: Point;
  along: Point;
  across: Point;
  light: Point;
}

/**
 * The hall in which cars are rendered. Lamps that are far away would make a flat door reflect a single point and look
 * dull, while a near strip reflects as a line. Colours are light and can exceed 1.
 */
export interface Hall {
  floor: Point;
  horizon: Point;
  wall: Point;
  zenith: Point;
  strips: readonly Strip[];
}

/** The hall as a panorama from its middle, which is only used for soft light. */
export function hallPanorama({ floor, horizon, wall, strips }: Hall): DataTexture {
  const [width, height] = [512, 256];
  const pixels = new Uint16Array(width * height * 4);
  const [ground, edge, walls] = [floor, horizon, wall].map((light) => new Color(...light)) as [Color, Color, Color];
  const lamps = strips.map((strip) => {
    const [at, along, across] = [strip.at, strip.along, strip.across].map((point) => new Vector3(...point)) as [
      Vector3,
      Vector3,
      Vector3,
    ];
    return { at, along, across, facing: along.clone().cross(across), light: new Color(...strip.light) };
  });
  const [direction, spot, light] = [new Vector3(), new Vector3(), new Color()];
  for (let row = 0; row < height; row++) {
    const up = ((row + 0.5) / height - 0.5) * Math.PI;
    for (let column = 0; column < width; column++) {
      const side = ((column + 0.5) / width - 0.5) * 2 * Math.PI;
      direction.set(Math.cos(side) * Math.cos(up), Math.sin(up), Math.sin(side) * Math.cos(up));
      if (direction.y < -0.02) light.copy(ground);
      else light.copy(edge).lerp(walls, clamp(direction.y * 3));
      for (const lamp of lamps) {
        const way = lamp.at.dot(lamp.facing) / direction.dot(lamp.facing);
        spot.copy(direction).multiplyScalar(way).sub(lamp.at);
        const isHit =
          way > 0 &&
          Math.abs(spot.dot(lamp.along)) < lamp.along.lengthSq() &&
          Math.abs(spot.dot(lamp.across)) < lamp.across.lengthSq();
        if (isHit) light.copy(lamp.light);
      }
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

const vector = (values: Point) => `vec3(${values.map((value) => value.toFixed(4)).join()})`;

/** Computes what a ray hits in the hall. The blur grows with roughness and distance, without textures or noise. */
const hallShader = ({ floor, horizon, wall, zenith, strips }: Hall): string => /* glsl */ `
  float band(float d, float b, float s) { return clamp((b - d) / s * .5 + .5, 0., 1.) - clamp((-b - d) / s * .5 + .5, 0., 1.); }
  vec3 strip(vec3 p, vec3 r, float k, vec3 c, vec3 u, vec3 v, vec3 light) {
    vec3 n = cross(u, v); float t = dot(c - p, n) / dot(r, n); if (t <= 0.) return vec3(0.);
    vec3 q = p + r * t - c; float lu = length(u), lv = length(v), s = t * k;
    return light * band(dot(q, u) / lu, lu, s) * band(dot(q, v) / lv, lv, s);
  }
  vec3 hall(vec3 p, vec3 r, float rough) {
    float k = .02 + rough * rough * 1.6, e = .015 + rough * .8;
    vec3 c = mix(${vector(horizon)}, ${vector(wall)}, smoothstep(0., .35 + e, r.y));
    c = mix(c, ${vector(zenith)}, smoothstep(.3, 1., r.y)); c = mix(${vector(floor)}, c, smoothstep(-e, e, r.y));
    ${strips
      .map(
        ({ at, along, across, light }) =>
          `c += strip(p, r, k, ${vector(at)}, ${vector(along)}, ${vector(across)}, ${vector(light)});`,
      )
      .join('\n')}
    return c;
  }`;

const farMirror = 'textureLod( envMap, envMapRotation * reflectVec, roughnessToMip( roughness ) )';
const nearMirror =
  'vec4(hall((vec4(-vViewPosition, 0.) * viewMatrix).xyz + cameraPosition, reflectVec, roughness), 1.)';
const glowing = '#include <emissivemap_fragment>';
const mirrored = '#include <envmap_physical_pars_fragment>';
const lacquered = '#include <lights_physical_fragment>';

/** A physical material that reflects the lamps of the hall. */
export function hallMaterial(look: Look, hall: Hall): MeshPhysicalMaterial {
  const { envmap_physical_pars_fragment: mirror, lights_physical_fragment: coat } = ShaderChunk;
  if (!mirror.includes(farMirror)) throw new Error('three.js changed its shaders: look for getIBLRadiance');
  const surface = new MeshPhysicalMaterial({ side: FrontSide, vertexColors: true, ...look });
  const lamps = hallShader(hall);
  surface.onBeforeCompile = (shader) => {
    shader.fragmentShader = shader.fragmentShader
      .replace(glowing, `${glowing}\ntotalEmissiveRadiance *= vColor.rgb;`)
      .replace(mirrored, `${lamps}\n${mirror.replace(farMirror, nearMirror)}`)
      // Twice the reflection of real clear coat, for effect.
      .replace(lacquered, coat.replace('clearcoatF0 = vec3( 0.04 )', 'clearcoatF0 = vec3( 0.08 )'));
  };
  // A separate shader for each hall. Otherwise, the next car would reflect the lamps of the previous one.
  surface.customProgramCacheKey = () => lamps;
  return surface;
}
