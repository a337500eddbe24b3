import { expensiveGift } from '../../contract/request_limits.ts';
import { Emitter } from '../emitter.ts';
import { ApiError, isInteger } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Service } from '../service.ts';
import { allGifts, gifts } from './gift_catalog.ts';
import { receivedGift, sentGift } from './gift_statement_texts.ts';
import { OwnedGifts } from './owned_gifts.ts';

/** The fields of a request that gives a gift. */
export interface GiftOrder {
  giftId?: unknown;
  giftRevision?: unknown;
  quantity?: unknown;
  source?: unknown;
}

/** What the receiver earns: coins, or half of the diamonds, rounded down. */
export type Reward = 'coins' | 'diamonds';

/** How many millionths of an OrvikCoin the receiver earns per diamond. */
export const earnedPerDiamond = 500_000n;
/** More than a user can tap. Limited, because the whole room sees each gift. */
const maxGiftsPerWindow = 60;
const tooFast = new ApiError(
  429,
  'GIFTS_TOO_FAST',
  'Foram muitos presentes em pouco tempo. Aguarde alguns segundos e tente novamente.',
);

export function setUpGiving(service: Service): void {
  service.provide(new Giving(service));
}

/** Charges the giver of a gift and credits its receiver, in lives and in chats. */
export class Giving {
  readonly owned: OwnedGifts;
  readonly given = new Emitter<[giverId: string, receiverId: string, gift: (typeof gifts)[number], quantity: number]>();
  private readonly gifts: AttemptLimiter;

  constructor(private readonly service: Service) {
    this.gifts = new AttemptLimiter(service.clock, maxGiftsPerWindow, 10_000, tooFast);
    this.owned = new OwnedGifts(service);
  }

  /** Changes no balance if it throws. */
  give(giverId: string, receiverId: string, order: GiftOrder, maxQuantity: number, reward: Reward = 'coins') {
    const gift = (order.source === 'inventory' ? allGifts : gifts).find(({ id }) => id === order.giftId);
    if (!gift) throw new ApiError(409, 'GIFT_UNAVAILABLE', 'Este presente não está mais disponível.');
    if (order.giftRevision !== gift.revision) {
      throw new ApiError(409, 'GIFT_CHANGED', 'Este presente mudou. Confira o valor e envie novamente.');
    }
    const price = BigInt(gift.diamonds);
    const { quantity } = order;
    const fewAtOnce = price > expensiveGift.price || gift.special.chest;
    const limit = Math.min(
      maxQuantity,
      gift.maxQuantity || maxQuantity,
      fewAtOnce ? expensiveGift.maxQuantity : maxQuantity,
    );
    if (!isInteger(quantity) || quantity < 1 || quantity > limit) {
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
    this.given.emit(giverId, receiverId, gift, quantity);
    return { gift, quantity, earnedCoins: coins.text(earned), earnedDiamonds };
  }
}
