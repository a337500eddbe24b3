import type { JsonMap } from '../data/json.ts';

/** What members of a level show, in the format of `useSvipDecoration`. */
export function previewDecoration(level: number, nickname = false): JsonMap {
  return {
    level,
    styleLevel: level,
    benefits: { title: true, nickname },
    appearance: { showLiveBubble: true, bubbleLevel: level },
  };
}
