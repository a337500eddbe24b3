/*
 * Builds a complete picture of a sports car: its stage and light, a painted body and cabin,
 * wheels, small parts and the pool of light below. Body and cabin are shapes with a flat skin, on
 * which windows, lamps, gaps and trim are drawn as ink before the skin becomes a look. The body is
 * finished first, because wheels, arches and the neon tube ask it for its depth at a given point.
 * The calling code picks the colours first and gets a function that builds the picture when it is
 * called.
 */
import { Shape, SphereGeometry } from 'three';
import { buildBody, buildCabin } from '../studio/bodywork.ts';
import type { Subject } from '../studio/gift.ts';
import { area, disc, type Ink, line, type OnSkin, type Spot, smooth } from '../studio/lacquer.ts';
import { type Look, lit, silver } from '../studio/looks.ts';
import type { Hall } from '../studio/near_lights.ts';
import { curve } from '../studio/numbers.ts';
import { place, way } from '../studio/places.ts';
import { limb, rod } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { addArch, addWheel, pool } from '../studio/wheels.ts';

const hall: Hall = {
  floor: [0.03, 0.035, 0.055],
  horizon: [0.62, 0.7, 0.85],
  wall: [0.14, 0.16, 0.24],
  zenith: [0.25, 0.28, 0.36],
  strips: [
    // Long and thin: the line over the shoulder.
    { at: [0.3, 3.4, 3], along: [4.2, 0, 0], across: [0, 0.08, -0.15], light: [26, 27, 29] },
    { at: [0, 4.5, -0.6], along: [4.5, 0, 0], across: [0, 0, 0.7], light: [3.2, 3.3, 3.6] },
    { at: [5.5, 1.9, 2.4], along: [0.05, 0, -0.16], across: [0, 0.9, 0], light: [14, 12.5, 10] },
    // Behind the camera: without it everything that faces us would be black.
    { at: [0.5, 1.3, 11], along: [12, 0, 0], across: [0, 1.5, 0], light: [1.3, 1.35, 1.5] },
    { at: [-6, 1.8, 1.5], along: [0.2, 0, 0.7], across: [0, 1.6, 0], light: [5, 7, 12] },
  ],
};
/**
 * The places of the axles along x, front first, since the nose points towards positive x.
 */
const wheels = [1.3, -1.27];
/**
 * The arch is 0.031 larger than the wheel, which leaves a dark gap around the tyre.
 */
const [radius, archRadius] = [0.355, 0.386];
const gap: Ink = { color: '#080c12', rough: 0.9, metal: 0, coat: 0 };
const black: Ink = { color: '#040608', rough: 0.4, metal: 0, coat: 0.15 };
const glass: Ink = { color: '#0a1119', rough: 0.14, metal: 0, coat: 0.14 };
const dark: Look = { color: '#020203', metalness: 0, roughness: 0.9 };

/**
 * The required colours of one car. The two optional ones also act as switches: without `sport`
 * there are no stripes, struts or wing, and without `neon` there is no tube.
 */
export interface CoupeLook {
  color: string;
  /** Chrome or gold: grille, window frames, rims. */
  trim: string;
  caliper: string;
  /** Light under the sills. */
  neon?: string;
  /** A wing on the boot, and stripes over the roof in this colour. */
  sport?: string;
}

export const coupe =
  ({ color, trim, caliper, neon, sport }: CoupeLook) =>
  (): Subject => {
    const stage = new Stage({
      width: 840,
      height: 420,
      light: hall,
      distance: 13.57,
      view: 2.375,
      turn: 19.5,
      lift: 4.9,
      at: [0, 0.66, 0],
    });
    const paint: Ink = { color, rough: 0.27, metal: 0.92 };
    const polished: Ink = { color: trim, rough: 0.08, metal: 1 };
    const metal: Look = { ...silver, color: trim, roughness: 0.34 };
    // The same paint as `paint`, but for parts that are separate shapes and not drawn on a skin.
    // Colour, metal and roughness of the two must change together, or mirror, wing and arches
    // would no longer match the body.
    const painted: Look = { color, metalness: 0.92, roughness: 0.27, clearcoat: 1, clearcoatRoughness: 0.03 };
    // The curves for sill, shoulder and crown run over x from -2.1 to 2.1, which is the length of
    // 4.2. Those for nose, side and tail run from 0 to 1 instead. `wheels`, `arch` and `axle` are
    // the values that the holes and the wheels use further down.
    const body = buildBody({
      length: 4.2,
      width: 1.78,
      corner: 4.2,
      wheels,
      arch: archRadius,
      axle: radius,
      flare: 0.035,
      sill: curve([-2.1, 0.36], [-1.7, 0.26], [-1.2, 0.2], [1.3, 0.19], [1.8, 0.2], [2.1, 0.25]),
      shoulder: curve(
        [-2.1, 0.9],
        [-1.6, 0.945],
        [-1, 0.93],
        [0, 0.885],
        [0.9, 0.86],
        [1.5, 0.78],
        [1.9, 0.68],
        [2.1, 0.62],
      ),
      crown: curve([-2.1, 0.03], [-1.2, 0.06], [0.8, 0.07], [1.6, 0.07], [2.1, 0.02]),
      nose: curve([0, 0.16], [0.12, 0.05], [0.35, 0], [0.6, 0.02], [0.85, 0.07], [0.95, 0.13], [1, 0.2]),
      side: curve(
        [0, 0.12],
        [0.08, 0.045],
        [0.2, 0.025],
        [0.42, 0.032],
        [0.62, 0.018],
        [0.74, 0],
        [0.84, 0.012],
        [0.93, 0.05],
        [1, 0.11],
      ),
      tail: curve([0, 0.25], [0.2, 0.08], [0.55, 0.02], [0.8, 0.03], [0.95, 0.05], [1, 0.1]),
    });
    // Later ink lies over earlier ink, so the order of the fills and strokes below matters: large
    // dark areas come first, and trim and lights follow.
    const skin = body.lacquer(paint);
    const { onSide, onEdge, onTop } = body;
    // Draws a joint between two panels as a thin dark line, by default on the side of the body.
    const cut = (spots: readonly Spot[], width = 4, on: OnSkin = onSide) => skin.stroke(line(spots, on), width, gap);
    const sill: Spot[] = [
      [-2.1, 0],
      [2.1, 0],
      [2.1, 0.235],
      [1, 0.235],
      [-1, 0.25],
      [-2.1, 0.36],
    ];
    skin.fill(area(sill, onSide), black);
    skin.stroke(
      line(
        [
          [0.88, 0.262],
          [-0.86, 0.278],
        ],
        onSide,
      ),
      5,
      polished,
    );
    const door: Spot[] = [
      [0.82, 0.9],
      [0.84, 0.7],
      [0.8, 0.42],
      [0.7, 0.29],
      [0.4, 0.272],
      [-0.3, 0.278],
      [-0.48, 0.33],
      [-0.56, 0.5],
      [-0.6, 0.7],
      [-0.58, 0.95],
    ];
    cut(smooth(door), 5);
    cut([
      [1.72, 0.2],
      [1.71, 0.36],
      [1.66, 0.52],
      [1.62, 0.58],
    ]);
    cut([
      [-1.78, 0.3],
      [-1.75, 0.5],
      [-1.68, 0.72],
    ]);
    const bonnet: Spot[] = [
      [0.95, 0.03],
      [1.4, 0.03],
      [1.85, 0.1],
      [2, 0.3],
      [2.04, 1.1],
    ];
    cut(smooth(bonnet), 4, onTop);
    // The stripe is drawn on the top of the body only from x = 0.95 forwards. The cabin has a skin
    // of its own and gets its piece of the stripe there.
    if (sport) {
      const stripe = (from: number, to: number): Spot[] => [
        [0.95, from],
        [2.08, from],
        [2.08, to],
        [0.95, to],
      ];
      skin.fill(area(stripe(0.7, 0.94), onTop), { color: sport, rough: 0.2, metal: 0.9 });
    }
    // Lamps and grille go round the corner of the nose.
    const onNose = (spots: readonly Spot[]) => area(smooth(spots, true), onEdge);
    const lamp = onNose([
      [0.42, 0.6],
      [0.6, 0.635],
      [0.85, 0.67],
      [1.12, 0.705],
      [1.2, 0.69],
      [1.05, 0.61],
      [0.8, 0.56],
      [0.5, 0.55],
    ]);
    skin.fill(lamp, { color: '#10161f', rough: 0.1, metal: 0.4 });
    skin.stroke(lamp, 4, gap);
    const brow: Spot[] = [
      [0.5, 0.585],
      [0.8, 0.605],
      [1, 0.655],
      [1.1, 0.688],
    ];
    // Drawn after the lamp and its dark rim, so that the bright line lies on top of both.
    skin.stroke(line(smooth(brow), onEdge), 13, { color: '#ffffff', rough: 0.2, metal: 0, glow: '#f2f8ff' });
    // The second bulb sits slightly higher, at 0.59 + 0.12 * 0.14, or about 0.607, because the
    // lamp rises towards the side.
    for (const x of [0.62, 0.74]) {
      const bulb: Ink = { color: '#dfe9f5', rough: 0.05, metal: 1, glow: '#9fb4cc' };
      skin.fill(disc(onEdge(x, 0.59 + (x - 0.62) * 0.14), 16), bulb);
    }
    skin.fill(
      onNose([
        [0, 0.5],
        [0.35, 0.5],
        [0.42, 0.44],
        [0.34, 0.36],
        [0, 0.35],
      ]),
      black,
    );
    // Four bars at heights from 0.385 to 0.475. They stay inside the grille, which reaches from
    // 0.35 to 0.5, and so they must follow when its outline changes.
    for (let i = 0; i < 4; i++) {
      const y = 0.385 + i * 0.03;
      skin.stroke(
        line(
          [
            [0, y],
            [0.37, y],
          ],
          onEdge,
        ),
        4,
        polished,
      );
    }
    skin.fill(
      onNose([
        [0.55, 0.42],
        [0.82, 0.44],
        [0.85, 0.36],
        [0.6, 0.32],
      ]),
      black,
    );
    const lip: Spot[] = [
      [0, 0],
      [1.1, 0],
      [1.1, 0.25],
      [0, 0.27],
    ];
    skin.fill(area(lip, onEdge), black);
    // The far end of the edge strip, in the middle of the tail. The rear lamps are measured back
    // from it, so they keep their place when the length of the strip changes.
    const end = body.around;
    const tailLamp: Spot[] = [
      [end - 0.5, 0.8],
      [end - 0.85, 0.815],
      [end - 1.18, 0.8],
      [end - 1.1, 0.745],
      [end - 0.8, 0.725],
      [end - 0.5, 0.72],
    ];
    skin.fill(onNose(tailLamp), { color: '#8c0512', rough: 0.1, metal: 0, glow: '#b00a16' });
    // The arches are cut out after all other ink, so that no gap or sill is drawn across a hole.
    // The radius is in units of the car, and `density` converts it to the measure of the skin.
    for (const x of wheels) skin.fill(disc(onSide(x, radius), archRadius * body.density), { hole: true });
    const bodyLook = skin.look({ specularIntensity: 0.3 });
    // The geometry is one half of the car. The second copy is mirrored at z = 0, so everything
    // drawn on the skin appears on both sides.
    for (const side of [place(), place(0, 0, 0, { size: [1, 1, -1] })]) stage.add(bodyLook, body.geometry, side);

    // Belt and roof nearly meet at both ends, with 0.02 between them at x = -1.75 and at x = 0.98,
    // so the cabin runs out flat into the body. The belt follows the shoulder of the body closely;
    // a change to one needs the same change to the other.
    const cabin = buildCabin({
      from: -1.75,
      to: 0.98,
      lean: 0.2,
      corner: 3.4,
      bow: 0.16,
      belt: curve([-1.75, 0.93], [-1, 0.925], [0, 0.885], [0.98, 0.85]),
      roof: curve(
        [-1.75, 0.95],
        [-1.5, 1.06],
        [-1.1, 1.215],
        [-0.6, 1.33],
        [-0.15, 1.365],
        [0.2, 1.325],
        [0.55, 1.16],
        [0.98, 0.87],
      ),
      half: curve([-1.75, 0.66], [-1.2, 0.74], [-0.4, 0.79], [0.4, 0.77], [0.98, 0.7]),
    });
    const house = cabin.lacquer(paint);
    const pane = (spots: readonly Spot[]) => area(spots, cabin.onSkin);
    const windows = pane(
      smooth(
        [
          [0.74, 0.05],
          [0.5, 0.34],
          [0.25, 0.435],
          [-0.2, 0.455],
          [-0.7, 0.44],
          [-1.1, 0.36],
          [-1.36, 0.14],
          [-1.2, 0.05],
          [-0.3, 0.045],
        ],
        true,
      ),
    );
    const screens: Spot[][] = [
      [
        [0.16, 0.56],
        [0.16, 1.1],
        [0.98, 1.1],
        [0.98, 0.5],
        [0.6, 0.515],
      ],
      [
        [-0.9, 0.62],
        [-0.9, 1],
        [-1.7, 1],
        [-1.6, 0.56],
      ],
    ];
    // The stripe goes below the glass: its ends at -0.95 and 0.2 reach 0.05 and 0.04 into the two
    // screens, and the glass drawn next covers them. This leaves no strip of plain paint between
    // stripe and screen.
    if (sport) {
      const stripe: Spot[] = [
        [-0.95, 0.86],
        [0.2, 0.86],
        [0.2, 0.97],
        [-0.95, 0.97],
      ];
      house.fill(pane(stripe), { color: sport, rough: 0.2, metal: 0.9 });
    }
    house.fill(windows, glass);
    for (const screen of screens) house.fill(pane(screen), glass);
    // The seats are drawn over the dark glass in a slightly lighter tone, so they look like shapes
    // behind the window.
    for (const x of [-0.28, -0.95]) {
      const seat: Spot[] = [
        [x, 0.04],
        [x - 0.08, 0.2],
        [x - 0.06, 0.3],
        [x + 0.06, 0.31],
        [x + 0.1, 0.2],
        [x + 0.2, 0.04],
      ];
      house.fill(pane(smooth(seat, true)), { color: '#26303b', rough: 0.3, metal: 0, coat: 0.14 });
    }
    const pillar: Spot[] = [
      [-0.6, 0.04],
      [-0.68, 0.42],
    ];
    house.stroke(line(pillar, cabin.onSkin), 26, black);
    // The frame is stroked after the pillar, so that it runs unbroken over both of its ends.
    house.stroke(windows, 11, polished);
    const houseLook = house.look({ specularIntensity: 0.25 });
    for (const side of [place(), place(0, 0, 0, { size: [1, 1, -1] })]) stage.add(houseLook, cabin.geometry, side);

    // The outline of one spoke, from near the hub to 0.252. It ends just inside the rim radius of
    // 0.262 that is passed to addWheel, so the two belong together.
    const spoke = new Shape()
      .moveTo(0.03, -0.018)
      .lineTo(0.252, -0.034)
      .lineTo(0.252, 0.006)
      .lineTo(0.04, 0.012) as Shape;
    for (const x of wheels) {
      for (const side of [1, -1]) {
        // The seat is taken from the depth of the body at the top of the arch, 0.355 + 0.386 =
        // 0.741, and lies 0.02 further in, so the wheel does not stand out. On the far side it is
        // turned by 180 degrees to face outwards.
        const seat = place(x, radius, (body.depth(x, radius + archRadius) - 0.02) * side, {
          turn: [0, side < 0 ? 180 : 0, 0],
        });
        addWheel(stage, seat, { radius, rim: 0.262, width: 0.22, metal, spokes: 9, spoke, caliper });
      }
      addArch(stage, body, { x, y: radius, radius: archRadius, lip: painted, size: 0.012 });
    }
    // The mirror and its stalk exist only on the side with positive z; unlike body and cabin they
    // are not mirrored.
    const mirror = place(0.5, 0.955, 0.93, { turn: [0, 0, -4.6], size: [0.1, 0.055, 0.085] });
    stage.add(painted, new SphereGeometry(1, 32, 20), mirror);
    stage.add(
      dark,
      rod(
        [
          [0.55, 0.89, 0.78],
          [0.52, 0.93, 0.9],
        ],
        0.014,
        { along: 8, around: 8 },
      ),
    );
    if (sport) {
      // The struts end at a height of 1.14, inside the curve of the wing, which rises from 1.13 at
      // its tips to 1.16 in the middle.
      for (const z of [0.5, -0.5]) {
        const strut: [number, number, number][] = [
          [-1.72, 0.92, z],
          [-1.86, 1.14, z],
        ];
        stage.add(metal, rod(strut, 0.016, { along: 8 }));
      }
      const wing: [number, number, number][] = [
        [-1.87, 1.13, 0.78],
        [-1.87, 1.16, 0],
        [-1.87, 1.13, -0.78],
      ];
      stage.add(painted, limb(way(wing), { up: [0, 1, 0], along: 60, around: 24, size: () => [0.12, 0.026] }));
    }
    if (neon) {
      // Twelve points from x = 0.86 back to -0.845. They stay between the arches, whose edges are
      // at 0.914 and -0.884. Each point takes the depth of the body there plus 0.006, so that the
      // tube follows the curve of the sill without sinking into it.
      const tube = Array.from({ length: 12 }, (_, i): [number, number, number] => {
        const x = 0.86 - i * 0.155;
        return [x, 0.2, body.depth(x, 0.21) + 0.006];
      });
      stage.add(lit(neon, 4), rod(tube, 0.009, { along: 48, around: 8 }));
    }
    stage.scene.add(pool(4.2, 1.8, neon, 0.7));
    stage.build();
    return { stage, finish: { film: true, exposure: 0.95, glow: 0.35, threshold: 2.4 } };
  };
