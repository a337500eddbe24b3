import { Emitter } from '../emitter.ts';
import { ApiError } from '../http/router.ts';
import type { Text } from '../i18n/phrases.ts';
import { Records } from '../restart/records.ts';

type Currency = 'diamonds' | 'orvik' | 'usd';
export type MovementKind = 'recharge' | 'chargeback' | 'movement' | 'earnings' | 'conversion' | 'withdrawal' | 'refund';
type MovementStatus = 'completed' | 'credited' | 'pending' | 'reviewing' | 'paid' | 'rejected' | 'declined' | 'expired';

/** A line of a user's statement. Amounts are integers in the currency's smallest unit, as text. */
export interface Movement {
  /** Ascending, so that it can serve as the cursor for pagination. */
  number: number;
  currency: Currency;
  kind: MovementKind;
  label: Text;
  at: string;
  status: MovementStatus;
  amount: string;
  /** Both are undefined until the balance changes, for example for an unpaid recharge. */
  before?: string;
  after?: string;
  /** Ascending in the order in which the balance changed. */
  turn?: number;
  /** When the balance changed. A payment can arrive long after the line was created. */
  changedAt?: string;
  method?: Text;
  /** How much of a recharge was a free bonus. */
  bonus?: string;
  recipient?: string;
  reference: string;
  relatedId?: string;
}

type MovementDetails = Partial<
  Pick<Movement, 'kind' | 'status' | 'at' | 'method' | 'bonus' | 'recipient' | 'reference' | 'relatedId'>
>;

type Balances = Record<Currency, string>;

const coinDecimals = 6;
const maxDiamonds = 1_000_000_000n;
/** How many lines of each user are kept, besides those that must not be deleted. */
const maxMovements = 3000;
/** Old lines are deleted together, because finding them takes a while. */
const linesBetweenDeletions = 100;
const stillOpen = new Set<MovementStatus>(['pending', 'reviewing']);
/** Rankings and SVIP levels are computed from these lines. */
const alwaysKept = new Set<MovementKind>(['recharge', 'chargeback']);
const emptyBalances = { diamonds: '0', orvik: '0', usd: '0' };

/** All balances, and a ledger of all changes to them. */
export class Wallets {
  /** Bought, and spent on gifts. */
  readonly diamonds = new CurrencyBalances(this, 'diamonds', 0, 'Seu saldo de diamantes não é suficiente.');
  /** OrvikCoins, which users earn. */
  readonly coins = new CurrencyBalances(this, 'orvik', coinDecimals, 'Seu saldo de OrvikCoins não é suficiente.');
  /** Converted OrvikCoins, which can be withdrawn. */
  readonly dollars = new CurrencyBalances(this, 'usd', 8, 'Seu saldo em dólares não é suficiente.');
  readonly balances = new Records<Balances>();
  /** All lines by user and number. Saved together with the balances. */
  readonly ledger = new Records<Movement>();
  readonly balanceChanged = new Emitter<[personId: string, movement: Movement]>();
  /** Each user's lines, oldest first. */
  private readonly byPerson = new Map<string, Movement[]>();
  /** Only recharges and chargebacks, of users who have any. Rankings would take long to find them among all lines. */
  readonly purchases = new Map<string, Movement[]>();
  /** Grows with each new line and each change of a balance. */
  lastNumber = 1000;

  constructor(private readonly now: () => string) {}

  balance(personId: string, currency: Currency): bigint {
    return BigInt(this.balances.get(personId)?.[currency] ?? 0);
  }

  /** Oldest first. */
  movements(personId: string): readonly Movement[] {
    return this.byPerson.get(personId) ?? [];
  }

  find(personId: string, number: number): Movement | undefined {
    return this.movements(personId).find((movement) => movement.number === number);
  }

  /** Adds a line that doesn't change the balance yet. */
  addLine(personId: string, currency: Currency, amount: bigint, label: Text, details: MovementDetails): Movement {
    const number = this.nextNumber();
    const movement: Movement = {
      number,
      currency,
      kind: 'movement',
      label,
      at: this.now(),
      status: 'completed',
      amount: `${amount}`,
      reference: `ORV-${number}`,
      ...details,
    };
    const movements = this.add(personId, movement);
    this.ledger.set(lineName(personId, movement), movement);
    if (movements.length % linesBetweenDeletions === 0) this.deleteOld(personId);
    return movement;
  }

  /** Changes the status of a line. */
  setStatus(personId: string, movement: Movement, status: MovementStatus): void {
    movement.status = status;
    this.ledger.touch(lineName(personId, movement));
  }

  /** Applies a line to the balance. Has no effect the second time. */
  applyToBalance(personId: string, movement: Movement): void {
    if (movement.after !== undefined) return;
    const balances = this.balances.get(personId) ?? emptyBalances;
    const before = balances[movement.currency];
    const after = `${BigInt(before) + BigInt(movement.amount)}`;
    Object.assign(movement, { before, after, turn: this.nextNumber(), changedAt: this.now() });
    this.balances.set(personId, { ...balances, [movement.currency]: after });
    this.ledger.touch(lineName(personId, movement));
    this.balanceChanged.emit(personId, movement);
  }

  remove(personId: string): void {
    for (const movement of this.movements(personId)) this.ledger.delete(lineName(personId, movement));
    this.byPerson.delete(personId);
    this.purchases.delete(personId);
    this.balances.delete(personId);
  }

  /** Restores the ledger after a restart. */
  restore(ledger: Map<string, Movement>): void {
    this.ledger.replace(ledger);
    this.byPerson.clear();
    this.purchases.clear();
    for (const [name, movement] of ledger) {
      this.add(name.split(' ')[0]!, movement);
      this.lastNumber = Math.max(this.lastNumber, movement.number, movement.turn ?? 0);
    }
  }

  private deleteOld(personId: string): void {
    const movements = this.movements(personId);
    const deletable = movements.filter(({ kind, status }) => !alwaysKept.has(kind) && !stillOpen.has(status));
    const old = new Set(deletable.slice(0, -maxMovements));
    if (old.size === 0) return;
    for (const movement of old) this.ledger.delete(lineName(personId, movement));
    this.byPerson.set(
      personId,
      movements.filter((movement) => !old.has(movement)),
    );
  }

  private add(personId: string, movement: Movement): Movement[] {
    const movements = this.byPerson.get(personId) ?? [];
    this.byPerson.set(personId, movements);
    movements.push(movement);
    if (alwaysKept.has(movement.kind)) {
      const purchases = this.purchases.get(personId) ?? [];
      this.purchases.set(personId, purchases);
      purchases.push(movement);
    }
    return movements;
  }

  private nextNumber(): number {
    this.lastNumber += 1;
    return this.lastNumber;
  }
}

function lineName(personId: string, { number }: Movement): string {
  return `${personId} ${number}`;
}

/** The balances of one currency, in its smallest unit. They can't become negative. */
class CurrencyBalances {
  constructor(
    private readonly wallets: Wallets,
    private readonly currency: Currency,
    private readonly decimals: number,
    private readonly refusal: string,
  ) {}

  balance(personId: string): bigint {
    return this.wallets.balance(personId, this.currency);
  }

  /** Adds a signed amount to the balance and a line to the statement. Throws if the balance is too low. */
  change(personId: string, amount: bigint, label: Text, details: MovementDetails = {}): Movement {
    if (this.balance(personId) + amount < 0n) throw new ApiError(409, 'INSUFFICIENT_BALANCE', this.refusal);
    const movement = this.wallets.addLine(personId, this.currency, amount, label, details);
    this.wallets.applyToBalance(personId, movement);
    return movement;
  }

  /** All changes of the balance, latest first. */
  changes(personId: string): Movement[] {
    return this.wallets
      .movements(personId)
      .filter(({ currency, after }) => currency === this.currency && after !== undefined)
      .sort((a, b) => b.turn! - a.turn!);
  }

  /** Formats an amount as decimal text, such as `12.5`. */
  text(amount: bigint | string): string {
    return decimalText(amount, this.decimals);
  }
}

function decimalText(amount: bigint | string, decimals: number): string {
  const negative = `${amount}`.startsWith('-');
  const digits = `${amount}`.replace('-', '').padStart(decimals + 1, '0');
  const whole = digits.slice(0, digits.length - decimals);
  const fraction = digits.slice(digits.length - decimals).replace(/0+$/, '');
  return `${negative ? '-' : ''}${whole}${fraction && `.${fraction}`}`;
}

export function coinText(amount: bigint): string {
  return decimalText(amount, coinDecimals);
}

/** Throws if a recharge would exceed the maximum balance. */
export function requireRoomFor(more: string, { diamonds }: Wallets, personId: string): void {
  if (diamonds.balance(personId) + BigInt(more) <= maxDiamonds) return;
  throw new ApiError(409, 'BALANCE_LIMIT', 'Sua carteira não comporta tantos diamantes. Escolha um pacote menor.');
}
