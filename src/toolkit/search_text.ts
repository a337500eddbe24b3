/** As people type it: without capitals, and every Turkish "i" the same, with or without its dot. */
export function searchText(text: string): string {
  // A small "İ" is an "i" with a dot of its own.
  return text.toLowerCase().replaceAll('\u0307', '').replaceAll('ı', 'i');
}
