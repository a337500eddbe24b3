/** Why the file of a gift isn't played. */
export const giftRefusals = {
  unreadable: 'Não foi possível carregar o presente.',
} as const;

export type GiftRefusal = keyof typeof giftRefusals;

/** Thrown while a file is read. Only the reason leaves the worker: the text is for the page. */
export class RefusedGift extends Error {
  override name = 'RefusedGift';

  constructor(readonly reason: GiftRefusal) {
    super(reason);
  }
}
