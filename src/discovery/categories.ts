import type { LiveCatalogEntry } from './live_catalog_entry.ts';

export const everyCategory = 'Todos';
export const followingCategory = 'Seguindo';
/** Above the lives on the home page. Source texts, and the names by which the service knows them. */
export const homeCategories = [
  everyCategory,
  followingCategory,
  'Jogos',
  'Música',
  'Conversa',
  'Lifestyle',
  'Talentos',
];

/** As they stand in a sentence: some languages write them small there, others don't. */
export const categoriesWithinText: Readonly<Record<string, string>> = {
  Jogos: 'jogos',
  Música: 'música',
  Conversa: 'conversa',
  Lifestyle: 'lifestyle',
  Talentos: 'talentos',
};

/** The lives of a category: "Música ao vivo" belongs to "Música" too. */
export function livesOfCategory(lives: readonly LiveCatalogEntry[], category: string): readonly LiveCatalogEntry[] {
  if (category === everyCategory) return lives;
  const key = category.toLowerCase();
  return lives.filter((entry) => entry.category.toLowerCase().startsWith(key));
}
