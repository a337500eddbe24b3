import type { RefCallback } from 'react';
import { Notifier } from '../../toolkit/notifier.ts';

/**
 * `controlsRow` is the row of round buttons in the wide layout, `likeSlot` a place in the header for the like button.
 */
export type RoomAnchor = 'stage' | 'header' | 'composer' | 'controlsRow' | 'likeSlot';

/**
 * The elements by which others position themselves. Notifies when one is added, removed or resized, and when the page
 * has scrolled. Listeners measure the positions themselves.
 */
export class RoomAnchors extends Notifier {
  private readonly elements = new Map<RoomAnchor, HTMLElement>();
  private readonly sizes = new ResizeObserver(() => this.notify());
  private readonly marks = new Map<RoomAnchor, RefCallback<HTMLElement>>();

  /** Returns the ref callback for an element. */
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

  /** Called when the page has scrolled. */
  moved(): void {
    this.notify();
  }
}
