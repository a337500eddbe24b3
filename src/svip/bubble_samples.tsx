import type { CSSProperties } from 'react';
import { PaintedCover } from '../toolkit/painting.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { shopBubbleArt } from './art/shop_bubble_art.ts';
import styles from './bubble_samples.module.css';
import { levelLook } from './level_looks.ts';
import { shopBubbleLook } from './shop_bubble_looks.ts';

/** The art of a shop bubble without the bubble. Fills the positioned element around it. */
export function ShopBubbleArt({ id }: { id: string }) {
  const look = shopBubbleLook(id);
  if (look.frameWidth === undefined) {
    return <Picture className={styles.still} src={`/assets/orvik/bubbles/${look.id}.png`} />;
  }
  return <PaintedCover painter={shopBubbleArt(look).picture} clock={look.loopDuration} />;
}

/** A small preview of a level's bubble without text. */
export function SvipBubbleSample({ level }: { level: number }) {
  const { surface, text, trim, loopDuration } = levelLook(level).bubble;
  const [from, middle, to] = surface;
  return (
    <span
      className={styles.bubble}
      style={{ '--from': from, '--middle': middle, '--to': to, '--text-color': text } as CSSProperties}
    >
      <PaintedCover painter={trim.compact} clock={loopDuration} />
    </span>
  );
}
