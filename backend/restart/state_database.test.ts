import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdtemp, readdir, readFile, rm, stat, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'libsql';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Chats } from '../chat/chats.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { startTestService } from '../testing/test_client.ts';

let keepIn: string;
let path: string;
beforeEach(async () => {
  keepIn = await mkdtemp(join(tmpdir(), 'orvik-state-'));
  path = join(keepIn, 'state.db');
});
afterEach(async () => {
  vi.restoreAllMocks();
  await rm(keepIn, { recursive: true });
});

async function balanceAfterStart(): Promise<string> {
  const service = await startTestService({ keepIn });
  const token = await service.tokenOf('ana@orvik.test');
  const { balance } = (await service.api('GET', '/wallet', undefined, token)).body;
  await service.close();
  return balance;
}

test('a folder belongs to one process, and keeps confirmed gifts when that is killed', async () => {
  const env = { ...process.env, PORT: '0', STATE: keepIn, AUDIENCE: '0' };
  const killed = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], { env });
  const [line] = await once(killed.stdout, 'data');
  const address = /http:\S+/.exec(line)![0];
  const post = async (path: string, body: object, token = '') => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    return (await fetch(address + path, { method: 'POST', headers, body: JSON.stringify(body) })).json();
  };
  const { accessToken } = await post('/dev/act-as', { person: 'ana@orvik.test' });
  await expect(startTestService({ keepIn })).rejects.toThrow('Another process uses');
  const gift = { giftId: 'rose', giftRevision: 1, quantity: 3, idempotencyKey: randomUUID() };
  const { wallet } = await post(`/api/v1/lives/${sampleLiveId('kitchen')}/gifts`, gift, accessToken);
  killed.kill('SIGKILL');
  await once(killed, 'exit');
  expect(wallet.balance).toBe('12423');
  expect(await balanceAfterStart()).toBe('12423');
});

test.each<[string, () => unknown]>([
  ['cut off', async () => truncate(path, (await stat(path)).size / 2)],
  ['empty', () => truncate(path)],
  ['no database', () => writeFile(path, 'something else '.repeat(1_000))],
  ['of another version', () => new Database(path).exec('PRAGMA user_version = 3')],
  ['of another form', () => new Database(path).exec(`UPDATE state SET value = '7' WHERE key = 'calls'`)],
])('data that is %s stops a published service, and is set aside otherwise', async (_, damage) => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  await balanceAfterStart();
  await writeFile(join(keepIn, 'photo.png'), 'a photo');
  await damage();
  await expect(startTestService({ keepIn, production: true })).rejects.toThrow("can't be read");
  expect(await balanceAfterStart()).toBe('12480');
  const place = (await readdir(keepIn)).find((name) => name.startsWith('unread-'))!;
  expect(await readdir(join(keepIn, place))).toContain('state.db');
  expect(await readdir(keepIn)).toContain('photo.png');
  expect(report).toHaveBeenCalled();
});

test('the service refuses to start if it can’t save', async () => {
  await writeFile(path, '');
  await expect(startTestService({ keepIn: join(path, 'folder') })).rejects.toThrow("can't be saved");
});

test('the file of earlier versions is imported once', async () => {
  const [ana, rafael] = [sampleId(0), sampleId(1)];
  const person = { id: ana, email: 'ana@orvik.test' };
  const lines = [
    { version: 3, inParts: true },
    { people: [{ ...person, displayName: 'Ana' }], blocks: [{ by: ana, blocked: rafael }], balances: true },
    { 'owned gifts': [[ana, [['rose', 2]]]], legal: { version: 3, publishedAt: '', accepted: [[ana, 2]] } },
    {},
    { people: [{ ...person, displayName: 'Ana B.' }], [`balances/${ana}`]: { diamonds: '70', orvik: '0', usd: '0' } },
  ];
  const text = `${lines.map((line) => JSON.stringify(line)).join('\n')}\n{"balances/`;
  await writeFile(join(keepIn, 'state.json'), text);
  for (let start = 0; start < 2; start++) {
    const { service, api, tokenOf, close } = await startTestService({ keepIn });
    const token = await tokenOf('ana@orvik.test');
    const read = async (path: string) => (await api('GET', path, undefined, token)).body;
    expect(service.people.get(ana).displayName).toBe('Ana B.');
    expect(service.get(Chats).blocks.of(ana)).toEqual([rafael]);
    expect(await read('/wallet')).toMatchObject({ balance: '70' });
    expect(await read('/wallet/inventory')).toMatchObject({ gifts: [{ gift: { id: 'rose' }, quantity: 2 }] });
    expect(await read('/me/legal-acceptance')).toMatchObject({ acceptedVersion: 2 });
    await close();
    expect(await readFile(join(keepIn, 'state.json.imported'), 'utf8')).toBe(text);
    // An earlier version that was started by mistake.
    await writeFile(join(keepIn, 'state.json'), 'something else');
  }
});
