import { type GiftRefusal, refuse } from '../gifts/gift_refusal.ts';

type Bytes = Uint8Array<ArrayBuffer>;

/** The wire types of Protocol Buffers: variable-length integer, 8 bytes, length-prefixed, 4 bytes. */
const wires = { varint: 0, fixed64: 1, sized: 2, fixed32: 5 };

interface ProtoField<T> {
  readonly id: number;
  readonly wire: number;
  /** `content` is the integer itself or the length of the content. `held` is the field's previous value. */
  read(reader: ProtoReader, content: number, held: T | undefined): T;
}

type ProtoFields = Record<string, ProtoField<unknown>>;

/** Missing fields are `undefined`, which isn't always the same as zero. */
export type ProtoRecord<Fields extends ProtoFields> = {
  readonly [Name in keyof Fields]?: Fields[Name] extends ProtoField<infer T> ? T : never;
} & { readonly hasUnknownFields: boolean };

const texts = new TextDecoder();

export const float = (id: number): ProtoField<number> => ({
  id,
  wire: wires.fixed32,
  read: (reader) => reader.float(),
});

export const int = (id: number): ProtoField<number> => ({ id, wire: wires.varint, read: (_, value) => value });

export const text = (id: number): ProtoField<string> => ({
  id,
  wire: wires.sized,
  read: (reader, size) => texts.decode(reader.bytes(size)),
});

/** Plain bytes, or a message that is read later. */
export const part = (id: number): ProtoField<Bytes> => ({
  id,
  wire: wires.sized,
  read: (reader, size) => reader.bytes(size),
});

/**
 * A repeated field. Refuses the file with this reason if there are more than `max`, which limits the memory that a
 * file can use.
 */
export const parts = (id: number, max: number, reason: GiftRefusal): ProtoField<Bytes[]> => ({
  id,
  wire: wires.sized,
  read(reader, size, held = []) {
    if (held.length === max) refuse(reason);
    held.push(reader.bytes(size));
    return held;
  },
});

export const message = <Fields extends ProtoFields>(
  id: number,
  schema: ProtoSchema<Fields>,
): ProtoField<ProtoRecord<Fields>> => ({
  id,
  wire: wires.sized,
  read: (reader, size) => schema.readFrom(reader, size),
});

/** The fields of a message. */
export class ProtoSchema<Fields extends ProtoFields> {
  private readonly fields = new Map<number, [string, ProtoField<unknown>]>();

  constructor(fields: Fields) {
    for (const [name, field] of Object.entries(fields)) this.fields.set((field.id << 3) | field.wire, [name, field]);
  }

  read(bytes: Bytes | undefined): ProtoRecord<Fields> {
    return this.readFrom(new ProtoReader(bytes ?? new Uint8Array()), bytes?.length ?? 0);
  }

  readFrom(reader: ProtoReader, size: number): ProtoRecord<Fields> {
    const record: Record<string, unknown> = { hasUnknownFields: false };
    const end = reader.at + size;
    if (end > reader.end) refuse('unreadable');
    while (reader.at < end) {
      const tag = reader.varint();
      const wire = tag & 7;
      const content = wire === wires.varint || wire === wires.sized ? reader.varint() : 0;
      const next = reader.at + sizeOf(wire, content);
      if (next > end) refuse('unreadable');
      const known = this.fields.get(tag);
      if (known) record[known[0]] = known[1].read(reader, content, record[known[0]]);
      else record.hasUnknownFields = true;
      reader.at = next;
    }
    return record as ProtoRecord<Fields>;
  }
}

function sizeOf(wire: number, content: number): number {
  if (wire === wires.sized) return content >>> 0;
  if (wire === wires.varint) return 0;
  if (wire === wires.fixed32) return 4;
  return wire === wires.fixed64 ? 8 : refuse('unreadable');
}

/** Reads a file from a position onwards. */
class ProtoReader {
  at = 0;
  readonly end: number;
  private readonly view: DataView<ArrayBuffer>;

  constructor({ buffer, byteOffset, length }: Bytes) {
    this.view = new DataView(buffer, byteOffset, length);
    this.end = length;
  }

  /** Returns the lower 32 bits. The format uses no larger numbers. */
  varint(): number {
    let value = 0;
    for (let shift = 0; shift < 70 && this.at < this.end; shift += 7) {
      const byte = this.view.getUint8(this.at++);
      if (shift < 32) value |= (byte & 0x7f) << shift;
      if (byte < 0x80) return value;
    }
    return refuse('unreadable');
  }

  float(): number {
    return this.view.getFloat32(this.at, true);
  }

  bytes(size: number): Bytes {
    return new Uint8Array(this.view.buffer, this.view.byteOffset + this.at, size);
  }
}
