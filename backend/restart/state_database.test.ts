import { execFileSync, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import {
  chmod,
  copyFile,
  mkdir,
  mkdtemp,
  readdir,
  readFile,
  rename,
  rm,
  stat,
  truncate,
  writeFile,
} from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'libsql';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { Chats } from '../chat/chats.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { giftOrder } from '../testing/orders.ts';
import { startTestServer } from '../testing/test_client.ts';
import { currentState } from '../testing/unsaved_changes.ts';
import { PersistedState } from './persisted_state.ts';
import { Records } from './records.ts';
import { StateDatabase } from './state_database.ts';

let stateFolder: string;
let path: string;
beforeEach(async () => {
  stateFolder = await mkdtemp(join(tmpdir(), 'orvik-state-'));
  path = join(stateFolder, 'state.db');
});
afterEach(async () => {
  vi.restoreAllMocks();
  await rm(stateFolder, { recursive: true });
});

async function balanceAfterStart(): Promise<string> {
  const server = await startTestServer({ stateFolder });
  const { balance } = await (await server.signIn('ana')).get('/wallet');
  await server.close();
  return balance;
}

test('a folder belongs to one process, and keeps confirmed gifts when that is killed', async () => {
  const env = { ...process.env, PORT: '0', STATE: stateFolder, AUDIENCE: '0' };
  const killed = spawn(process.execPath, ['--import', 'tsx', 'backend/main.ts'], { env });
  onTestFinished(() => void killed.kill('SIGKILL'));
  const [line] = await once(killed.stdout, 'data');
  const address = /http:\S+/.exec(line)![0];
  const post = async (path: string, body: object, token = '') => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` };
    return (await fetch(address + path, { method: 'POST', headers, body: JSON.stringify(body) })).json();
  };
  const { accessToken } = await post('/dev/act-as', { person: 'ana@orvik.test' });
  await expect(startTestServer({ stateFolder })).rejects.toThrow('Another process uses');
  const gift = giftOrder({ quantity: 3 });
  const { wallet } = await post(`/api/v1/lives/${sampleLiveId('kitchen')}/gifts`, gift, accessToken);
  killed.kill('SIGKILL');
  await once(killed, 'exit');
  expect(wallet.balance).toBe('12423');
  expect(await balanceAfterStart()).toBe('12423');
});

test.each<[string, () => unknown]>([
  ['cut off', async () => truncate(path, (await stat(path)).size / 2)],
  // A new file, because `libsql` keeps the old one locked until the process ends.
  ['empty', () => rm(path).then(() => writeFile(path, ''))],
  ['no database', () => writeFile(path, 'something else '.repeat(1_000))],
  ['of another version', () => new Database(path).exec('PRAGMA user_version = 3')],
  ['of another form', () => new Database(path).exec(`UPDATE state SET value = '7' WHERE key = 'calls'`)],
])('data that is %s stops a published service, and is set aside otherwise', async (_, damage) => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  await balanceAfterStart();
  await writeFile(join(stateFolder, 'photo.png'), 'a photo');
  await damage();
  await expect(startTestServer({ stateFolder, production: true })).rejects.toThrow("can't be read");
  expect(await balanceAfterStart()).toBe('12480');
  const place = (await readdir(stateFolder)).find((name) => name.startsWith('unread-'))!;
  expect(await readdir(join(stateFolder, place))).toContain('state.db');
  expect(await readdir(stateFolder)).toContain('photo.png');
  expect(report).toHaveBeenCalled();
});

test('data that can’t be opened is left as it is', async () => {
  await balanceAfterStart();
  const moved = join(stateFolder, 'moved.db');
  await rename(path, moved);
  await mkdir(path);
  await expect(startTestServer({ stateFolder })).rejects.toThrow("can't be opened");
  await rm(path, { recursive: true });
  await rename(moved, path);
  expect((await readdir(stateFolder)).filter((name) => name.startsWith('unread-'))).toEqual([]);
});

test('data is also saved without shared memory, which some file systems lack', async () => {
  new StateDatabase(stateFolder).close();
  // SQLite can't use a pipe as shared memory.
  execFileSync('mkfifo', [`${path}-shm`]);
  const database = new StateDatabase(stateFolder);
  expect(database.load().size).toBe(0);
  database.save([['starts', '1']]);
  database.close();
  const copy = join(stateFolder, 'copy.db');
  await copyFile(path, copy);
  expect(new Database(copy).prepare('SELECT key, value FROM state').all()).toEqual([{ key: 'starts', value: '1' }]);
});

test('a restored backup can only be read by its owner', async () => {
  await balanceAfterStart();
  await chmod(path, 0o644);
  await balanceAfterStart();
  expect((await stat(path)).mode & 0o777).toBe(0o600);
});

test('the service refuses to start if it can’t save', async () => {
  await writeFile(path, '');
  await expect(startTestServer({ stateFolder: join(path, 'folder') })).rejects.toThrow("can't be saved");
});

test('the file of earlier versions is imported once', async () => {
  const [ana, rafael, luna, gone] = [sampleId(0), sampleId(1), sampleId(2), sampleId(3)];
  const token = 'a token';
  const session = { personId: ana, device: 'phone', createdAt: '' };
  const device = { personId: ana, bindingId: 'b', bindingGeneration: 1 };
  const receipt = {
    token: '',
    answer: { requestId: 'r', status: 'completed', retainedCategories: [], pendingTasks: [] },
  };
  const person = { id: ana, email: 'ana@orvik.test', displayName: 'Ana' };
  const access = { canWithdraw: true, frozen: true };
  const deeds = { live: {}, diamonds: '5' };
  const lists = {
    departures: [gone],
    people: [person],
    sessions: [[createHash('sha256').update(token).digest('hex'), session]],
    follows: [[ana, [rafael, luna]]],
    likers: [[rafael, [ana]]],
    'push devices': [['phone', device]],
    'owned gifts': [[ana, [['rose', 2]]]],
    blocks: [luna, rafael].map((blocked) => ({ by: ana, blocked })),
    receipts: [receipt],
    legal: { version: 3, publishedAt: '', accepted: [[ana, 2]] },
    payouts: { settings: { enabled: false }, access: [[ana, access]] },
    'svip level rewards': { month: Date.now(), given: [[ana, [1, 2]]] },
    achievements: [[ana, deeds]],
    'gift-collections': [[`${ana} sent rose`, 3]],
    festivals: [{ name: `${ana} f`, diamonds: '7', claimed: [1] }],
  };
  const balance = { diamonds: '70', orvik: '0', usd: '0' };
  const lines = [
    { version: 3, inParts: true },
    { ...lists, people: [], balances: true, [`balances/${luna}`]: balance },
    {},
    { people: lists.people, [`balances/${ana}`]: balance, [`balances/${luna}`]: null },
  ];
  const text = `${lines.map((line) => JSON.stringify(line)).join('\n')}\n{"balances/`;
  await writeFile(join(stateFolder, 'state.json'), text);
  const imported = {
    [`departures/${gone}`]: true,
    [`people/${ana}`]: person,
    [`follows/${ana}`]: [rafael, luna],
    [`likers/${rafael}`]: [ana],
    'push devices/phone': device,
    [`owned gifts/${ana}`]: { rose: 2 },
    'receipts/r': receipt,
    legal: { version: 3, publishedAt: '' },
    [`legal acceptances/${ana}`]: 2,
    payouts: { settings: { enabled: false } },
    [`payout access/${ana}`]: access,
    [`svip level gifts/${ana}`]: [1, 2],
    [`deeds/${ana}`]: deeds,
    [`gift counts/${ana} sent rose`]: 3,
    [`festival standings/${ana} f`]: { diamonds: '7', claimed: [1] },
    [`balances/${ana}`]: balance,
  };
  for (let start = 0; start < 2; start++) {
    const server = await startTestServer({ stateFolder });
    onTestFinished(() => server.close());
    const state = Object.fromEntries(
      [...currentState(server.service.persistedState)].map(([key, json]) => [key, JSON.parse(json)]),
    );
    expect(state).toMatchObject(imported);
    expect(state).not.toHaveProperty([`balances/${luna}`]);
    expect(server.service.get(Chats).blocks.of(ana)).toEqual([luna, rafael]);
    expect((await server.withToken(token).get('/auth/me')).user).toMatchObject({ displayName: 'Ana' });
    await server.close();
    expect(await readFile(join(stateFolder, 'state.json.imported'), 'utf8')).toBe(text);
    // An earlier version that was started by mistake.
    await writeFile(join(stateFolder, 'state.json'), 'something else');
  }
});

test('no gift is confirmed after the data was deleted or replaced', async () => {
  const server = await startTestServer({ stateFolder });
  const ana = await server.signIn('ana');
  const gift = giftOrder();
  const give = async () => (await ana.post(`/lives/${sampleLiveId('kitchen')}/gifts`, gift)).status;
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // A backup has no such file.
  await rename(`${path}-wal`, `${path}-moved`);
  expect(await give()).toBe(503);
  await rename(`${path}-moved`, `${path}-wal`);
  server.service.persistedState.saveAll();
  expect(await give()).toBe(200);
  await server.close();
});

test('a record that is deleted and added again comes last, also after a failed save', () => {
  const start = () => {
    const state = new PersistedState();
    const records = new Records<number>();
    state.addRecords('devices', records);
    const database = new StateDatabase(stateFolder);
    state.restore(database.load());
    state.save = (changes) => database.save(changes);
    return { state, records, database };
  };
  const { state, records, database } = start();
  records.replace([
    ['phone', 1],
    ['laptop', 2],
    ['tablet', 3],
  ]);
  state.saveNow();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { save } = state;
  state.save = () => {
    throw new Error('The disk is full');
  };
  for (const name of ['phone', 'laptop']) {
    records.delete(name);
    records.set(name, 0);
    state.saveAll();
  }
  records.delete('laptop');
  state.save = save;
  state.saveAll();
  database.close();

  const next = start();
  expect([...next.records]).toEqual([
    ['tablet', 3],
    ['phone', 0],
  ]);
  next.database.close();
});
