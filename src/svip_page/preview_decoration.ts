import type { JsonMap } from '../data/json.ts';

/** The decorations of a level, in the format of live messages. */
export function previewDecoration(level: number, nickname = false): JsonMap {
  return {
    level,
    styleLevel: level,
    benefits: { title: true, nickname },
    appearance: { showLiveBubble: true, bubbleLevel: level },
  };
}
