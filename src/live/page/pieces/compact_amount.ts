import { jsonAmount } from '../../../data/json.ts';

const units = [
  [1_000_000_000n, 'B'],
  [1_000_000n, 'M'],
  [1_000n, 'K'],
] as const;

/** Formats 12345 as 12.3K, in every language. Rounds down, so that it never shows more than there is. */
export function compactAmount(value: unknown): string {
  const amount = jsonAmount(value);
  const unit = units.find(([size]) => amount >= size);
  if (!unit) return String(amount);
  const [size, letter] = unit;
  const tenths = ((amount % size) * 10n) / size;
  return `${amount / size}${tenths ? `.${tenths}` : ''}${letter}`;
}
