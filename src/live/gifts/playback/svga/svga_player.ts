import type { GiftPlayer } from '../gift_player.ts';
import { RefusedGift } from '../gift_refusal.ts';

export async function openSvga(_bytes: Uint8Array<ArrayBuffer>): Promise<GiftPlayer> {
  throw new RefusedGift('unreadable');
}
