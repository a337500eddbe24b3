export function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = sorted.length >> 1;
  return sorted.length % 2 ? sorted[middle]! : (sorted[middle - 1]! + sorted[middle]!) / 2;
}

export function range(values: readonly number[]): string {
  return `${Math.round(Math.min(...values))} to ${Math.round(Math.max(...values))}`;
}

/** Describes whether a goal was reached. Search the output for "MISSED". */
export function verdict(reached: boolean, aim: string): string {
  return `${reached ? 'reached' : 'MISSED'} (aim: ${aim})`;
}
