import { PaintedCanvas } from '../toolkit/painting.tsx';
import { goldHeart, supremeHeart } from './art/gold_and_supreme_hearts.ts';

interface SvipLikeHeartProps {
  size: number;
  /** Shows wings and a crown: the supreme heart. */
  crowned: boolean;
}

export function SvipLikeHeart({ size, crowned }: SvipLikeHeartProps) {
  return <PaintedCanvas painter={crowned ? supremeHeart : goldHeart} width={size} height={size} />;
}
