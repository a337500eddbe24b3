import { type BufferGeometry, Mesh, MeshBasicMaterial } from 'three';
import type { EffectPart } from '../../../src/media/effects/effect_art.ts';
import { packed } from './darkroom.ts';
import { blurred, type Finish, type Photo } from './develop.ts';
import type { Lighting } from './lamps.ts';
import type { Look } from './looks.ts';
import type { Point } from './places.ts';
import { egg, roll, Sculpture } from './sculpture.ts';
import { Stage } from './stage.ts';

/**
 * Something that is worn in front of the camera. The unit is the distance between the eyes, the origin is the middle
 * between them, and the face looks along z. Parts behind the head aren't visible.
 */
export interface Worn {
  wear: (stage: Stage) => void;
  light?: Lighting;
  finish?: Finish;
  /** Pixels per unit. */
  fine?: number;
  /** Builds another moment of an animation, from 0 to 1. `wear` isn't called then. */
  pose?: (stage: Stage, t: number) => void;
  /** The resolution for reflections between parts. */
  cells?: number;
  /** Materials to replace in ready-made subjects. */
  instead?: ReadonlyMap<Look, Look>;
  /** The strength of the shadow on the head. Without one, the effect would seem to float. */
  shadow?: number;
}

/** The distance of the camera: an arm's length. */
const distance = 10;
const reach = 10;

const headSculpture = (): Sculpture =>
  new Sculpture()
    .add(0.5, egg([0, 0.5, -1.42], [1.16, 1.4, 1.52]), egg([0, -0.45, -0.95], [0.96, 1.26, 1.02]))
    .add(0.3, egg([0, -1.25, -0.55], [0.5, 0.5, 0.55]))
    .add(0.15, egg([1.18, -0.1, -1.55], [0.14, 0.36, 0.22]))
    .add(
      0.16,
      roll([
        [0, 0.02, 0.04, 0.1],
        [0, -0.36, 0.18, 0.13],
        [0, -0.7, 0.28, 0.19],
      ]),
    );

let head: BufferGeometry | undefined;
const unseen = new MeshBasicMaterial({ colorWrite: false });
const white = new MeshBasicMaterial();

function wornStage({ box }: Pick<EffectPart, 'box'>, { fine = 110, light, cells, instead }: Partial<Worn>): Stage {
  const [width, height] = [Math.round(box.width * fine), Math.round(box.height * fine)];
  const stage = new Stage({ width, height, view: reach, distance, aspect: 1, light, cells, instead });
  const full = reach * fine;
  stage.camera.setViewOffset(full, full, full / 2 + box.left * fine, full / 2 + box.top * fine, width, height);
  return stage;
}

/** Turns the head towards the right edge of the picture. The lamps stay around the camera. */
function faceTowards(stage: Stage, degrees: number): void {
  stage.lookFrom(0, -degrees);
  stage.scene.environmentRotation.y = (-degrees * Math.PI) / 180;
}

const stages = new Map<Worn, { stage: Stage; bare: Stage }>();

function dressed(worn: Worn, part: EffectPart): { stage: Stage; bare: Stage } {
  const known = stages.get(worn);
  if (known) return known;
  head ??= headSculpture().shape([-1.6, -2.1, -3.2], [1.6, 2.2, 0.8], 0.06);
  const [stage, bare] = [wornStage(part, worn), wornStage(part, worn)];
  const hides = new Mesh(head, unseen);
  hides.renderOrder = -1;
  stage.body.add(hides);
  bare.body.add(new Mesh(head, white));
  if (!worn.pose) {
    worn.wear(stage);
    stage.build();
  }
  stages.set(worn, { stage, bare });
  return { stage, bare };
}

export function photographWorn(worn: Worn, part: EffectPart, degrees: number, t: number, fine?: number): string {
  const { stage, bare } = dressed(worn, part);
  if (worn.pose) {
    stage.clear();
    worn.pose(stage, t);
    stage.build();
  }
  for (const one of [stage, bare]) faceTowards(one, degrees);
  const photo = stage.photograph(worn.finish, [], fine);
  const { shadow = 0.42 } = worn;
  if (shadow) castShadow(photo, bare.photograph({ glow: 0 }, [], 1), shadow, worn.fine ?? 110);
  return packed(photo);
}

/** Darkens the head around and below the worn parts. */
function castShadow({ width, height, pixels }: Photo, head: Photo, strength: number, unit: number): void {
  const coverage = (photo: Photo) => {
    const values = new Float32Array(width * height * 3);
    for (let i = 0; i < width * height; i++) values[i * 3] = photo.pixels[i * 4 + 3]! / 255;
    return values;
  };
  const own = coverage({ width, height, pixels });
  const soft = blurred(own, width, height, unit * 0.075);
  const skin = blurred(coverage(head), width, height, unit * 0.03);
  const down = Math.round(unit * 0.09);
  for (let i = down * width; i < width * height; i++) {
    const covered = own[i * 3]!;
    const dark = strength * soft[(i - down * width) * 3]! * Math.max(0, skin[i * 3]! * 2 - 1) * (1 - covered);
    if (dark < 0.004) continue;
    const alpha = covered + dark;
    for (const [c, tone] of [36, 16, 12].entries()) {
      pixels[i * 4 + c] = (pixels[i * 4 + c]! * covered + tone * dark) / alpha;
    }
    pixels[i * 4 + 3] = alpha * 255;
  }
}

/**
 * A point on a band around the head and its hair, like that of a hat. `angle` 0 is the forehead, and 90 the right side.
 */
export function aroundHead(angle: number, out = 0, wide = 1.35, deep = 1.57): Point {
  const turned = (angle * Math.PI) / 180;
  return [Math.sin(turned) * (wide + out), 0, -1.46 + Math.cos(turned) * (deep + out)];
}
