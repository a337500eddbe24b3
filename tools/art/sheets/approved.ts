import { type Pose, type Role, Show, type Size } from '../show/show.ts';
import type { Finish } from '../studio/develop.ts';
import type { Subject } from '../studio/gift.ts';
import { emberLight, type Lighting } from '../studio/lamps.ts';
import type { Look } from '../studio/looks.ts';
import { clamp, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { Stage } from '../studio/stage.ts';
import { addDragonHead, type DragonPose, lacquer, metal } from '../subjects/dragon_head.ts';

/** The artwork at the end of a member's chat bubble, drawn at twice the size of a cell. */
const frames = 97;
const seconds = 8.042;
export const bubble = { width: 320, height: 180 };

export const bubbleShow = (pictures: Readonly<Record<string, Size>>, { width, height } = bubble): Show =>
  new Show(pictures, { width, height, seconds, rate: frames / seconds });

/** The progress of the loop, from 0 to 1. */
export const phase = (t: number): number => t / seconds;

/** Swings `rounds` times per loop. */
export const sway = (t: number, rounds = 1, from = 0): number => Math.sin((phase(t) * rounds + from) * turn);

/** A star that flashes once in each loop of `loop` seconds. */
export function flash(start: number, at: { x: number; y: number }, size: number, loop = seconds): Role {
  return (t): Pose | undefined => {
    const part = ((t / loop - start + 1) % 1) / 0.1;
    if (part > 1) return undefined;
    const power = Math.sin(clamp(part) * Math.PI) ** 1.5;
    return { ...at, size: size * (0.5 + 0.5 * power), turn: 40 * part, alpha: power };
  };
}

/**
 * Replacements for dragons that aren't golden, because the red shadows of gold and the warm lacquer would dull other
 * colours.
 */
const coloured = new Map<Look, Look>([
  [metal, { ...metal, userData: { patina: false } }],
  [lacquer, { ...lacquer, color: '#ffffff', emissive: '#ffffff', emissiveIntensity: 0.16 }],
]);

interface Head {
  size?: { width: number; height: number };
  /** The height of the picture in the head's units, and the point in its middle. */
  view: number;
  at: Point;
  /** The direction of the camera in degrees, and how far the head moves. */
  turn: number;
  lift?: number;
  sway?: number;
  light?: Lighting;
  finish: Finish;
  pose?: DragonPose;
}

/** An animated dragon's head that moves slightly, with its mane in the wind. */
export function breathingHead(head: Head): Subject {
  const { size = bubble, view, at, lift = 4, sway = 7, light = emberLight, finish, pose } = head;
  const stage = new Stage({ ...size, distance: 9, view, at, cells: 110, light, instead: pose?.coat && coloured });
  const shaped = (t: number) => {
    stage.clear();
    addDragonHead(stage, place(0, 0, 0, { turn: [-6, 0, 0] }), { detail: 0.036, bold: 1.6, blown: t * turn, ...pose });
    return stage;
  };
  shaped(0).build();
  return {
    stage,
    finish,
    pose: (t) => {
      shaped(t).build({ mirrors: false });
      stage.lookFrom(lift + 3 * Math.cos(t * turn), head.turn + sway * Math.sin(t * turn));
      return undefined;
    },
  };
}
