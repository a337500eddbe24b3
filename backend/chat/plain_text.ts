/** Normalises text for searching: without accents and capitals, and with a Turkish "ı" as "i". */
export function plainText(text: string): string {
  return text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().replaceAll('ı', 'i').trim();
}
