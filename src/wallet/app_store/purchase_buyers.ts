import { isJsonMap, jsonList } from '../../data/json.ts';
import { type SecureStore, secureStore } from '../../device/secure_store.ts';

const record = 'orvik.store.buyers.v1';
/** More than anybody leaves unsettled; cancelled purchases stand among them. */
const longestList = 60;

/**
 * Who began which purchase on this device. The store knows its own customer only, whoever of the household is signed in
 * here: without this the next person would hear that diamonds had come which are another's.
 */
export class PurchaseBuyers {
  constructor(private readonly store: SecureStore = secureStore) {}

  async add(intentId: string, userId: string): Promise<void> {
    const others = await this.read();
    const kept = [{ intentId, userId }, ...others].slice(0, longestList);
    await this.store.write(record, JSON.stringify(kept));
  }

  /** Nothing for a purchase that was begun elsewhere. */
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
