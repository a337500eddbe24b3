import { type GiftRefusal, refuse } from '../gift_refusal.ts';

/** How a field's content is written: as a whole number, with a length before it, or in four bytes. */
const wires = { varint: 0, fixed64: 1, sized: 2, fixed32: 5 };

interface ProtoField<T> {
  readonly id: number;
  readonly wire: number;
  /** `held` is what the field had before: a repeated field adds to it, any other one is replaced. */
  read(content: Content, held: T | undefined): T;
}

interface Content {
  readonly view: DataView;
  readonly at: number;
  readonly size: number;
  /** Of a varint. */
  readonly value: number;
}

type ProtoFields = Record<string, ProtoField<unknown>>;

/** Fields that the message doesn't hold are undefined: that isn't always the same as zero. */
export type ProtoRecord<Fields extends ProtoFields> = {
  readonly [Name in keyof Fields]?: Fields[Name] extends ProtoField<infer T> ? T : never;
} & { readonly hasUnknownFields: boolean };

const texts = new TextDecoder();

export const float = (id: number): ProtoField<number> => ({
  id,
  wire: wires.fixed32,
  read: ({ view, at }) => view.getFloat32(at, true),
});

export const int = (id: number): ProtoField<number> => ({ id, wire: wires.varint, read: ({ value }) => value });

export const text = (id: number): ProtoField<string> => ({
  id,
  wire: wires.sized,
  read: (content) => texts.decode(bytesOf(content)),
});

/** A message within the message, or plain bytes. */
export const part = (id: number): ProtoField<Uint8Array<ArrayBuffer>> => ({ id, wire: wires.sized, read: bytesOf });

/** Repeated parts, refused for this reason before there are more than `most`: no file can fill the memory with them. */
export const parts = (id: number, most: number, reason: GiftRefusal): ProtoField<Uint8Array<ArrayBuffer>[]> => ({
  id,
  wire: wires.sized,
  read(content, held = []) {
    if (held.length === most) refuse(reason);
    held.push(bytesOf(content));
    return held;
  },
});

/** Reads one level of a message; its parts are read when they are needed. */
export function readProto<Fields extends ProtoFields>(
  bytes: Uint8Array<ArrayBuffer>,
  fields: Fields,
): ProtoRecord<Fields> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  const entries = Object.entries(fields);
  const record: Record<string, unknown> = { hasUnknownFields: false };
  const cursor = new Cursor(view);
  while (cursor.at < bytes.length) {
    const tag = cursor.varint();
    const content = cursor.content(tag & 7);
    const entry = entries.find(([, { id, wire }]) => id === tag >>> 3 && wire === (tag & 7));
    if (entry) record[entry[0]] = entry[1].read(content, record[entry[0]]);
    else record.hasUnknownFields = true;
  }
  return record as ProtoRecord<Fields>;
}

function bytesOf({ view, at, size }: Content): Uint8Array<ArrayBuffer> {
  return new Uint8Array(view.buffer as ArrayBuffer, view.byteOffset + at, size);
}

class Cursor {
  at = 0;

  constructor(private readonly view: DataView) {}

  /** The lower 32 bits, which is all that the format uses. */
  varint(): number {
    let value = 0;
    for (let shift = 0; shift < 70; shift += 7) {
      const byte = this.view.getUint8(this.move(1));
      if (shift < 32) value |= (byte & 0x7f) << shift;
      if (byte < 0x80) return value;
    }
    refuse('unreadable');
  }

  content(wire: number): Content {
    const value = wire === wires.varint || wire === wires.sized ? this.varint() : 0;
    const sizes: Record<number, number> = {
      [wires.varint]: 0,
      [wires.fixed64]: 8,
      [wires.sized]: value >>> 0,
      [wires.fixed32]: 4,
    };
    const size = sizes[wire];
    if (size === undefined) refuse('unreadable');
    return { view: this.view, at: this.move(size), size, value };
  }

  private move(size: number): number {
    const { at } = this;
    if (at + size > this.view.byteLength) refuse('unreadable');
    this.at += size;
    return at;
  }
}
