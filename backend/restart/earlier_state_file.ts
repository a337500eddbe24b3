import { readFileSync } from 'node:fs';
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
 * records. The line `{}` ends the initial state.
 */
export function* readEarlierFile(path: string): StateChanges {
  const file = readFileSync(path);
  const kept = new Map<string, unknown>();
  let isWhole = false;
  // If the back-end crashed while writing, the last line is incomplete and has no end.
  for (let from = 0, end = file.indexOf('\n'); end !== -1; from = end + 1, end = file.indexOf('\n', from)) {
    const line = file.toString('utf8', from, end);
    isWhole ||= line === '{}';
    for (const [key, value] of Object.entries(JSON.parse(line))) {
      if (value === null) kept.delete(key);
      else kept.set(key, value);
    }
  }
  if (!isWhole || kept.get('version') !== 3) throw new Error(`${path} is incomplete or has another version`);
  for (const [list, records, entries] of lists) {
    const whole = kept.get(list);
    if (whole === undefined) continue;
    if (Array.isArray(whole)) kept.delete(list);
    kept.set(records, true);
    for (const [name, record] of entries(whole)) kept.set(`${records}/${name}`, record);
  }
  for (const [key, value] of kept) yield [key, JSON.stringify(value)];
}
