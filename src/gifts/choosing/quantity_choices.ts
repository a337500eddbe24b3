const presetQuantities = [1, 10, 99];

/** The quantities in the menu, given the highest one allowed. `hasOther` adds a field for any other number. */
export function quantityChoices(limit: number): { numbers: number[]; hasOther: boolean } {
  if (limit <= 5) return { numbers: Array.from({ length: limit }, (_, index) => index + 1), hasOther: false };
  return { numbers: presetQuantities.filter((number) => number <= limit), hasOther: true };
}

/** Parses a typed quantity. Returns undefined if it isn't allowed. */
export function readQuantity(text: string, limit: number): number | undefined {
  const quantity = Number(text);
  return /^\d{1,16}$/.test(text) && quantity >= 1 && quantity <= limit ? quantity : undefined;
}
