/*
 * Models car wheels, the arches around them and the soft shadow on the ground. Wheels are built
 * around the z axis and placed by a matrix, while arches are computed directly in the body's
 * coordinates, following its sill and surface depth. Both go into the stage as parts, which
 * `build` later merges by look. The shadow is instead returned as a separate mesh that the caller
 * has to add, so the stage's bending doesn't move it.
 */
import {
  Color,
  CustomBlending,
  DoubleSide,
  ExtrudeGeometry,
  LatheGeometry,
  type Matrix4,
  Mesh,
  OneFactor,
  OneMinusSrcAlphaFactor,
  PlaneGeometry,
  ShaderMaterial,
  Shape,
  ShapeGeometry,
  SphereGeometry,
  TorusGeometry,
  Vector2,
} from 'three';
import type { Body } from './bodywork.ts';
import { enamel, type Look, silver } from './looks.ts';
import { turn } from './numbers.ts';
import { place, within } from './places.ts';
import { surface } from './shapes.ts';
import type { Stage } from './stage.ts';

/**
 * These looks are constants because the stage merges parts by object identity; all wheels then
 * share one mesh per look.
 */
const rubber: Look = { color: '#0b0b0d', metalness: 0, roughness: 0.6, specularIntensity: 0.5 };
const wall: Look = { ...rubber, roughness: 0.4 };
const hollow: Look = { color: '#020203', metalness: 0, roughness: 0.9, specularIntensity: 0.1, side: DoubleSide };
const brake: Look = { ...silver, color: '#70757c', roughness: 0.3, side: DoubleSide };

interface Wheel {
  radius: number;
  rim: number;
  width: number;
  metal: Look;
  spokes: number;
  /**
   * The outline has the axle at its origin. A spoke drawn along +x points up in the first copy.
   */
  spoke: Shape;
  caliper: string;
}

/** The wheel's outer face is at z = 0. */
export function addWheel(
  stage: Stage,
  at: Matrix4,
  { radius, rim, width, metal, spokes, spoke, caliper }: Wheel,
): void {
  // Profile points are [distance from the axle, z]. The lathe spins around y, so the quarter turn
  // brings its axis to z.
  const turned = (look: Look, profile: [number, number][]) =>
    stage.add(
      look,
      new LatheGeometry(
        profile.map((point) => new Vector2(...point)),
        96,
      ).rotateX(Math.PI / 2),
      at,
    );
  turned(rubber, [
    [rim - 0.004, -0.012],
    [rim + 0.008, -0.002],
    [(rim + radius) / 2, 0.004],
    [radius - 0.03, -0.004],
    [radius - 0.012, -0.014],
    [radius, -0.035],
    [radius, -width],
    [rim, -width],
  ]);
  // Rings at 35 % and 70 % of the sidewall: with rim 0.7 and radius 1, at 0.805 and 0.91. Their
  // crests at 0.0065 stay above the tyre's highest point, 0.004.
  for (const part of [0.35, 0.7]) {
    const groove = rim + (radius - rim) * part;
    turned(wall, [
      [groove, 0.001],
      [groove + 0.002, 0.0065],
      [groove + 0.004, 0.001],
    ]);
  }
  turned(metal, [
    [rim + 0.003, -0.012],
    [rim + 0.002, 0.003],
    [rim - 0.006, 0.006],
    [rim - 0.014, 0],
    [rim - 0.018, -0.03],
    [rim - 0.03, -width * 0.8],
  ]);
  // Closes the wheel behind the brake disc, so the gaps between spokes end in darkness.
  turned(hollow, [
    [0.001, -0.1],
    [rim - 0.02, -0.1],
  ]);
  turned(brake, [
    [0.05, -0.065],
    [rim * 0.8, -0.065],
    [rim * 0.8, -0.08],
  ]);
  // A new object in each call, so every wheel's caliper becomes its own mesh.
  const grip = { ...enamel(caliper), metalness: 0.1 };
  // An arc of one radian, from 109° to about 166°, whose tube encloses the disc's edge in depth.
  stage.add(
    grip,
    new TorusGeometry(rim * 0.69, 0.032, 8, 20, 1),
    within(at, place(0, 0, -0.06, { turn: [0, 0, 109] })),
  );

  const depth = 0.018;
  const arm = new ExtrudeGeometry(spoke, {
    depth,
    bevelSize: 0.006,
    bevelThickness: 0.008,
    bevelSegments: 3,
    curveSegments: 10,
  });
  const { position } = arm.attributes;
  for (let i = 0; i < position!.count; i++) {
    // The spokes are recessed towards the hub.
    const inwards = Math.max(0, 1 - Math.hypot(position!.getX(i), position!.getY(i)) / rim);
    // The bevelled front starts at z = 0.026. It ends at -0.004 at the rim, about -0.019 halfway
    // and -0.044 at the axle, so it stays behind the outer face.
    position!.setZ(i, position!.getZ(i) - depth - 0.012 - 0.04 * inwards ** 1.4);
  }
  arm.computeVertexNormals();
  for (let i = 0; i < spokes; i++) {
    // `add` clones the shape, so one spoke serves for all copies. Five spokes stand at 90°, 162°,
    // 234°, 306° and 378°.
    stage.add(metal, arm, within(at, place(0, 0, 0, { turn: [0, 0, (i / spokes) * 360 + 90] })));
  }
  const hub = place(0, 0, -0.032, { size: [rim * 0.16, rim * 0.16, 0.018] });
  stage.add(metal, new SphereGeometry(1, 32, 16), within(at, hub));
}

/** The edge and the dark inside of a wheel arch. The hole itself is drawn on the body's texture. */
export function addArch(
  stage: Stage,
  body: Body,
  { x, y, radius, lip, size }: { x: number; y: number; radius: number; lip: Look; size: number },
): void {
  // Climbs from below the axle in steps of 0.01 radians until the arch is 0.01 above the sill.
  // This relies on the arch rising past the sill on that side.
  const end = (side: number) => {
    let angle = -0.7;
    while (y + Math.sin(angle) * radius < body.sill(x + side * Math.cos(angle) * radius) + 0.01) angle += 0.01;
    return angle;
  };
  // The left end is measured from the left, hence the subtraction from π.
  const [from, to] = [end(1), Math.PI - end(-1)];
  // Pairs of distance from the arch in multiples of `size`, and height above the body in scene
  // units. The outer edge starts below the surface, so no gap shows.
  const profile: [number, number][] = [
    [1.4, -0.006],
    [0.9, 0.006],
    [0, 0.007],
    [-0.8, -0.006],
    [-1.2, -0.04],
    [-1.2, -0.1],
  ];
  const angleAt = (u: number) => from + (to - from) * u;
  const edge = surface(89, profile.length - 1, (u, v) => {
    const angle = angleAt(u);
    const [out, depth] = profile[Math.round(v * (profile.length - 1))]!;
    const away = radius + out * size;
    // All profile points take the body's depth at this one radius, so the lip keeps its
    // cross-section on a curved body.
    const seat = radius + size;
    return [
      x + Math.cos(angle) * away,
      y + Math.sin(angle) * away,
      body.depth(x + Math.cos(angle) * seat, y + Math.sin(angle) * seat) + depth,
    ];
  });
  stage.add(lip, edge);
  const deep = body.depth(x, y + radius) - 0.42;
  const tunnel = surface(59, 1, (u, v) => {
    const angle = angleAt(u);
    const away = radius + 0.01;
    return [x + Math.cos(angle) * away, y + Math.sin(angle) * away, v ? deep : deep + 0.36];
  });
  stage.add(hollow, tunnel);
  // Slightly larger than the tunnel's radius of `radius + 0.01`, so no slit opens where they meet.
  const back = new Shape().absarc(0, 0, radius + 0.02, from, to, false) as Shape;
  stage.add(hollow, new ShapeGeometry(back, 48), place(x, y, deep));
  // Blocks light below the arch.
  stage.add(hollow, new PlaneGeometry(radius + 0.2, 0.2), place(x + radius / 2 - 0.1, y - 0.1, deep + 0.01));
}

/** A soft shadow under the car. `glow` colours its middle like underbody lighting. */
export function pool(length: number, width: number, glow = '#000000', power = 1): Mesh {
  // Colour is added as it is, and alpha only dims what lies behind. Black therefore gives a pure
  // shadow, and a glow adds light.
  const material = new ShaderMaterial({
    transparent: true,
    depthWrite: false,
    premultipliedAlpha: true,
    blending: CustomBlending,
    blendSrc: OneFactor,
    blendDst: OneMinusSrcAlphaFactor,
    uniforms: {
      light: { value: new Color(glow) },
      power: { value: power },
      size: { value: new Vector2(length / 2, width / 2) },
    },
    vertexShader:
      'varying vec2 v; void main() { v = position.xz; gl_Position = projectionMatrix * modelViewMatrix * vec4(position, 1.); }',
    fragmentShader: /* glsl */ `varying vec2 v; uniform vec3 light; uniform float power; uniform vec2 size; void main() {
      float d = length(max(abs(v) - size + vec2(.62, .42), 0.)), a = .9 * exp(-d * d * 7.) * smoothstep(1.2, .6, d);
      float n = length(v / (size + vec2(.35, .95)));
      vec3 g = light * power * pow(max(0., 1. - n), 1.3) * 2.;
      gl_FragColor = vec4(g, max(a, min(.95, max(g.r, max(g.g, g.b)) * 1.3))); }`,
  });
  // The margin of 1.2 on each side lets shadow and glow fade out before the plane ends. The
  // geometry is turned, not the mesh, because the shader reads `position.xz`.
  const plane = new Mesh(new PlaneGeometry(length + 2.4, width + 2.4).rotateX(-turn / 4), material);
  plane.renderOrder = -1;
  return plane;
}
