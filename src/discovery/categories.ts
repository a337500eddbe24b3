import type { LiveCatalogEntry } from './live_catalog_entry.ts';

export const everyCategory = 'Todos';
export const followingCategory = 'Seguindo';
/** The filters above the lives on the home page. Source texts, and also the category names that the back-end uses. */
export const homeCategories = [
  everyCategory,
  followingCategory,
  'Jogos',
  'Música',
  'Conversa',
  'Lifestyle',
  'Talentos',
];

/** The category names within a sentence, where some languages write them in lower case. */
export const categoriesWithinText: Readonly<Record<string, string>> = {
  Jogos: 'jogos',
  Música: 'música',
  Conversa: 'conversa',
  Lifestyle: 'lifestyle',
  Talentos: 'talentos',
};

/** Matches the beginning, so that "Música ao vivo" belongs to "Música". */
export function livesOfCategory(lives: readonly LiveCatalogEntry[], category: string): readonly LiveCatalogEntry[] {
  if (category === everyCategory) return lives;
  const key = category.toLowerCase();
  return lives.filter((entry) => entry.category.toLowerCase().startsWith(key));
}
