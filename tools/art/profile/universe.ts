/*
 * Models a striped planet with a jewelled ring and a crown. The colours of the globe are computed
 * for each point, including shadows and reflections that are painted on instead of rendered. The
 * order at the end matters: the parts are added, the stage is built and fitted, and only then does
 * a second skin over the same globe go straight into the body.
 */
import { Color, Mesh, MeshPhysicalMaterial } from 'three';
import { hexCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { clamp, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { diamond, pinkSapphire, topaz } from '../studio/stones.ts';
import { glaze } from './view.ts';

const glass: Look = { ...glaze, emissiveIntensity: 0.12 };
const night: Look = { ...enamel('#4212c8'), clearcoat: 0, roughness: 0.6 };
const bright: Look = { ...warmGold, color: '#ffdc86', roughness: 0.26, emissive: '#e08c14', emissiveIntensity: 0.5 };
const velvet: Look = { color: '#e0107c', metalness: 0, roughness: 0.7, emissive: '#a0085c', emissiveIntensity: 0.3 };
/** From the bottom to the top. */
const bands = [
  '#2a0890',
  '#5a14e0',
  '#9a1cf0',
  '#ff2a90',
  '#c80c88',
  '#f0148c',
  '#ff2a9c',
  '#8a10ff',
  '#c424f4',
  '#4a10e8',
  '#3a14d0',
].map((color) => new Color(color));
const warm = new Color('#ffa428');
/**
 * The radius of the globe. The sizes of the ring and the place of the crown are separate numbers
 * chosen to suit it, so they must be changed along with it.
 */
const planet = 1.8;

/** A crown in one piece with five points. Its base has the radius 1 and is at y = 0. */
function addCrown(stage: Stage): void {
  const [band, tall, points] = [0.5, 1.0, 5];
  /** 0 at a point, 1 in the gap between two. */
  const aside = (angle: number) => Math.abs((((angle / turn) * points + 0.5) % 1) - 0.5) * 2;
  // The upper edge is 1.56 high at a point and 0.56 in a gap. The power makes the points slender:
  // halfway between, the edge is only at about 0.91.
  const top = (angle: number) => band + 0.06 + tall * (1 - aside(angle)) ** 1.5;
  // The wall leans outwards, from 1 at the base to 1.12 at a height of 1.5. Heights must not be
  // negative, because the fractional power would give NaN.
  const wide = (y: number) => 1 + 0.12 * (y / (band + tall)) ** 1.4;
  const on = (angle: number, y: number, inwards = 0): Point => {
    // Each point also bulges by up to 0.1 at half its height. The bulge is zero on the band, at
    // the tip and in the gaps.
    const away = wide(y) - inwards + 0.1 * Math.sin(Math.PI * clamp((y - band) / tall)) * (1 - aside(angle) ** 2);
    return [Math.sin(angle) * away, y, Math.cos(angle) * away];
  };
  // An outer and an inner wall, 0.09 apart. The inner one is inverted so that it shows from inside
  // the crown.
  for (const inwards of [0, 0.09])
    stage.add(
      bright,
      surface(240, 24, (u, v) => on(u * turn, v * top(u * turn), inwards), { inverted: inwards > 0 }),
    );
  // Runs midway between the two walls and closes the gap along their upper edge.
  const edge = Array.from({ length: 120 }, (_, i) => on((i / 120) * turn, top((i / 120) * turn), 0.045));
  stage.add(gold, rod(edge, 0.07, { along: 300, closed: true }));
  for (const y of [0.04, band]) stage.add(gold, ring(wide(y), 0.085, 120), place(0, y, 0, { turn: [90, 0, 0] }));
  for (let i = 0; i < points; i++) {
    const angle = (i / points) * turn;
    stage.add(pearl, ball(0.17, 28), place(...on(angle, top(angle) + 0.12, 0.045)));
    for (const side of [0, 0.5]) {
      const facing = place(0, 0, 0, { turn: [0, ((i + side) / points) * 360, 0] });
      const size = side ? 0.15 : 0.22;
      const at = within(facing, place(0, band / 2 + 0.02, wide(band / 2) + 0.02, { size }));
      setStone(stage, side ? roundCut : hexCut, side ? topaz : pinkSapphire, at, { rim: 0.2, claws: 4 });
    }
  }
  // Starts at 0.9, just within the inner wall, so the velvet doesn't come through the gold.
  const dome: [number, number][] = [
    [0.9, 0.3],
    [0.86, 0.62],
    [0.5, 0.82],
    [0.001, 0.88],
  ];
  stage.add(velvet, turned(dome));
}

/** A planet with a crown, for members. */
export default function universe(): Subject {
  const stage = new Stage({ width: 288, height: 288, view: 4, distance: 18, tilt: -16, lift: 22, cells: 200 });
  const weather = (u: number, v: number) => {
    // The wave repeats three whole times around the globe, so the stripes meet at the seam. The
    // limit of 0.999 keeps the next colour in the list: at most 9.99, which blends entries 9 and
    // 10.
    const at = clamp(v + 0.012 * Math.sin(u * turn * 3 + v * 14), 0, 0.999) * (bands.length - 1);
    // Each stripe keeps its plain colour for about a third on either side and blends only in
    // between. The clone protects the shared list from lerp.
    return bands[Math.floor(at)]!.clone().lerp(bands[Math.floor(at) + 1]!, ease(0.32, 0.68, at % 1));
  };
  const globe = (u: number, v: number): Point => {
    const [around, up] = [u * turn, (v - 0.5) * Math.PI];
    return [Math.cos(up) * Math.sin(around) * planet, Math.sin(up) * planet, Math.cos(up) * Math.cos(around) * planet];
  };
  /** Adds the crown's shadow, and the ring's reflection with its shadow. */
  const near = (u: number, v: number) => {
    const up = (v - 0.5) * 180;
    // Latitude in degrees. The golden reflection is strongest from 4 to 6 and gone below 2 and
    // above 9; swapped limits make ease fall instead of rise.
    const color = weather(u, v).lerp(warm, 0.85 * ease(2, 4, up) * ease(9, 6, up));
    const [x, y, z] = globe(u, v);
    // Grows towards the lower right, the side turned away from the light.
    const shade = ease(0.2, 1.1, (0.5 * x - 0.75 * y + 0.1 * z) / planet);
    // The three factors multiply: the dark side, the crown's shadow, which is full from 62
    // degrees, just below the crown's edge at about 65, and the ring's shadow under the equator.
    return color.multiplyScalar(
      mix(1, 0.45, shade) * mix(1, 0.4, ease(50, 62, up)) * mix(1, 0.5, ease(-22, -4, up) * ease(1, -2, up)),
    );
  };
  const ground = surface(240, 240, globe, { tint: near });
  stage.add(glass, ground);
  const flat = place(0, 0, 0, { turn: [90, 0, 0] });
  const [inner, outer] = [2.0, 2.42];
  for (const [radius, thickness] of [
    [inner, 0.07],
    [outer, 0.1],
  ] as const) {
    stage.add(gold, ring(radius, thickness, 200), flat);
  }
  const disc = (u: number, v: number): Point => {
    const away = mix(inner, outer, v);
    return [Math.sin(u * turn) * away, 0, Math.cos(u * turn) * away];
  };
  stage.add(night, surface(200, 4, disc));
  // The number must stay even. With an odd one, two large stones would meet where the circle
  // closes.
  for (let i = 0; i < 14; i++) {
    const spin = place(0, 0, 0, { turn: [0, (i / 14) * 360, 0] });
    const at = within(spin, place(0, 0.04, (inner + outer) / 2, { turn: [-90, 0, 0], size: i % 2 ? 0.12 : 0.18 }));
    setStone(stage, i % 2 ? smallCut : roundCut, i % 2 ? diamond : topaz, at, { plain: true });
  }
  addCrown(stage.at(place(0, 1.66, 0, { size: 0.76 })));
  stage.build().fit(0.03);
  // Reflects only the lamps, because on such a large ball the low resolution of the reflections between parts would be
  // visible.
  const skin = new Mesh(ground, new MeshPhysicalMaterial({ ...glass, emissiveIntensity: 0, vertexColors: true }));
  // Slightly larger than the globe, because two surfaces in exactly the same place would flicker
  // through each other.
  skin.scale.setScalar(1.002);
  stage.body.add(skin);
  return { stage, finish: { exposure: 1.12, glow: 1.2 } };
}
