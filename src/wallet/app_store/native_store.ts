import { isJsonMap, type JsonMap, jsonList, jsonText } from '../../data/json.ts';
import { deviceChannel } from '../../device/device_channel.ts';
import type { StoreEvents, StorePlatform, StoreProduct, StorePurchase } from './store_platform.ts';

const statuses: readonly unknown[] = ['pending', 'purchased', 'restored', 'error', 'cancelled'];

/** Long enough for a store app that has to start first, on a slow phone. */
const openTimeout = 30_000;

/**
 * The store of a native app, reached over the channel "orvik/store": "isAvailable" and "buy" return a boolean,
 * "products" returns a list, and "purchases" and "failed" come as events.
 */
export class NativeStore implements StorePlatform {
  private readonly channel = deviceChannel('orvik/store');

  listen(events: StoreEvents): () => void {
    return this.channel.listen(({ method, args }) => {
      if (method === 'purchases') events.purchases(jsonList(args.purchases).filter(isJsonMap).flatMap(readPurchase));
      else if (method === 'failed') events.failed();
    });
  }

  async isAvailable(): Promise<boolean> {
    return (await this.channel.invoke('isAvailable')) === true;
  }

  async restorePurchases(): Promise<void> {
    await this.channel.invoke('restorePurchases');
  }

  async products(ids: string[]): Promise<StoreProduct[]> {
    const response = await this.channel.invoke('products', { ids });
    return jsonList(response)
      .filter(isJsonMap)
      .flatMap(({ id, price }) => (typeof id === 'string' && typeof price === 'string' ? [{ id, price }] : []));
  }

  async buy(productId: string, accountId: string): Promise<boolean> {
    return (await this.channel.invoke('buy', { productId, accountId }, openTimeout)) === true;
  }
}

function readPurchase({ status, token, accountId }: JsonMap): StorePurchase[] {
  if (!statuses.includes(status)) return [];
  return [{ status: status as StorePurchase['status'], token: jsonText(token) ?? '', accountId: jsonText(accountId) }];
}
