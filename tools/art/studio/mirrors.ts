import { DoubleSide, MeshPhysicalMaterial, type Texture, Vector3 } from 'three';
import type { Look } from './looks.ts';
import type { Neighbourhood } from './neighbourhood.ts';

/** Shared by all materials, so a page can only render one subject at a time. */
const around = {
  gaps: { value: null as Texture | null },
  hues: { value: null as Texture | null },
  corner: { value: new Vector3() },
  extent: { value: new Vector3() },
  cell: { value: 1 },
};

export function mirrorIn(parts: Neighbourhood): void {
  around.gaps.value?.dispose();
  around.hues.value?.dispose();
  around.gaps.value = parts.gaps;
  around.hues.value = parts.hues;
  around.corner.value.copy(parts.corner);
  around.extent.value.copy(parts.extent);
  around.cell.value = parts.cell;
}

/** What a cone of rays from a point hits: the lamps, or another lit part of the subject. */
const cone = /* glsl */ `
precision highp sampler3D;
uniform sampler3D gaps, hues; uniform vec3 corner, extent; uniform float cell;
vec3 lamps(vec3 d, float rough) {
  float level = (log2(float(textureSize(envMap, 0).x)) - 3.) * rough * (2. - rough);
  return textureLod(envMap, envMapRotation * d, level).rgb * envMapIntensity;
}
float gap(vec3 p) { return textureLod(gaps, (p - corner) / extent, 0.).r; }
vec3 seen(vec3 spot, vec3 n, vec3 d, float rough, float wide) {
  vec3 from = spot + n * cell * 2., at = from; float t = cell * 2., open = 1.;
  for (int i = 0; i < 20; i++) {
    vec3 p = from + d * t, q = (p - corner) / extent;
    if (any(lessThan(q, vec3(0.))) || any(greaterThan(q, vec3(1.)))) break;
    float g = textureLod(gaps, q, 0.).r, o = clamp((g - cell * .4) / (wide * t), 0., 1.);
    if (o < open) { open = o; at = p; }
    if (open < .02) break;
    t += max(g * .9, cell * .7);
  }
  vec3 free = lamps(d, rough); if (open > .99) return free;
  vec2 e = vec2(cell * 1.6, 0.);
  vec3 facing = vec3(gap(at + e.xyy) - gap(at - e.xyy), gap(at + e.yxy) - gap(at - e.yxy), gap(at + e.yyx) - gap(at - e.yyx));
  facing = normalize(facing - d * 1e-4);
  vec4 color = textureLod(hues, (at - corner) / extent, 0.);
  float far = smoothstep(0., 16. * cell, t); // near surfaces shade each other
  vec3 metal = lamps(reflect(d, facing), max(rough, .45)) * (.3 + .5 * far), plain = lamps(facing, 1.) * (.35 + .45 * far);
  return mix(color.rgb * mix(plain, metal, color.a), free, open * open * (3. - 2. * open));
}`;

/**
 * Computes soft light per vertex instead of per pixel, which is four times faster and looks the same because it is
 * smooth. Metals have none.
 */
const softLight = /* glsl */ `
  vec3 n = normalize(mat3(modelMatrix) * objectNormal); if (dot(n, cameraPosition - spot) < 0.) n = -n;
  vec3 a = normalize(cross(n, abs(n.y) < .9 ? vec3(0, 1, 0) : vec3(1, 0, 0))), b = cross(n, a);
  for (int i = 0; i < 7; i++) {
    float w = float(i) * 1.0472; vec3 d = i == 6 ? n : normalize(n * (i % 2 == 0 ? .4 : .8) + cos(w) * a + sin(w) * b);
    softened += (i == 6 ? .25 : .125) * seen(spot, n, d, .8, .5);
  }`;

/** A patina: the recesses of gold are dark and reddish. */
const patina = /* glsl */ `
  float wide = cell * 6., open = min(gap(spot + n * wide) / wide, gap(spot + n * wide * .5) / wide * 2.);
  light *= mix(vec3(.62, .22, .1), vec3(1.), smoothstep(.35, .95, open));`;

const mirror = (patinated: boolean) => /* glsl */ `${cone}
  in vec3 spot, softened;
  vec3 getIBLIrradiance(const in vec3 normal) { return PI * softened; }
  vec3 getIBLRadiance(const in vec3 viewDir, const in vec3 normal, const in float roughness) {
    vec3 n = transformDirectionByInverseViewMatrix(normal, viewMatrix);
    vec3 r = transformDirectionByInverseViewMatrix(reflect(-viewDir, normal), viewMatrix);
    vec3 light = seen(spot, n, normalize(mix(r, n, pow4(roughness))), roughness, .08 + .6 * roughness);
    ${patinated ? patina : ''}
    return light;
  }`;

/**
 * A physical material that reflects the lamps and the other parts of the subject. Coloured metals set `patina: false`
 * in their user data.
 */
export function material(look: Look): MeshPhysicalMaterial {
  const metal = look.metalness === 1;
  const patinated = metal && look.userData?.patina !== false;
  const surface = new MeshPhysicalMaterial({ side: DoubleSide, vertexColors: true, ...look });
  const lampUniforms = 'uniform samplerCube envMap; uniform mat3 envMapRotation; uniform float envMapIntensity;';
  surface.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, around);
    shader.vertexShader = replaced(
      replaced(
        shader.vertexShader,
        'void main() {',
        `out vec3 spot, softened; ${metal ? '' : lampUniforms + cone}\nvoid main() {`,
      ),
      '#include <project_vertex>',
      `#include <project_vertex>
        spot = (modelMatrix * vec4(transformed, 1.)).xyz; softened = vec3(0.); ${metal ? '' : softLight}`,
    );
    shader.fragmentShader = replaced(
      // Multiplies the glow with the colours of the vertices.
      replaced(
        shader.fragmentShader,
        '#include <emissivemap_fragment>',
        '#include <emissivemap_fragment>\ntotalEmissiveRadiance *= vColor.rgb;',
      ),
      '#include <envmap_physical_pars_fragment>',
      mirror(patinated),
    );
  };
  surface.customProgramCacheKey = () => `neighbours ${metal} ${patinated}`;
  return surface;
}

function replaced(shader: string, part: string, by: string): string {
  if (!shader.includes(part)) throw new Error(`three.js changed its shaders: "${part}" is gone`);
  return shader.replace(part, () => by);
}
