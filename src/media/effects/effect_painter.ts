import type { EffectArt, EffectMotes, EffectMotion, EffectPart } from './effect_art.ts';
import type { HeadPose } from './head_pose.ts';
import { ViewChoice } from './view_choice.ts';

type Context = OffscreenCanvasRenderingContext2D;

const degrees = Math.PI / 180;

/** Draws one effect. */
export class EffectPainter {
  private readonly views: ReadonlyMap<EffectPart, ViewChoice>;

  private constructor(
    private readonly art: EffectArt,
    private readonly pictures: ReadonlyMap<string, ImageBitmap>,
  ) {
    this.views = new Map(art.parts.map((part) => [part, new ViewChoice()]));
  }

  static async load(effect: string, art: EffectArt): Promise<EffectPainter> {
    const names = new Set([...art.parts.map(({ picture }) => picture), ...(art.motes ? [art.motes.picture] : [])]);
    const loaded = await Promise.all(
      [...names].map(async (name) => {
        const response = await fetch(`/assets/orvik/effects/${effect}/${name}.webp`);
        if (!response.ok) throw new Error(`effect ${effect}: no ${name}`);
        return [name, await createImageBitmap(await response.blob())] as const;
      }),
    );
    return new EffectPainter(art, new Map(loaded));
  }

  /** `time` is in seconds and drives the animations. */
  paint(context: Context, pose: HeadPose, strength: number, time: number): void {
    const { parts, motes } = this.art;
    context.save();
    context.translate(pose.x, pose.y);
    context.rotate(pose.roll);
    context.scale(pose.size, pose.size);
    context.globalAlpha = strength;
    for (const part of parts) this.paintPart(context, part, pose, time);
    if (motes) this.paintMotes(context, motes, pose, strength, time);
    context.restore();
  }

  private paintPart(context: Context, part: EffectPart, pose: HeadPose, time: number): void {
    const picture = this.pictures.get(part.picture)!;
    const { box, depth, glows, loop, motion, turns } = part;
    const row = loop ? Math.floor(((time / loop.seconds) % 1) * loop.moments) : 0;
    const width = picture.width / turns.length;
    const height = picture.height / (loop?.moments ?? 1);
    context.save();
    if (glows) context.globalCompositeOperation = 'screen';
    // Moves the part with a nodding head, because all views were rendered at eye level.
    const middle = box.top + box.height / 2;
    context.translate(0, middle * (Math.cos(pose.pitch) - 1) - depth * Math.sin(pose.pitch));
    if (motion) move(context, motion, part, time);
    const strength = context.globalAlpha;
    for (const { column, share } of this.views.get(part)!.at(turns, pose.yaw / degrees, time)) {
      const rest = Math.sin(pose.yaw) - Math.sin(turns[column]! * degrees);
      context.globalAlpha = strength * share;
      context.drawImage(
        picture,
        column * width,
        row * height,
        width,
        height,
        box.left - depth * rest,
        box.top,
        box.width,
        box.height,
      );
    }
    context.restore();
  }

  private paintMotes(context: Context, motes: EffectMotes, pose: HeadPose, strength: number, time: number): void {
    const picture = this.pictures.get(motes.picture)!;
    const side = picture.width / motes.kinds;
    if (motes.glows) context.globalCompositeOperation = 'screen';
    for (let i = 0; i < motes.count; i++) {
      const mote = moteAt(motes, i, time, pose.yaw);
      if (!mote) continue;
      context.globalAlpha = strength * mote.strength;
      const size = mote.size;
      context.drawImage(
        picture,
        (i % motes.kinds) * side,
        0,
        side,
        side,
        mote.x - size / 2,
        mote.y - size / 2,
        size,
        size,
      );
    }
  }

  close(): void {
    for (const picture of this.pictures.values()) picture.close();
  }
}

function move(context: Context, { kind, amount, seconds }: EffectMotion, { box }: EffectPart, time: number): void {
  const wave = Math.sin((time / seconds) * 2 * Math.PI);
  const x = box.left + box.width / 2;
  switch (kind) {
    case 'float':
      context.translate(0, wave * amount);
      break;
    case 'sway': {
      const y = box.top + box.height;
      context.translate(x, y);
      context.rotate(wave * amount * degrees);
      context.translate(-x, -y);
      break;
    }
    case 'pulse': {
      const y = box.top + box.height / 2;
      const scale = 1 + (amount * (wave + 1)) / 2;
      context.translate(x, y);
      context.scale(scale, scale);
      context.translate(-x, -y);
      break;
    }
    case 'flicker': {
      // The product of two waves with different periods looks random.
      const dim = (wave * Math.sin((time / seconds) * 2 * Math.PI * 2.7) + 1) / 2;
      context.globalAlpha *= 1 - amount * dim;
    }
  }
}

interface Mote {
  x: number;
  y: number;
  size: number;
  strength: number;
}

/** Position and speed depend only on `i`, so they are the same in every round. */
function moteAt(
  { count, path, seconds, size: [min, max] }: EffectMotes,
  i: number,
  time: number,
  yaw: number,
): Mote | undefined {
  const chance = (salt: number) => (Math.sin(i * 127.1 + salt * 311.7) * 43758.5453) % 1;
  const any = (salt: number) => Math.abs(chance(salt));
  const size = min + (max - min) * any(1);
  const progress = (time / (seconds * (0.8 + 0.4 * any(2))) + i / count) % 1;
  const strength = Math.min(1, progress * 6, (1 - progress) * 4);
  if (path === 'orbit') {
    const angle = progress * 2 * Math.PI - yaw;
    // Hidden behind the head.
    if (Math.cos(angle) < -0.35) return undefined;
    return {
      x: Math.sin(angle) * 2,
      y: -1.2 + 0.9 * chance(3),
      size: size * (0.85 + 0.15 * Math.cos(angle)),
      strength: Math.min(1, (Math.cos(angle) + 0.35) * 4),
    };
  }
  // Keeps the face free.
  const side = i % 2 === 0 ? 1 : -1;
  const x = side * (1.3 + 1.4 * any(4)) + 0.2 * Math.sin(progress * 9 + i);
  const way = -3.4 + 5.4 * (path === 'rise' ? 1 - progress : progress);
  return { x, y: way, size, strength };
}
