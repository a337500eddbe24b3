/*
 * Defines gem colours and builds the shader that renders a faceted stone from the planes of its
 * cut. For each pixel, a ray enters in the stone's own space and bounces between planes,
 * collecting light from the sparkle map, while the outer surface reflects the lamps. Each call
 * makes a new material with its own `swing` matrix, so `swaySparkles` can move every stone
 * separately, although a stage's stones share both light maps.
 */
import { Color, GLSL3, Matrix3, ShaderMaterial, type Texture } from 'three';
import type { Cut } from './cuts.ts';

/**
 * `color` filters light by the distance it travels inside, and `Stage.stone` also writes it to the
 * shape used for reflections. `depth` is added without tracing, so a stone keeps some colour where
 * no sparkle reaches the eye.
 */
export interface Stone {
  color: string;
  /** The colour inside the stone. */
  depth: string;
  /** How strongly it splits white light into colours. */
  fire?: number;
  /** For long crystals: dark at the base and clear towards the tip, with bright edges only where they are lit. */
  grown?: boolean;
}

export const amethyst: Stone = { color: '#c46cff', depth: '#3a0a86' };
export const pinkSapphire: Stone = { color: '#ff7fb4', depth: '#8e0a44' };
export const ruby: Stone = { color: '#ff4a58', depth: '#7a0010' };
export const sapphire: Stone = { color: '#5f8dff', depth: '#0a1a8c' };
export const emerald: Stone = { color: '#4fe89a', depth: '#04512a' };
/**
 * Twice the default fire: red and blue refract with 1.9 × 0.95 = 1.805 and 1.9 × 1.05 = 1.995.
 */
export const diamond: Stone = { color: '#f4f7ff', depth: '#3a4058', fire: 0.05 };
export const topaz: Stone = { color: '#7aeaff', depth: '#0a5a80' };
export const citrine: Stone = { color: '#ffd24a', depth: '#a04a00' };

/**
 * Declares `lit`, which the edge lines and `fromTheRoot` both read, so it must be inserted before
 * them. It compares the facet's world normal with a direction at the upper left front: a facet
 * facing straight up gives 0.82 and is fully lit, one facing +z gives 0.47 and about 0.35.
 */
const litSide = /* glsl */ `
        float lit = smoothstep(.25, .8, dot(normalize(mat3(modelMatrix) * m), vec3(-.33, .82, .47)));`;
/**
 * Caps the light at 1.8 first, so that a strong sparkle can't outshine the darkening of the base.
 * The factor is 0.14 up to y = -0.75 and 1.15 from y = 0.7, in the cut's own coordinates.
 */
const fromTheRoot = /* glsl */ `
        float veil = .5 + .5 * sin(p.y * 8. + 3. * sin(p.x * 9. + p.z * 7. + p.y * 3.));
        sum = min(sum, vec3(1.8)) * mix(.14, 1.15, smoothstep(-.75, .7, p.y)) * (.5 + .6 * lit) * mix(.6, 1.25, veil);`;

/**
 * Traces the ray inside the stone from facet to facet. There is a reflecting foil behind it, as in closed settings,
 * because simple small stones would otherwise look like windows.
 */
export function stoneMaterial(
  cut: Cut,
  { color, depth, fire = 0.025, grown }: Stone,
  lamps: Texture,
  sparkle: Texture,
) {
  // The plane count is written into the shader source, so a material only fits cuts with that many
  // planes. Each of up to seven steps goes to the nearest plane ahead. Planes with z below 0.02
  // act as foil, and total reflection is treated alike: the ray keeps 95 % and continues.
  // Elsewhere light enters through the facet, and `left` shrinks to the share reflected back
  // inside.
  return new ShaderMaterial({
    glslVersion: GLSL3,
    uniforms: {
      planes: { value: cut.planes },
      lamps: { value: lamps },
      sparkle: { value: sparkle },
      tint: { value: new Color(color) },
      deep: { value: new Color(depth) },
      fire: { value: fire },
      swing: { value: new Matrix3() },
      power: { value: 1 },
    },
    // Must compute gl_Position exactly as three.js does, because the depth pass has to match or holes appear.
    vertexShader: /* glsl */ `
      out vec3 p, n, eye;
      void main() {
        p = position; n = normal; eye = (inverse(modelMatrix) * vec4(cameraPosition, 1.)).xyz;
        vec4 q = vec4(position, 1.); q = modelViewMatrix * q; gl_Position = projectionMatrix * q;
      }`,
    fragmentShader: /* glsl */ `
      precision highp float; in vec3 p, n, eye; out vec4 result; const float index = 1.9;
      uniform vec4 planes[${cut.planes.length}]; uniform sampler2D lamps, sparkle; uniform vec3 tint, deep;
      uniform float fire, power; uniform mat3 swing; uniform mat4 modelMatrix;
      vec3 far(sampler2D around, vec3 d) {
        d = normalize(mat3(modelMatrix) * d);
        vec2 at = vec2(atan(d.z, d.x) / 6.2831853, asin(clamp(d.y, -1., 1.)) / 3.1415927) + .5;
        return min(textureLod(around, at, 0.).rgb, 14.);
      }
      void main() {
        vec3 v = normalize(p - eye), m = normalize(n), at = p, d = refract(v, m, 1. / index), sum = vec3(0.);
        float mirrored = .05 + .95 * pow(1. - max(dot(-v, m), 0.), 5.), way = 0., left = 1.;
        for (int i = 0; i < 7; i++) {
          float t = 1e9; vec3 q = vec3(0, 0, 1);
          for (int k = 0; k < ${cut.planes.length}; k++) {
            float s = dot(planes[k].xyz, d), u = (planes[k].w - dot(planes[k].xyz, at)) / s;
            if (s > 1e-5 && u < t) { t = u; q = planes[k].xyz; }
          }
          t = max(t, 0.); at += d * t; way += t;
          vec3 green = refract(d, -q, index);
          if (q.z < .02 || dot(green, green) < .5) { d = reflect(d, q); left *= .95; continue; }
          vec3 red = refract(d, -q, index * (1. - fire)), blue = refract(d, -q, index * (1. + fire));
          if (dot(blue, blue) < .5) blue = green;
          float back = .09 + .91 * pow(1. - max(dot(green, q), 0.), 5.);
          vec3 light = vec3(far(sparkle, swing * red).r, far(sparkle, swing * green).g, far(sparkle, swing * blue).b);
          sum += left * (1. - back) * light * pow(tint, vec3(.8 * way)); left *= back; d = reflect(d, q);
          if (left < .03) break;
        }
        // A thin bright line on every edge, as on real polished stones, which makes facets visible at small sizes.
        float edge = 1e9;
        for (int k = 0; k < ${cut.planes.length}; k++) {
          float s = length(cross(planes[k].xyz, m));
          if (s > .05) edge = min(edge, (planes[k].w - dot(planes[k].xyz, p)) / s);
        }
        ${grown ? litSide : ''}
        float pixel = length(fwidth(p)), line = (1. - smoothstep(.006, .012 + pixel, edge)) * smoothstep(.06, .01, pixel)${grown ? ' * lit' : ''};
        sum = sum * (1. + .5 * line) + line * .35 * (tint + .3);
        ${grown ? fromTheRoot : ''}
        // Light that enters at the upper left collects at the lower right.
        float gathered = pow(clamp(.45 + .5 * dot(p.xy, vec2(.45, -.9)), 0., 1.), 1.5);
        sum = sum * (1. - mirrored) + deep * (.2 + 1.1 * gathered);
        result = vec4(power * sum + mirrored * .7 * mix(tint, vec3(1.), ${grown ? '.12' : '.6'}) * far(lamps, reflect(v, m)), 1.);
      }`,
  });
}
