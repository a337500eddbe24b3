import type { LiveProfileCardController } from './live_profile_card_controller.ts';

interface GiftPlaces {
  /** What scrolls. */
  scroller: HTMLElement;
  /** The area that may be kept higher than what it holds. */
  area: HTMLElement;
  content: HTMLElement;
}

/**
 * Other gifts take a moment to arrive. Until then their place stays as high as it was, so that the card doesn't jump
 * under the finger; what is too much of it is given back where nobody looks.
 */
export class GiftSpace {
  private kept = 0;

  constructor(
    private readonly controller: LiveProfileCardController,
    private readonly places: GiftPlaces,
  ) {}

  keep(): void {
    this.set(this.places.area.offsetHeight);
  }

  release(): void {
    const { giftsPage, giftsLoading, giftsError } = this.controller;
    if (this.kept === 0 || giftsPage === 0 || giftsLoading || giftsError !== undefined) return;
    const { scroller, content } = this.places;
    const needed = content.offsetHeight;
    const extra = Math.max(0, this.kept - needed);
    // Not all that can be scrolled: what the card's art adds at its end changes with the height.
    const { offsetHeight } = scroller.firstElementChild as HTMLElement;
    const below = offsetHeight - scroller.clientHeight - scroller.scrollTop;
    const seen = Math.min(Math.max(0, extra - below), extra);
    this.set(seen > 0 ? needed + seen : 0);
  }

  private set(height: number): void {
    this.kept = height;
    this.places.area.style.minHeight = `${height}px`;
  }
}
