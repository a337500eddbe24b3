import type { RefCallback } from 'react';
import { Notifier } from '../../toolkit/notifier.ts';

/** `controlsRow` is the row of round buttons in the wide layout, `likeSlot` a place that the header keeps for the heart. */
export type RoomAnchor = 'stage' | 'header' | 'composer' | 'controlsRow' | 'likeSlot';

/**
 * Knows the elements of the page by which others place themselves. It notifies when one comes, goes or changes its size,
 * and when the page was scrolled; where they lie is measured by whoever needs it.
 */
export class RoomAnchors extends Notifier {
  private readonly elements = new Map<RoomAnchor, HTMLElement>();
  private readonly sizes = new ResizeObserver(() => this.notify());
  private readonly marks = new Map<RoomAnchor, RefCallback<HTMLElement>>();

  /** For the `ref` of the element. */
  mark(anchor: RoomAnchor): RefCallback<HTMLElement> {
    const known = this.marks.get(anchor);
    if (known) return known;
    const mark: RefCallback<HTMLElement> = (element) => {
      if (!element) return;
      this.elements.set(anchor, element);
      this.sizes.observe(element);
      this.notify();
      return () => {
        this.sizes.unobserve(element);
        if (this.elements.get(anchor) === element) this.elements.delete(anchor);
        this.notify();
      };
    };
    this.marks.set(anchor, mark);
    return mark;
  }

  element(anchor: RoomAnchor): HTMLElement | undefined {
    return this.elements.get(anchor);
  }

  /** The page was scrolled. */
  moved(): void {
    this.notify();
  }
}
