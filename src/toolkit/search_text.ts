/** Normalises text for a search: lower case, and no difference between the Turkish "i" with and without a dot. */
export function searchText(text: string): string {
  // `toLowerCase` turns "İ" into "i" and a combining dot.
  return text.toLowerCase().replaceAll('\u0307', '').replaceAll('ı', 'i');
}
