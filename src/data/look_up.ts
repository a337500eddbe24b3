/** What a table has for a word from outside, which may be one that every object knows: "constructor", "__proto__". */
export function lookUp<T>(table: Readonly<Partial<Record<string, T>>>, word: string | undefined): T | undefined {
  return word !== undefined && Object.hasOwn(table, word) ? table[word] : undefined;
}
