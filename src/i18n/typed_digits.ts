/** The zeros of keyboards for Arabic, Persian and Hindi, and the wide one of those for Japanese and Chinese. */
const zeros = [0x660, 0x6f0, 0x966, 0xff10];

/** Codes, telephone numbers and amounts as somebody types them in any of our languages, with the digits from 0 to 9. */
export function plainDigits(typed: string): string {
  return typed.replace(/\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0)!;
    const zero = zeros.find((zero) => code >= zero && code < zero + 10);
    return zero === undefined ? digit : String(code - zero);
  });
}

/** Nothing but the digits. */
export function digitsIn(typed: string): string {
  return plainDigits(typed).replace(/\D/g, '');
}
