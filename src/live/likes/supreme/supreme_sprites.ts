import { spread } from '../hearts/how_hearts_rise.ts';
import type { Sprite, SpritePose } from '../hearts/sprite_stage.ts';
import { dot, largeSupremeHeart, smallHeart, sparkle, supremeHalo, supremeRays } from './supreme_painters.ts';

const turn = 2 * Math.PI;
const still: SpritePose = { x: 0, y: 0, scale: 1, turn: 0, opacity: 1 };

/**
 * The parts of the large supreme heart from back to front, centred in a square. The title takes `titleHeight` at the
 * bottom.
 */
export function supremeSprites(side: number, titleHeight: number): Sprite[] {
  const unit = side / 138;
  return [
    { painter: supremeHalo, size: side, poseAt: () => still },
    { painter: supremeRays, size: side, poseAt: (progress) => ({ ...still, turn: 0.5 * progress }) },
    ...Array.from({ length: 24 }, (_, index) => thrownSpark(index, 24, unit)),
    ...Array.from({ length: 8 }, (_, index) => circlingSparkle(index, unit)),
    ...beatingHeart(side, titleHeight),
  ];
}

/** Small hearts and sparks that fly out when the heart appears, slow down, sink a little and fade. */
function thrownSpark(index: number, count: number, unit: number): Sprite {
  const variety = spread(index);
  const isHeart = index % 2 === 0;
  const angle = (index * turn) / count + variety;
  return {
    painter: isHeart ? smallHeart : dot,
    size: unit * (isHeart ? 9.5 : 3.6),
    poseAt(progress) {
      const age = Math.min(1, progress / (0.55 + 0.4 * variety));
      const way = 16 + (38 + 18 * variety) * (1 - (1 - age) ** 3);
      return {
        x: unit * way * Math.cos(angle),
        y: unit * (way * Math.sin(angle) + 9 * age ** 2),
        scale: 0.5 + 0.5 * variety,
        turn: variety - 0.5,
        opacity: 1 - age ** 2,
      };
    },
  };
}

/** One of eight sparkles that circle the heart on a ring of changing width. */
function circlingSparkle(index: number, unit: number): Sprite {
  const isLarge = index % 2 === 0;
  return {
    painter: isLarge ? sparkle : dot,
    size: unit * (isLarge ? 6 : 2),
    poseAt(progress) {
      const angle = (index * Math.PI) / 4 + 0.8 * progress;
      const radius = 38 + 16 * Math.sin(Math.PI * progress);
      return {
        x: unit * radius * Math.cos(angle),
        // The ring is centred slightly above the middle, like the heart.
        y: unit * (radius * Math.sin(angle) - 0.08 * 138),
        scale: 1,
        turn: 0,
        opacity: 0.45 + 0.45 * Math.abs(Math.sin(turn * (progress + index / 8))),
      };
    },
  };
}

/** The moving sheen is a second, differently lit heart that fades in over the first. */
function beatingHeart(side: number, titleHeight: number): Sprite[] {
  const size = side - titleHeight;
  const poseAt = (progress: number): SpritePose => ({
    ...still,
    y: -titleHeight / 2,
    scale: 0.92 + 0.08 * Math.sin(Math.PI * progress),
  });
  return [
    { painter: largeSupremeHeart, size, phase: 0.15, poseAt },
    {
      painter: largeSupremeHeart,
      size,
      phase: 0.9,
      poseAt: (progress) => ({ ...poseAt(progress), opacity: progress }),
    },
  ];
}
