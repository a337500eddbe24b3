/*
 * Holds the colours of two dragons and builds a dragon from a line, a coat and a pose. `addBeast`
 * makes one smooth path of the line for the body, then places the head separately, so the head's
 * position must match the start of the line.
 */
import { Vector3 } from 'three';
import { dye } from '../studio/locks.ts';
import { type Course, ease, mix } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import type { Stage } from '../studio/stage.ts';
import { addDragonBody } from '../subjects/dragon_body.ts';
import { addDragonHead, type Coat, type DragonPose } from '../subjects/dragon_head.ts';

export const roseCoat: Coat = {
  skin: '#ffb4a8',
  pale: '#ffe6c4',
  scale: '#ff94a8',
  lining: '#98045c',
  mane: dye('#b0045c', '#ff4cac', '#ffb0dc', '#ffe2b0'),
  shade: dye('#780450', '#e01890', '#ff70c4', '#ffb0d8'),
  iris: ['#fff0a0', '#ff9a30'],
  antlers: ['#e08a3c', '#fff0dc'],
};

export const celestialCoat: Coat = {
  skin: '#8cc8ff',
  pale: '#fff0c8',
  scale: '#4c9cff',
  lining: '#1438b8',
  mane: dye('#1040d0', '#3ca0ff', '#a8f0ff', '#f0fcff'),
  shade: dye('#0a2ca8', '#2c78ff', '#70c4ff', '#a8e0ff'),
  iris: ['#fff4b0', '#ffb030'],
  antlers: ['#e0a030', '#fff0b8'],
};

interface Beast {
  /** From the neck to the tip of the tail, in the plane of the car. */
  line: readonly Point[];
  /**
   * Only counts when `half` is missing.
   */
  thick: number;
  coat: Coat;
  head: { at: Point; size: number; pitch?: number; aside?: number } & Pick<DragonPose, 'long' | 'antlers' | 'bold'>;
  flames: number;
  half?: Course;
}

/** A dragon that faces forward. */
export function addBeast(stage: Stage, { line, thick, coat, head, flames, half }: Beast): void {
  const body = way(line);
  addDragonBody(stage, body, {
    half: half ?? ((t) => thick * mix(1, 0.16, ease(0.45, 1, t)) * (0.8 + 0.2 * ease(0, 0.2, t))),
    up: (t) => {
      const { x, y } = body.getTangentAt(t);
      // The direction of the path, turned a quarter clockwise. Where the body runs backwards, (-1,
      // 0), this gives (0, 1), so the back is on top.
      return new Vector3(y, -x, 0).normalize();
    },
    coat,
    flames: { count: flames, dye: coat.mane, tall: 1.2 },
  });
  const { at, size, pitch = 0, aside = 78, ...pose } = head;
  // `pose` comes last, so that a beast's own `bold` replaces the 1.5.
  addDragonHead(stage, place(...at, { turn: [0, aside, pitch], size }), { coat, detail: 0.024, bold: 1.5, ...pose });
}
