import { isJsonMap, jsonList } from '../../data/json.ts';
import { type SecureStore, secureStore } from '../../device/secure_store.ts';

const record = 'orvik.store.buyers.v1';
/**
 * Drops the oldest beyond this number. It includes cancelled purchases, so it is larger than the number a user leaves
 * unsettled.
 */
const maxRecords = 60;

/**
 * Remembers which user began which purchase on this device. The store only knows its own customer, who may share the
 * device with several users: without this list, the wrong one would be told about new diamonds.
 */
export class PurchaseBuyers {
  constructor(private readonly store: SecureStore = secureStore) {}

  async add(intentId: string, userId: string): Promise<void> {
    const others = await this.read();
    const kept = [{ intentId, userId }, ...others].slice(0, maxRecords);
    await this.store.write(record, JSON.stringify(kept));
  }

  /** Undefined for a purchase that was begun on another device. */
  async find(intentId: string): Promise<string | undefined> {
    return (await this.read()).find((buyer) => buyer.intentId === intentId)?.userId;
  }

  private async read(): Promise<Array<{ intentId: string; userId: string }>> {
    const text = await this.store.read(record);
    if (text === undefined) return [];
    try {
      return jsonList(JSON.parse(text))
        .filter(isJsonMap)
        .flatMap(({ intentId, userId }) =>
          typeof intentId === 'string' && typeof userId === 'string' ? [{ intentId, userId }] : [],
        );
    } catch {
      return [];
    }
  }
}
