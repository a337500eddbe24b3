const usual = [1, 10, 99];

/** What is offered at once when so many can be sent; `hasOther` when any other number may be typed. */
export function quantityChoices(limit: number): { numbers: number[]; hasOther: boolean } {
  if (limit <= 5) return { numbers: Array.from({ length: limit }, (_, index) => index + 1), hasOther: false };
  return { numbers: usual.filter((number) => number <= limit), hasOther: true };
}

/** What was typed, when it is a number that can be sent. */
export function readQuantity(text: string, limit: number): number | undefined {
  const quantity = Number(text);
  return /^\d{1,16}$/.test(text) && quantity >= 1 && quantity <= limit ? quantity : undefined;
}
