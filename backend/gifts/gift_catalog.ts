import { phrase } from '../i18n/phrases.ts';
import { giftFiles } from './gift_files.ts';

/** Gifts that bring a chest to the live. Everybody there can win a prize from it. */
const withChest = new Set(['crown', 'phoenix']);

const gift = (id: string, name: string, symbol: string, categoryId: string, diamonds: number) => ({
  id,
  name: phrase(name),
  symbol,
  revision: 1,
  categoryId,
  maxQuantity: 99,
  diamonds: `${diamonds}`,
  ...giftFiles(id),
  presentation: categoryId === 'espetaculos' ? { layout: 'live_fullscreen' } : {},
  special: { chest: withChest.has(id), svipRestricted: false, allowedSvipLevels: [] },
});

export const gifts = [
  gift('clover', 'Trevo', '🍀', 'popular', 1),
  gift('spark', 'Faísca', '✨', 'popular', 5),
  gift('coffee', 'Cafezinho', '☕', 'popular', 9),
  gift('rose', 'Rosa', '🌹', 'popular', 19),
  gift('ball', 'Golaço', '⚽', 'popular', 49),
  gift('meteor', 'Cometa', '☄️', 'popular', 99),
  gift('kiss', 'Beijo', '💋', 'carinho', 29),
  gift('bear', 'Ursinho', '🧸', 'carinho', 149),
  gift('heart', 'Sintonia', '💜', 'carinho', 299),
  gift('ring', 'Para sempre', '💍', 'carinho', 1299),
  gift('microphone', 'Solta a voz', '🎤', 'especiais', 199),
  gift('trophy', 'Campeão', '🏆', 'especiais', 599),
  gift('crown', 'Majestade', '👑', 'especiais', 999),
  gift('mask', 'Carnaval', '🎭', 'especiais', 1999),
  gift('butterflies', 'Revoada', '🦋', 'espetaculos', 2999),
  gift('balloon', 'Nas nuvens', '🎈', 'espetaculos', 4999),
  gift('phoenix', 'Fênix', '🔥', 'espetaculos', 9999),
  gift('galaxy', 'Galáxia', '🪐', 'espetaculos', 19_999),
  gift('castle', 'Palácio', '🏰', 'espetaculos', 29_999),
  gift('rocket', 'Rumo às estrelas', '🚀', 'espetaculos', 50_000),
];

const exclusive = (level: number, name: string, symbol: string, diamonds: number) => ({
  ...gift(`svip-${level}`, name, symbol, 'especiais', diamonds),
  thumbnailUrl: `/assets/orvik/svip/svip-${level}.png`,
});

/** One gift for each SVIP level. They aren't sold: reaching the level adds one to the user's collection. */
const exclusiveGifts = [
  exclusive(1, 'Sino de gala', '🔔', 19),
  exclusive(2, 'Golfinho', '🐬', 49),
  exclusive(3, 'Esmeralda', '💚', 99),
  exclusive(4, 'Asas', '💎', 199),
  exclusive(5, 'Ametistas', '💜', 299),
  exclusive(6, 'Pérola', '🐚', 499),
  exclusive(7, 'Leão de ouro', '🦁', 999),
  exclusive(8, 'Dragão rosa', '🐉', 1999),
  exclusive(9, 'Planeta', '🪐', 2999),
  exclusive(10, 'Dois dragões', '👑', 4999),
];

export const allGifts = [...gifts, ...exclusiveGifts];

export const giftCatalog = {
  gifts,
  categories: [
    { id: 'popular', name: phrase('Populares'), sortOrder: 1 },
    { id: 'carinho', name: phrase('Carinho'), sortOrder: 2 },
    { id: 'especiais', name: phrase('Especiais'), sortOrder: 3 },
    { id: 'espetaculos', name: phrase('Espetáculos'), sortOrder: 4 },
  ],
};
