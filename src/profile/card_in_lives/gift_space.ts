import type { LiveProfileCardController } from './live_profile_card_controller.ts';

interface GiftPlaces {
  /** The scrolling element. */
  scroller: HTMLElement;
  /** The element whose minimum height is set. */
  area: HTMLElement;
  content: HTMLElement;
}

/**
 * Keeps the height of the gift list while other gifts are loading, so that the card doesn't jump. Afterwards, removes
 * the extra height as soon as it is outside the visible area.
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
    // Measures the content, because `scrollHeight` includes the card's art, whose height changes with it.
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
