/** Writes a protocol buffer message, field by field. */
export class Message {
  private readonly parts: Uint8Array[] = [];

  integer(field: number, value: number): this {
    // A field starts with its number times 8 plus its wire type, which is 0 for integers.
    this.parts.push(variable(field * 8), variable(value));
    return this;
  }

  /** Omits zeros, because readers use 0 for missing fields. */
  float(field: number, value: number): this {
    if (value === 0) return this;
    const bytes = new Uint8Array(4);
    new DataView(bytes.buffer).setFloat32(0, value, true);
    this.parts.push(variable(field * 8 + 5), bytes);
    return this;
  }

  /**
   * Zeros still use up a field number: [3, 0, 5] writes fields 1 and 3.
   */
  floats(values: readonly number[], firstField = 1): this {
    for (const [i, value] of values.entries()) this.float(firstField + i, value);
    return this;
  }

  bytes(field: number, value: Uint8Array | string | Message): this {
    // The length counts encoded bytes, not characters. A nested message is copied as it is now,
    // without fields added later.
    const bytes =
      value instanceof Message ? value.finish() : typeof value === 'string' ? new TextEncoder().encode(value) : value;
    this.parts.push(variable(field * 8 + 2), variable(bytes.length), bytes);
    return this;
  }

  finish(): Uint8Array {
    return Buffer.concat(this.parts);
  }
}

/**
 * Writes seven bits per byte, lowest first, with 128 marking that more follow: 300 becomes 172, 2.
 * Needs whole numbers from 0 to below 2 ** 32, because `>>>` works on 32 bits.
 */
function variable(value: number): Uint8Array {
  const bytes: number[] = [];
  let left = value;
  while (left > 127) {
    bytes.push((left & 127) | 128);
    left >>>= 7;
  }
  return Uint8Array.of(...bytes, left);
}
