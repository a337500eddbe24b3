import { afterEach, expect, test, vi } from 'vitest';
import { MediaDiagnosticFileStore } from './old_diagnostics.ts';

const name = 'diagnostics-test.ndjson';
const now = Date.UTC(2026, 11, 30, 12);
const minutes = (count: number) => new Date(now + count * 60_000).toISOString();
const header = (fields: object) =>
  JSON.stringify({ schema: 1, kind: 'retention', expiresAtUtc: minutes(10), ...fields });

afterEach(async () => {
  vi.useRealTimers();
  for (const file of await fileNames()) await (await navigator.storage.getDirectory()).removeEntry(file);
});

async function write(file: string, text: string): Promise<void> {
  const handle = await (await navigator.storage.getDirectory()).getFileHandle(file, { create: true });
  const writable = await handle.createWritable();
  await writable.write(text);
  await writable.close();
}

async function fileNames(): Promise<string[]> {
  const names: string[] = [];
  for await (const file of (await navigator.storage.getDirectory()).keys()) if (file.startsWith(name)) names.push(file);
  return names;
}

test.each([
  ['expires in 15 minutes', `${header({ expiresAtUtc: minutes(15) })}\n{}`, true],
  ['expires later than that', header({ expiresAtUtc: minutes(15.1) }), false],
  ['has expired', header({ expiresAtUtc: minutes(0) }), false],
  ['names no time zone', header({ expiresAtUtc: minutes(10).replace('Z', '') }), false],
  ['has another form', header({ schema: 2 }), false],
  ['is no JSON', 'diagnostics\n', false],
  ['is the start of 512 KiB', header({}).padEnd(512 * 1024, '\n'), true],
  ['is the start of more', header({}).padEnd(512 * 1024 + 1, '\n'), false],
])('keeps or deletes a file whose first line %s', async (_, content, isKept) => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now });
  await write(name, content);
  await write(`${name}.pending`, '');
  const store = new MediaDiagnosticFileStore(name);
  await Promise.all([store.reconcile(), store.reconcile()]);
  expect(await fileNames()).toEqual(isKept ? [name] : []);
  expect(vi.getTimerCount()).toBe(isKept ? 1 : 0);

  vi.advanceTimersByTime(15 * 60_000);
  await store.reconcile();
  expect(await fileNames()).toEqual([]);
});
