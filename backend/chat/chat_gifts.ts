import { maxChatGiftQuantity } from '../../contract/request_limits.ts';
import { giftCatalog } from '../gifts/gift_catalog.ts';
import { type GiftOrder, Giving } from '../gifts/giving.ts';
import type { Chats } from './chats.ts';
import type { GivenGift } from './conversation_types.ts';

export type GiveGift = (giverId: string, receiverId: string, order: GiftOrder) => GivenGift;

/** Gifts in conversations. */
export function setUpChatGifts({ service }: Chats): GiveGift {
  const { diamonds } = service.wallets;
  service.router.on('GET', '/chat/gifts', ({ person }) => ({
    ...giftCatalog,
    wallet: { balance: diamonds.text(diamonds.balance(person.id)) },
  }));

  return (giverId, receiverId, order) => {
    const { gift, quantity, earnedCoins } = service.get(Giving).give(giverId, receiverId, order, maxChatGiftQuantity);
    return { id: gift.id, name: gift.name, quantity, earnedCoins };
  };
}
