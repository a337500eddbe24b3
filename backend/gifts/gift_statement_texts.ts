import { phrase, type Text } from '../i18n/phrases.ts';

const sent = 'Presente enviado: {0}';

const counted = (name: Text, quantity: number) =>
  quantity === 1 ? name : phrase('{0}\u00a0×\u00a0{1}', name, quantity);

/** The texts for gifts in statements. */
export const sentGift = (name: Text, quantity = 1) => phrase(sent, counted(name, quantity));
export const receivedGift = (name: Text, quantity = 1) => phrase('Presente recebido: {0}', counted(name, quantity));

export const isSentGift = (label: Text) => typeof label !== 'string' && label.phrase === sent;
