import type { SvipDecoration } from '../svip/decoration.ts';

/** What members of a level show. */
export function previewDecoration(level: number, nickname = false): SvipDecoration {
  return {
    level,
    styleLevel: level,
    benefits: { title: true, nickname },
    appearance: { showLiveBubble: true, bubbleLevel: level },
  };
}
