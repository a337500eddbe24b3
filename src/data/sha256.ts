const firstPrimes = (() => {
  const primes: number[] = [];
  for (let candidate = 2; primes.length < 64; candidate++) {
    if (primes.every((prime) => candidate % prime !== 0)) primes.push(candidate);
  }
  return primes;
})();

/** The first 32 bits of the fraction. SHA-256 derives its constants from roots of primes in this way. */
const fractionBits = (value: number) => Math.floor((value - Math.floor(value)) * 2 ** 32) | 0;
const initialState = firstPrimes.slice(0, 8).map((prime) => fractionBits(Math.sqrt(prime)));
const roundConstants = firstPrimes.map((prime) => fractionBits(Math.cbrt(prime)));

const rotate = (word: number, bits: number) => (word >>> bits) | (word << (32 - bits));

/**
 * The SHA-256 hash of a short text (UTF-8) in lower-case hexadecimal. WebCrypto's function is asynchronous, and missing
 * on pages opened over plain HTTP.
 */
export function sha256Hex(text: string): string {
  const message = new TextEncoder().encode(text);
  const blocks = new DataView(new ArrayBuffer(Math.ceil((message.length + 9) / 64) * 64));
  new Uint8Array(blocks.buffer).set(message);
  blocks.setUint8(message.length, 0x80);
  blocks.setUint32(blocks.byteLength - 8, Math.floor(message.length / 2 ** 29));
  blocks.setUint32(blocks.byteLength - 4, message.length << 3);

  const state = Int32Array.from(initialState);
  for (let offset = 0; offset < blocks.byteLength; offset += 64) addBlock(state, blocks, offset);
  return Array.from(state, (word) => (word >>> 0).toString(16).padStart(8, '0')).join('');
}

function addBlock(state: Int32Array, blocks: DataView, offset: number): void {
  const words = new Int32Array(64);
  for (let i = 0; i < 64; i++) {
    if (i < 16) {
      words[i] = blocks.getInt32(offset + i * 4);
      continue;
    }
    const near = words[i - 2]!;
    const far = words[i - 15]!;
    const mixedNear = rotate(near, 17) ^ rotate(near, 19) ^ (near >>> 10);
    const mixedFar = rotate(far, 7) ^ rotate(far, 18) ^ (far >>> 3);
    words[i] = words[i - 16]! + mixedFar + words[i - 7]! + mixedNear;
  }
  let [a, b, c, d, e, f, g, h] = state as unknown as [number, number, number, number, number, number, number, number];
  for (let i = 0; i < 64; i++) {
    const choice = (e & f) ^ (~e & g);
    const majority = (a & b) ^ (a & c) ^ (b & c);
    const first = h + (rotate(e, 6) ^ rotate(e, 11) ^ rotate(e, 25)) + choice + roundConstants[i]! + words[i]!;
    const second = (rotate(a, 2) ^ rotate(a, 13) ^ rotate(a, 22)) + majority;
    // Separate assignments instead of array destructuring, which is slow before the code is optimised. This runs before
    // the first request of every start.
    h = g;
    g = f;
    f = e;
    e = (d + first) | 0;
    d = c;
    c = b;
    b = a;
    a = (first + second) | 0;
  }
  for (const [i, word] of [a, b, c, d, e, f, g, h].entries()) state[i]! += word;
}
