/** The reasons for refusing a gift's file, with their messages. */
export const giftRefusals = {
  unreadable: 'Não foi possível carregar o presente.',
  notSvga: 'Arquivo SVGA2 inválido.',
  incomplete: 'SVGA incompleto.',
  inflatedSize: 'SVGA excede o limite descompactado.',
  parameters: 'Parâmetros de presente não suportados.',
  frames: 'Muitos quadros.',
  shapes: 'Muitas formas.',
  sound: 'Áudio muito grande.',
  pictureMemory: 'Imagens excedem a memória permitida.',
  notPng: 'Imagem SVGA deve ser PNG.',
  pngHeader: 'Cabeçalho PNG inválido.',
  pngSize: 'Dimensões PNG inválidas.',
  pngContent: 'Imagem PNG inconsistente.',
} as const;

export type GiftRefusal = keyof typeof giftRefusals;

/** Thrown while reading a file. The worker sends only the reason, and the page shows the message. */
export class RefusedGift extends Error {
  override name = 'RefusedGift';

  constructor(readonly reason: GiftRefusal) {
    super(reason);
  }
}

export function refuse(reason: GiftRefusal): never {
  throw new RefusedGift(reason);
}
