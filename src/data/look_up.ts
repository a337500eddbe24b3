/** Looks up a key from outside in a table. Ignores inherited properties such as "constructor" and "__proto__". */
export function lookUp<T>(table: Readonly<Partial<Record<string, T>>>, word: string | undefined): T | undefined {
  return word !== undefined && Object.hasOwn(table, word) ? table[word] : undefined;
}
