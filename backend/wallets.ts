import { ApiError } from './http.ts';

export interface WalletEntry {
  amount: string;
  balanceAfter: string;
  reason: string;
  createdAt: string;
}

interface Wallet {
  diamonds: bigint;
  entries: WalletEntry[];
}

const keptEntries = 200;

/** Diamonds of every person. A balance never falls below zero. */
export class Wallets {
  private readonly byPerson = new Map<string, Wallet>();
  private readonly now: () => string;

  constructor(now: () => string) {
    this.now = now;
  }

  balance(personId: string): bigint {
    return this.byPerson.get(personId)?.diamonds ?? 0n;
  }

  /** Newest first. */
  entries(personId: string): WalletEntry[] {
    return this.byPerson.get(personId)?.entries ?? [];
  }

  /** Adds a signed amount and writes it into the person's statement; refuses what the balance can't pay. */
  change(personId: string, amount: bigint, reason: string): bigint {
    const wallet = this.byPerson.get(personId) ?? { diamonds: 0n, entries: [] };
    const balance = wallet.diamonds + amount;
    if (balance < 0n) throw new ApiError(409, 'INSUFFICIENT_BALANCE', 'Seu saldo de diamantes não é suficiente.');
    const entry = { amount: `${amount}`, balanceAfter: `${balance}`, reason, createdAt: this.now() };
    this.byPerson.set(personId, { diamonds: balance, entries: [entry, ...wallet.entries].slice(0, keptEntries) });
    return balance;
  }

  remove(personId: string): void {
    this.byPerson.delete(personId);
  }
}
