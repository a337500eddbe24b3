/** Why a gift's file can't be played. */
export type GiftRefusal =
  | 'unreadable'
  | 'notSvga'
  | 'incomplete'
  | 'inflatedSize'
  | 'parameters'
  | 'frames'
  | 'shapes'
  | 'sound'
  | 'pictureMemory'
  | 'notPng'
  | 'pngHeader'
  | 'pngSize'
  | 'pngContent';

/** Only the log contains it. Users see the gift without its animation. */
export class RefusedGift extends Error {
  override name = 'RefusedGift';

  constructor(readonly code: GiftRefusal) {
    super(code);
  }
}

export function refuse(code: GiftRefusal): never {
  throw new RefusedGift(code);
}
