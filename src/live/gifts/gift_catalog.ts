import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { LiveGift, type LiveGiftCategory, liveGiftCategories } from '../../gifts/live_gift.ts';
import type { LiveController } from '../room/live_controller.ts';

/**
 * The gifts that can be sent. The catalog comes with every room object; it is requested separately only after a gift
 * has turned out to be outdated.
 */
export class GiftCatalog {
  gifts: readonly LiveGift[] = [];
  categories: readonly LiveGiftCategory[] = [];
  private appliedAt: number | undefined;
  private appliedText = '';

  constructor(private readonly controller: LiveController) {}

  async refresh(): Promise<void> {
    const response = await this.controller.api.request('GET', '/lives/gifts');
    if (!this.controller.isOpen) return;
    this.apply(response);
    this.controller.notify();
  }

  apply(catalog: JsonMap): void {
    const serverTime = readInstant(catalog.serverTime);
    if (serverTime !== undefined && this.appliedAt !== undefined && serverTime < this.appliedAt) return;
    if (!Array.isArray(catalog.gifts)) return;
    this.appliedAt = serverTime ?? this.appliedAt;
    // Every poll repeats the catalog. Unchanged gifts keep their objects, so that no view renders again.
    const text = JSON.stringify([catalog.gifts, catalog.categories]);
    if (text === this.appliedText) return;
    const held = new Map(this.gifts.map((gift) => [gift.id, gift]));
    const gifts = jsonList(catalog.gifts).map((entry) => {
      const gift = new LiveGift(jsonMap(entry));
      const known = held.get(gift.id);
      return known && known.revision > gift.revision ? known : gift;
    });
    if (Array.isArray(catalog.categories)) this.categories = liveGiftCategories(catalog.categories);
    this.gifts = gifts;
    this.appliedText = text;
  }
}
