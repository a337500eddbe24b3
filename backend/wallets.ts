import { ApiError } from './http.ts';

interface LedgerEntry {
  amount: string;
  balanceAfter: string;
  reason: string;
  createdAt: string;
}

interface Account {
  balance: bigint;
  entries: LedgerEntry[];
}

const keptEntries = 200;

/** Balances of one currency, counted in its smallest unit. None ever falls below zero. */
class Ledger {
  private readonly byPerson = new Map<string, Account>();
  private readonly now: () => string;
  private readonly decimals: number;
  private readonly refusal: string;

  constructor(now: () => string, decimals: number, refusal: string) {
    this.now = now;
    this.decimals = decimals;
    this.refusal = refusal;
  }

  balance(personId: string): bigint {
    return this.byPerson.get(personId)?.balance ?? 0n;
  }

  /** Newest first. */
  entries(personId: string): LedgerEntry[] {
    return this.byPerson.get(personId)?.entries ?? [];
  }

  /** Adds a signed amount and writes it into the person's statement; refuses what the balance can't pay. */
  change(personId: string, amount: bigint, reason: string, createdAt = this.now()): bigint {
    const account = this.byPerson.get(personId) ?? { balance: 0n, entries: [] };
    const balance = account.balance + amount;
    if (balance < 0n) throw new ApiError(409, 'INSUFFICIENT_BALANCE', this.refusal);
    const entry = { amount: this.text(amount), balanceAfter: this.text(balance), reason, createdAt };
    this.byPerson.set(personId, { balance, entries: [entry, ...account.entries].slice(0, keptEntries) });
    return balance;
  }

  /** The amount as decimal text, such as `12.5`. */
  text(amount: bigint): string {
    const digits = `${amount < 0n ? -amount : amount}`.padStart(this.decimals + 1, '0');
    const whole = digits.slice(0, digits.length - this.decimals);
    const fraction = digits.slice(digits.length - this.decimals).replace(/0+$/, '');
    return `${amount < 0n ? '-' : ''}${whole}${fraction && `.${fraction}`}`;
  }

  remove(personId: string): void {
    this.byPerson.delete(personId);
  }

  read(): [string, { balance: string; entries: LedgerEntry[] }][] {
    return [...this.byPerson].map(([id, { balance, entries }]) => [id, { balance: `${balance}`, entries }]);
  }

  restore(accounts: ReturnType<Ledger['read']>): void {
    for (const [id, { balance, entries }] of accounts) this.byPerson.set(id, { balance: BigInt(balance), entries });
  }
}

/** What people own: diamonds, which they buy and give, and OrvikCoins, which they earn (in hundredths). */
export class Wallets {
  readonly diamonds: Ledger;
  readonly coins: Ledger;

  constructor(now: () => string) {
    this.diamonds = new Ledger(now, 0, 'Seu saldo de diamantes não é suficiente.');
    this.coins = new Ledger(now, 2, 'Seu saldo de OrvikCoins não é suficiente.');
  }

  remove(personId: string): void {
    this.diamonds.remove(personId);
    this.coins.remove(personId);
  }
}
