import { PaintedCanvas } from '../toolkit/painting.tsx';
import { goldHeart, supremeHeart } from './art/gold_and_supreme_hearts.ts';

interface SvipLikeHeartProps {
  size: number;
  /** Shows wings and a crown: the supreme heart. */
  crowned: boolean;
  /** The position in the pulse, from 0 to 1. */
  phase: number;
}

export function SvipLikeHeart({ size, crowned, phase }: SvipLikeHeartProps) {
  return <PaintedCanvas painter={crowned ? supremeHeart : goldHeart} width={size} height={size} progress={phase} />;
}
