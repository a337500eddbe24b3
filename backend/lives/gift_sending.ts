import { allGifts, giftCatalog, gifts } from '../gifts/gift_catalog.ts';
import { type GiftOrder, Giving } from '../gifts/giving.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import type { Battles } from './battles/battles.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';
import { lineView, type RoomLine, type SentGift } from './room_events.ts';

/** Applies to gifts without a `maxQuantity` in the catalog. */
const defaultMaxQuantity = 9_999;

/** Gifts from viewers, paid with diamonds or taken from their collection, to the host or to the other host of a duo. */
export function setUpGiftSending(lives: Lives, battles: Battles): void {
  const { service } = lives;
  const { clock } = service;

  service.router.on('GET', '/lives/gifts', () => ({ ...giftCatalog, serverTime: clock.iso() }));
  service.router.on('POST', '/lives/:id/gifts', async ({ params, person, body }) => {
    // `runPaidOnce` comes first, so that a retry gets its result even if the live has ended and was deleted.
    const id = params.id!;
    const { giftId, quantity, source = 'wallet', targetRoomId = id } = body;
    const order = ['live gift', id, targetRoomId, giftId, quantity, source];
    const sent = await service.runPaidOnce(person.id, body.idempotencyKey, order, () => {
      const room = lives.getForVisitor(id, person);
      const target = targetRoomId === room.id ? room : battles.partnerOf(room);
      if (!target || target.id !== targetRoomId) {
        throw new ApiError(409, 'GIFT_TARGET_UNAVAILABLE', 'O destino deste presente não está mais disponível.');
      }
      lives.requireNotRemoved(target, person);
      if (target.host.id === person.id) {
        throw new ApiError(403, 'LIVE_OWN_GIFT', 'Você não pode enviar presentes para sua própria live.');
      }
      if ([room, target].some((shown) => lives.isBlocked(shown, person))) {
        throw new ApiError(403, 'GIFT_BLOCKED', 'Você não pode enviar presentes para esta pessoa.');
      }
      if (source === 'inventory' && gifts.some(({ id, special }) => id === giftId && special.chest)) {
        const refusal = 'Presentes especiais são enviados com diamantes da carteira.';
        throw new ApiError(409, 'SPECIAL_GIFT_WALLET_ONLY', refusal);
      }
      const received = giveInLive(lives, target, person, body);
      // The gift is also shown in the live from which it was sent.
      const line = target === room ? received : announceGift(lives, room, person, received.gift!);
      return { id: line.id, createdAt: line.createdAt };
    });
    const gift = { ...allGifts.find(({ id }) => id === giftId)!, quantity: Number(quantity), targetRoomId };
    return {
      message: lineView({ ...sent, type: 'gift', text: '', person, gift }),
      live: lives.find(id)?.view(),
      wallet: walletView(service, person),
      serverTime: clock.iso(),
    };
  });
}

/** What a user in a live can spend, and has earned. */
export function walletView({ wallets: { diamonds, coins } }: Service, { id }: Person) {
  return { balance: `${diamonds.balance(id)}`, coins: { balance: coins.text(coins.balance(id)) } };
}

/** Charges the giver, credits the host, and shows the gift. */
export function giveInLive(lives: Lives, room: Room, person: Person, order: GiftOrder): RoomLine {
  const giving = lives.service.get(Giving);
  const { gift, quantity, earnedDiamonds } = giving.give(
    person.id,
    room.host.id,
    order,
    defaultMaxQuantity,
    room.rewardMode,
  );
  room.earnedDiamonds += earnedDiamonds;
  const sent = { ...gift, quantity, targetRoomId: room.id };
  const line = showGift(lives, room, person, sent);
  lives.giftSent.emit({ room, person, gift: sent, paid: order.source !== 'inventory' });
  return line;
}

/** Adds a gift to the live's totals and shows it. */
export function showGift(lives: Lives, room: Room, person: Person, gift: SentGift): RoomLine {
  room.addGift(person, gift);
  lives.figuresChanged(room);
  return announceGift(lives, room, person, gift);
}

function announceGift(lives: Lives, room: Room, person: Person, gift: SentGift): RoomLine {
  const line = lives.addMessage(room, { type: 'gift', text: '', person, gift });
  lives.broadcast(room, { type: 'gift_effects' });
  return line;
}
