/**
 * Builds the catalog of gifts and their categories. All gifts share the same defaults and differ
 * in what is passed here; prices become strings, such as '19'. A gift's `categoryId` must match an
 * id in `categories`.
 */
const gift = (id: string, name: string, symbol: string, categoryId: string, diamonds: number) => ({
  id,
  name,
  symbol,
  revision: 1,
  thumbnailUrl: null,
  categoryId,
  maxQuantity: 99,
  diamonds: `${diamonds}`,
  animation: {},
  animationVariants: {},
  audio: {},
  presentation: {},
  special: {},
});

export const gifts = [
  gift('spark', 'Faísca', '✨', 'popular', 5),
  gift('rose', 'Rosa', '🌹', 'popular', 19),
  gift('meteor', 'Cometa', '☄️', 'popular', 99),
  gift('heart', 'Sintonia', '💜', 'especiais', 299),
  gift('crown', 'Majestade', '👑', 'especiais', 999),
];

export const giftCatalog = {
  gifts,
  categories: [
    { id: 'popular', name: 'Populares', sortOrder: 1 },
    { id: 'especiais', name: 'Especiais', sortOrder: 2 },
  ],
};
