import { closeSync, openSync, readSync } from 'node:fs';
import type { StateChanges } from './persisted_state.ts';

// biome-ignore lint/suspicious/noExplicitAny: these lists have no types any more.
type Entries = (list: any) => [name: string, record: unknown][];
const asTheyAre: Entries = (entries) => entries;

/** The lists that were saved as a whole, and the records that they have become. */
const lists: [list: string, records: string, entries: Entries][] = [
  ['departures', 'departures', (ids) => ids.map((id: string) => [id, true])],
  ['people', 'people', (people) => people.map((person: { id: string }) => [person.id, person])],
  ['sessions', 'sessions', asTheyAre],
  ['follows', 'follows', asTheyAre],
  ['likers', 'likers', asTheyAre],
  ['push devices', 'push devices', asTheyAre],
  ['owned gifts', 'owned gifts', (owned) => owned.map(([id, gifts]: [string, []]) => [id, Object.fromEntries(gifts)])],
  [
    'blocks',
    'blocks',
    (pairs) => pairs.reverse().map((pair: Record<string, string>) => [`${pair.by} ${pair.blocked}`, true]),
  ],
  [
    'receipts',
    'receipts',
    (all) => all.map((receipt: { answer: { requestId: string } }) => [receipt.answer.requestId, receipt]),
  ],
  ['legal', 'legal acceptances', ({ accepted }) => accepted],
  ['payouts', 'payout access', ({ access }) => access],
  ['svip level rewards', 'svip level gifts', ({ given }) => given],
  ['achievements', 'deeds', asTheyAre],
  ['gift-collections', 'gift counts', asTheyAre],
  ['festivals', 'festival standings', (all) => all.map(({ name, ...standing }: { name: string }) => [name, standing])],
];

/**
 * Reads the file in which earlier versions saved the state: a line with the version, then lines with changed parts and
 * records. The line `{}` ends the initial state, unless that is all in the first of these lines.
 */
export function* readEarlierFile(path: string): StateChanges {
  const lines = linesOf(path);
  const head = JSON.parse(lines.next().value ?? '{}');
  if (head.version !== 3) throw new Error(`${path} has version ${head.version} instead of 3`);
  const wholes = new Map<string, unknown>();
  const names = new Set(lists.map(([list]) => list));
  let isWhole = false;
  for (const line of lines) {
    isWhole ||= !head.inParts || line === '{}';
    for (const [key, value] of Object.entries(JSON.parse(line))) {
      if (names.has(key)) wholes.set(key, value);
      else yield [key, value === null ? null : JSON.stringify(value)];
    }
  }
  if (!isWhole) throw new Error(`${path} is incomplete`);
  for (const [list, records, entries] of lists) {
    const whole = wholes.get(list);
    if (whole === undefined) continue;
    if (!Array.isArray(whole)) yield [list, JSON.stringify(whole)];
    yield [records, 'true'];
    for (const [name, record] of entries(whole)) yield [`${records}/${name}`, JSON.stringify(record)];
    wholes.delete(list);
  }
}

/**
 * Yields complete lines only: if the back-end crashed while writing, the last one is incomplete. The whole file may be
 * larger than a buffer or a string can be.
 */
function* linesOf(path: string): Generator<string, undefined> {
  const file = openSync(path, 'r');
  try {
    const chunk = Buffer.alloc(1024 * 1024);
    let begun: Buffer[] = [];
    for (let size = readSync(file, chunk); size > 0; size = readSync(file, chunk)) {
      let from = 0;
      for (let end = chunk.indexOf('\n'); end !== -1 && end < size; end = chunk.indexOf('\n', from)) {
        yield Buffer.concat([...begun, chunk.subarray(from, end)]).toString();
        begun = [];
        from = end + 1;
      }
      begun.push(Buffer.from(chunk.subarray(from, size)));
    }
  } finally {
    closeSync(file);
  }
}
