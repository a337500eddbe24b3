import { ApiError, isWhole } from '../http/router.ts';
import { Attempts } from '../limits/attempts.ts';
import type { Service } from '../service.ts';
import { allGifts, gifts } from './gift_catalog.ts';
import { receivedGift, sentGift } from './gift_statement_texts.ts';
import { OwnedGifts } from './owned_gifts.ts';

/** What a client asks for when somebody gives something. */
export interface GiftOrder {
  giftId?: unknown;
  giftRevision?: unknown;
  quantity?: unknown;
  source?: unknown;
}

/** What a receiver earns: coins, or half of the diamonds. Half of a single one is none. */
export type Reward = 'coins' | 'diamonds';

type Given = (giverId: string, receiverId: string, gift: (typeof gifts)[number], quantity: number) => void;

/** Millionths of an OrvikCoin that a receiver earns for every diamond. */
export const earnedPerDiamond = 500_000n;
/** Of gifts that cost more than this, or bring a chest, few are given at once; of others, what the catalog says. */
const costly = 10_000n;
const mostCostlyAtOnce = 5;
/** Faster than anybody taps: each is shown to the whole room. */
const mostInWindow = 60;
const tooFast = new ApiError(
  429,
  'GIFTS_TOO_FAST',
  'Foram muitos presentes em pouco tempo. Aguarde alguns segundos e tente novamente.',
);

const all = new WeakMap<Service, Giving>();

export function givingOf(service: Service): Giving {
  return all.get(service)!;
}

export function giftRules(service: Service): void {
  all.set(service, new Giving(service));
}

/** What a gift costs whoever gives it and brings whoever gets it, the same in lives and in chats. */
class Giving {
  private readonly service: Service;
  readonly owned: OwnedGifts;
  private readonly listeners: Given[] = [];

  private readonly gifts: Attempts;

  constructor(service: Service) {
    this.service = service;
    this.gifts = new Attempts(service.clock, mostInWindow, 10_000, tooFast);
    this.owned = new OwnedGifts(service);
  }

  onGive(run: Given): void {
    this.listeners.push(run);
  }

  /** Nothing is taken from anybody when it refuses. */
  give(giverId: string, receiverId: string, order: GiftOrder, mostAtOnce: number, reward: Reward = 'coins') {
    const gift = (order.source === 'inventory' ? allGifts : gifts).find(({ id }) => id === order.giftId);
    if (!gift) throw new ApiError(409, 'GIFT_UNAVAILABLE', 'Este presente não está mais disponível.');
    if (order.giftRevision !== gift.revision) {
      throw new ApiError(409, 'GIFT_CHANGED', 'Este presente mudou. Confira o valor e envie novamente.');
    }
    const price = BigInt(gift.diamonds);
    const { quantity } = order;
    const fewAtOnce = price > costly || gift.special.chest;
    const most = Math.min(mostAtOnce, gift.maxQuantity || mostAtOnce, fewAtOnce ? mostCostlyAtOnce : mostAtOnce);
    if (!isWhole(quantity) || quantity < 1 || quantity > most) {
      throw new ApiError(422, 'INVALID_GIFT_QUANTITY', 'Informe uma quantidade válida de presentes.');
    }
    this.gifts.count(giverId);
    const { diamonds, coins } = this.service.wallets;
    const value = price * BigInt(quantity);
    if (order.source === 'inventory') this.owned.take(giverId, gift.id, quantity);
    else diamonds.change(giverId, -value, sentGift(gift.name, quantity));
    const earned = reward === 'coins' ? value * earnedPerDiamond : 0n;
    const earnedDiamonds = reward === 'diamonds' ? value / 2n : 0n;
    const [purse, amount] = reward === 'coins' ? [coins, earned] : [diamonds, earnedDiamonds];
    if (amount > 0n) purse.change(receiverId, amount, receivedGift(gift.name, quantity), { kind: 'earnings' });
    for (const run of this.listeners) run(giverId, receiverId, gift, quantity);
    return { gift, quantity, earnedCoins: coins.text(earned), earnedDiamonds };
  }
}
