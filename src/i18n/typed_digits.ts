/** The zeros of Arabic, Persian and Hindi keyboards, and the full-width zero of Japanese and Chinese ones. */
const zeros = [0x660, 0x6f0, 0x966, 0xff10];

/** Converts digits of other scripts in a typed code, telephone number or amount to 0–9. */
export function plainDigits(typed: string): string {
  return typed.replace(/\p{Nd}/gu, (digit) => {
    const code = digit.codePointAt(0)!;
    const zero = zeros.find((zero) => code >= zero && code < zero + 10);
    return zero === undefined ? digit : String(code - zero);
  });
}

/** Removes everything but the digits. */
export function digitsIn(typed: string): string {
  return plainDigits(typed).replace(/\D/g, '');
}
