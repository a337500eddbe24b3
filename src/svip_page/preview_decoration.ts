import type { JsonMap } from '../data/json.ts';

/** What somebody of a level would wear, as lives know it. */
export function previewDecoration(level: number, nickname = false): JsonMap {
  return {
    level,
    styleLevel: level,
    benefits: { title: true, nickname },
    appearance: { showLiveBubble: true, bubbleLevel: level },
  };
}
