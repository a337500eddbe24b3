import { goldHeart, supremeHeart } from '../../../svip/art/gold_and_supreme_hearts.ts';
import type { Painter } from '../../../toolkit/painting.tsx';
import {
  type HeartArea,
  ownHeart,
  ownHeartSize,
  riseTime,
  roomHeartPose,
  roomHeartSize,
  stillHeartPose,
} from './how_hearts_rise.ts';
import type { LiveLikeStyle } from './live_like_effects.ts';
import { flatHeart, redHeart } from './red_heart_painter.ts';
import { type Sprite, SpriteStage, type StageFrame } from './sprite_stage.ts';

/** The maximum number of hearts at the same time, however fast the user taps. */
const maxHearts = 36;
const ownReds = [redHeart, flatHeart('#ff6f8f'), flatHeart('#ff4f9e')];

/** The small hearts beside the like button. */
export class SmallHearts {
  private readonly stage: SpriteStage;
  private area: HeartArea = { width: 0, height: 0, endInset: 0 };
  private removeBatch = () => {};
  private ownCount = 0;

  constructor(canvas: OffscreenCanvas) {
    this.stage = new SpriteStage(canvas);
  }

  resize(area: HeartArea, frame: StageFrame): void {
    this.area = area;
    this.stage.resize(frame);
  }

  /** Replaces the hearts of the last batch. */
  showBatch(styles: readonly LiveLikeStyle[], isStill: boolean): void {
    this.removeBatch();
    const hearts = styles.flatMap((style, index) =>
      isStill ? this.stillHeart(style, index) : this.heart(style, index),
    );
    this.removeBatch = this.stage.fly(hearts, riseTime, isStill ? 0 : undefined);
  }

  releaseOwn(style: LiveLikeStyle): void {
    if (this.stage.flying >= maxHearts) return;
    const number = this.ownCount++;
    const { duration, poseAt } = ownHeart(number, this.area);
    // Golden hearts need space for their glow.
    const size = style === 'standard' ? ownHeartSize : 1.4 * ownHeartSize;
    this.stage.fly([{ painter: ownPainter(style, number), size, phase: 0.25, poseAt }], duration);
  }

  private heart(style: LiveLikeStyle, index: number): Sprite[] {
    const { area } = this;
    const size = roomHeartSize(area);
    const poseAt = (progress: number) => roomHeartPose(index, progress, area);
    if (style === 'standard') return [{ painter: redHeart, size, poseAt }];
    // Makes the glow pulse by fading a bright heart in and out over a faint one.
    const brightPose = (progress: number) => {
      const pose = poseAt(progress);
      return { ...pose, opacity: (pose.opacity * (1 + Math.sin(2 * Math.PI * progress))) / 2 };
    };
    return [
      { painter: goldHeart, size, phase: 0.75, poseAt },
      { painter: goldHeart, size, phase: 0.25, poseAt: brightPose },
    ];
  }

  private stillHeart(style: LiveLikeStyle, index: number): Sprite {
    const pose = stillHeartPose(index, this.area);
    return { painter: style === 'golden' ? goldHeart : redHeart, size: roomHeartSize(this.area), poseAt: () => pose };
  }
}

function ownPainter(style: LiveLikeStyle, number: number): Painter {
  if (style === 'golden') return goldHeart;
  if (style === 'legendary') return supremeHeart;
  return ownReds[number % ownReds.length]!;
}
