import type { OrvikApi } from '../data/api.ts';
import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import { pause } from '../toolkit/pause.ts';
import { logFailure } from '../toolkit/step_log.ts';
import { isRepeated, maxTransitTime, pollInterval } from '../wallet/idempotency_keys.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { additions, isAmong, PurchaseKeys, type ShopItem, type ShopKind } from './purchase_keys.ts';

const kinds = ['frames', 'bubbles', 'entries'] as const;

/**
 * For users who reload before the response to a purchase: polls until the collection shows the item, and reports it in
 * a snack bar.
 */
export async function pollPurchases(api: OrvikApi, userId: string): Promise<void> {
  await Promise.all(kinds.map((kind) => follow(api, userId, kind))).catch(
    logFailure('shop: polling for purchases failed'),
  );
}

async function follow(api: OrvikApi, userId: string, kind: ShopKind): Promise<void> {
  const isSameSession = api.watchSession();
  const showOutcome = outcomeSnackBar(api);
  const keys = new PurchaseKeys(kind, api.base, userId);
  let left = await keys.findOrphaned();
  while (left.length > 0) {
    await pause(pollInterval);
    if (!isSameSession()) return;
    const { items } = await api.request('GET', `/${kind}`).catch((): JsonMap => ({}));
    const goods = jsonList(items).map(readShopItem);
    left = left.filter((key) => !isRepeated(key));
    const arrived = left.filter(isAmong(goods));
    keys.settleArrived(goods);
    for (const { order } of arrived) showOutcome(tr(additions[order === 'claim' ? order : kind]));
    if (arrived.length > 0) {
      OutfitCache.invalidate();
      void SharedWallet.of(api).load(userId);
    }
    left = left.filter((key) => !arrived.includes(key) && Date.now() - key.at < maxTransitTime);
  }
}

function readShopItem(item: unknown): ShopItem {
  const { id, owned, expiresAt } = jsonMap(item);
  return { id: jsonText(id) ?? '', owned: owned === true, expiresAt: readInstant(expiresAt) };
}
