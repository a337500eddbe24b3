import { randomBytes, randomUUID } from 'node:crypto';
import { second } from '../../contract/durations.ts';
import { phrase, type Text } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';
import { PersonalRecords } from '../restart/records.ts';
import type { Service } from '../service.ts';
import type { PaymentOption, Price } from './recharge_prices.ts';

export type OrderStatus = 'pending' | 'credited' | 'declined' | 'expired';

/** A validated purchase. */
export interface Purchase extends Omit<PaymentOption, 'price'> {
  packageId: string;
  baseDiamonds: string;
  bonusDiamonds: string;
  totalDiamonds: string;
  price: Price;
}

export interface Order extends Purchase {
  id: string;
  personId: string;
  requestKey: string;
  status: OrderStatus;
  reviewReason?: Text;
  createdAt: string;
  /** When the order settles by itself: simulated payments are credited, others expire. */
  dueAt: number;
  /** Part of the payment page's address. It gives access to the order. */
  secret?: string;
  /** The number of its line in the statement. */
  movement: number;
  /** Whether the buyer's bank has reversed the payment. */
  chargedBack?: true;
}

const arrivalDelays: Record<string, number> = { card: 0, pix: 5 * second, paypal: 5 * second, boleto: 20 * second };
const timeToPay = 30 * 60 * second;

const methodNames: Record<string, Text> = {
  pix: 'Pix',
  card: phrase('Cartão'),
  boleto: 'Boleto',
  paypal: 'PayPal',
  upi: 'UPI',
  google_play: 'Google Play',
  app_store: 'App Store',
};

/** Orders of diamonds. */
export class Recharges {
  private readonly orders = new PersonalRecords<Order>();
  private readonly bySecret = new Map<string, Order>();

  constructor(private readonly service: Service) {
    service.persistRecords('recharges', this.orders, {
      restore: (orders) => {
        this.orders.replace(orders);
        this.bySecret.clear();
        for (const order of orders.values()) {
          if (order.secret) this.bySecret.set(order.secret, order);
          this.scheduleSettlement(order);
        }
      },
    });
    service.onAccountDeletion((personId) => {
      for (const { id, secret } of this.of(personId)) {
        this.orders.delete(id);
        if (secret) this.bySecret.delete(secret);
      }
    });
  }

  /** Latest first. */
  of(personId: string): Order[] {
    return this.orders.of(personId).reverse();
  }

  /** For the payment page, which must not confirm what a restart could undo. */
  findBySecret(secret: string): Order | undefined {
    this.service.persistedState.requireSaved();
    return this.bySecret.get(secret);
  }

  open(person: Person, requestKey: string, purchase: Purchase): Order {
    const { clock, wallets, persistedState } = this.service;
    const simulated = purchase.gateway === 'simulated';
    const id = randomUUID();
    const line = wallets.addLine(
      person.id,
      'diamonds',
      BigInt(purchase.totalDiamonds),
      phrase('Recarga de diamantes'),
      {
        kind: 'recharge',
        status: 'pending',
        method: methodNames[purchase.paymentMethod] ?? purchase.paymentMethod,
        bonus: purchase.bonusDiamonds,
        reference: id,
      },
    );
    const order: Order = {
      ...purchase,
      id,
      personId: person.id,
      requestKey,
      status: 'pending',
      createdAt: line.at,
      dueAt: clock.now() + (simulated ? (arrivalDelays[purchase.paymentMethod] ?? 5 * second) : timeToPay),
      ...(!simulated && { secret: randomBytes(24).toString('base64url') }),
      movement: line.number,
    };
    this.orders.set(id, order);
    if (order.secret) this.bySecret.set(order.secret, order);
    if (order.dueAt <= clock.now()) this.settle(order, 'credited');
    else this.scheduleSettlement(order);
    persistedState.saveNow();
    return order;
  }

  /** Ends an open order. Has no effect on settled ones, so that repeated reports of a payment credit it once. */
  settle(order: Order, status: Exclude<OrderStatus, 'pending'>, reviewReason?: Text): void {
    if (order.status !== 'pending') return;
    const { wallets, persistedState } = this.service;
    Object.assign(order, { status, reviewReason });
    this.orders.touch(order.id);
    const line = wallets.find(order.personId, order.movement);
    if (line) {
      wallets.setStatus(order.personId, line, status);
      if (status === 'credited') wallets.applyToBalance(order.personId, line);
    }
    persistedState.saveNow();
  }

  /** Takes back the diamonds of a recharge, as far as the balance allows. */
  chargeBack(order: Order): void {
    if (order.status !== 'credited' || order.chargedBack) return;
    const { diamonds } = this.service.wallets;
    const [balance, credited] = [diamonds.balance(order.personId), BigInt(order.totalDiamonds)];
    order.chargedBack = true;
    this.orders.touch(order.id);
    diamonds.change(order.personId, balance < credited ? -balance : -credited, phrase('Estorno de recarga'), {
      kind: 'chargeback',
      relatedId: order.id,
    });
    this.service.persistedState.saveNow();
  }

  private scheduleSettlement(order: Order): void {
    if (order.status !== 'pending') return;
    const { clock } = this.service;
    // If the clock was set back in the meantime, the wait is no longer than it was originally.
    const whole = order.dueAt - Date.parse(order.createdAt);
    const left = Math.min(whole, Math.max(0, order.dueAt - clock.now()));
    clock.after(left, () => this.settle(order, order.gateway === 'simulated' ? 'credited' : 'expired'));
  }
}

/** An order as its buyer sees it. `origin` is the address of the back-end, for the payment page. */
export function orderView(order: Order, origin: string) {
  const { id, status, gateway, paymentMethod, reviewReason, createdAt, secret } = order;
  const { packageId, baseDiamonds, bonusDiamonds, totalDiamonds, price } = order;
  return {
    id,
    status,
    gateway,
    paymentMethod,
    createdAt,
    packageId,
    baseDiamonds,
    bonusDiamonds,
    totalDiamonds,
    price,
    ...(reviewReason && { reviewReason }),
    ...(secret && status === 'pending' && { checkoutUrl: `${origin}/checkout/${secret}` }),
  };
}
