import { readDate } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonBigInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { diamondLabel, orvikCoinLabel } from '../../widgets/money.ts';

/** Diamonds are spent on gifts, coins are earned with them. */
export type WalletUnit = 'diamonds' | 'coins';

export interface Movement {
  /** The back-end's own text, shown as it is. */
  reason: string | undefined;
  amount: string;
  balanceAfter: string | undefined;
  at: Date | undefined;
}

/** The response of GET /wallet. Amounts stay decimal text and are formatted with `unitLabel`. */
export interface WalletResponse {
  balances: Record<WalletUnit, string | undefined>;
  /** The value of the coins in dollars, if the back-end gives it. */
  dollars: string | undefined;
  movements: Record<WalletUnit, readonly Movement[]>;
}

/** Returns undefined if the response contains no wallet. */
export function readWallet({ wallet, entries, coinEntries }: JsonMap): WalletResponse | undefined {
  if (!isJsonMap(wallet)) return undefined;
  const coins = jsonMap(wallet.coins);
  return {
    balances: { diamonds: jsonText(wallet.balance), coins: jsonText(coins.balance) },
    dollars: coins.referenceCurrency === 'USD' ? (jsonText(coins.referenceAmount) ?? '') : undefined,
    movements: { diamonds: readMovements(entries), coins: readMovements(coinEntries) },
  };
}

function readMovements(value: unknown): Movement[] {
  return jsonList(value)
    .filter(isJsonMap)
    .map(({ amount, balanceAfter, reason, createdAt }) => ({
      reason: jsonText(reason),
      amount: jsonText(amount) ?? '0',
      balanceAfter: jsonText(balanceAfter),
      at: readDate(createdAt),
    }));
}

export function unitLabel(unit: WalletUnit, amount: string | undefined): string {
  if (unit === 'coins') return orvikCoinLabel(amount);
  const diamonds = jsonBigInt(amount);
  return diamonds === undefined ? '—' : diamondLabel(diamonds);
}
