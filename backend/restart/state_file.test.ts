import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { PersistedState } from './persisted_state.ts';
import { Records } from './records.ts';
import { StateFile } from './state_file.ts';

let folder: string;
let path: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'orvik-state-'));
  path = join(folder, 'state.json');
});
afterEach(() => rm(folder, { recursive: true }));

test('a large state is written and read in parts, and only if all of them are complete', async () => {
  const texts = new Records(
    Array.from({ length: 30 }, (_, index): [string, string] => [`${index}`, `${index} é`.repeat(50_000)]),
  );
  const state = new PersistedState();
  state.addRecords('texts', texts, { write: (text) => text, restore: (kept) => texts.replace(kept) });
  const file = new StateFile(folder);
  file.save(state);
  texts.delete('3');
  file.save(state);
  file.close();
  const named = [...texts].map(([key, text]): [string, string] => [`texts/${key}`, text]);
  const left = new Map<string, unknown>([['texts', true], ...named]);
  expect(file.load()).toEqual(left);

  const lines = (await readFile(path, 'utf8')).trim().split('\n');
  expect(Math.max(...lines.map(({ length }) => length))).toBeLessThan(2_000_000);
  // The format of earlier versions, with everything in one line.
  const whole = JSON.stringify(Object.assign({}, ...lines.slice(1, -1).map((line) => JSON.parse(line))));
  await writeFile(path, `{"version":3}\n${whole}\n${lines.at(-1)}\n`);
  expect(file.load()).toEqual(left);

  for (const name of ['state.json.unread', 'state.json.unread2']) {
    await writeFile(path, `${lines.slice(0, 3).join('\n')}\n`);
    expect(file.load()).toBeUndefined();
    expect(await readdir(folder)).toContain(name);
  }
});
