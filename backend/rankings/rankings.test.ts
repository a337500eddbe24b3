import { afterEach, beforeEach, expect, test } from 'vitest';
import { day, hour } from '../../contract/durations.ts';
import { frameWardrobe } from '../frames/worn_frames.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { sampleId } from '../people/sample_people.ts';
import { rechargeOrder } from '../testing/orders.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { daily } from './periods.ts';

const [giver, host] = [sampleId(4), sampleId(8)];

let server: TestServer;
let camila: TestUser;

beforeEach(async () => {
  server = await startTestServer();
  camila = await server.signIn('camila');
  // Moves to a noon after which no week or month ends soon, and so late that earlier gifts no longer count.
  const { clock } = server.service;
  const noon = daily.startOf(clock.now()) + 12 * hour;
  let days = 70;
  const date = () => new Date(noon + days * day);
  while (date().getUTCDay() !== 3 || date().getUTCDate() > 21) days++;
  clock.shift(noon + days * day - clock.now());
  // Removes prizes that were won while the clock moved.
  server.service.notifications.remove(giver);
  server.service.people.get(giver).wardrobe = {};
});
afterEach(() => server.close());

const ranking = (kind: string, period = 'daily') => camila.get(`/rankings?kind=${kind}&period=${period}`);
const give = (diamonds: bigint, at = server.service.clock.now()) =>
  server.service.get(GiftHistory).add({ at, giverId: giver, receiverId: host, diamonds });

test('a recharge counts without its bonus, and not after a chargeback', async () => {
  const own = async () => (await ranking('wealth')).me?.score ?? '0';
  const before = Number(await own());
  expect((await camila.post('/wallet/recharges', rechargeOrder())).body.order.status).toBe('credited');
  expect(Number(await own()) - before).toBe(300);
  await server.dev('POST', '/chargeback', { person: 'camila@orvik.test' });
  expect(Number(await own())).toBe(before);
});

test('with equal totals the user who reached it first ranks higher, also after a restart', async () => {
  const { clock, persistedState } = server.service;
  const noon = clock.now();
  const history = server.service.get(GiftHistory);
  const gifts = [
    [sampleId(5), 300n, noon + 1],
    [sampleId(2), 500n, noon + 2],
    [sampleId(5), 200n, noon + 3],
    [sampleId(9), 500n, noon - hour],
  ] as const;
  for (const [giverId, diamonds, at] of gifts) history.add({ at, giverId, receiverId: host, diamonds });
  const order = async () => (await ranking('supporters')).entries.map(({ user }: { user: { id: string } }) => user.id);
  const fair = [sampleId(9), sampleId(2), sampleId(5)];
  expect(await order()).toEqual(fair);
  const remembered = [...history.sums].map(
    ([name, sum]) => [`gift history/${name}`, history.form.write!(sum)] as const,
  );
  persistedState.saveNow();
  history.forgetBefore(noon + hour);
  persistedState.restore(new Map<string, unknown>([['gift history', true], ...remembered.reverse()]));
  expect(await order()).toEqual(fair);
});

test('the first place of a day wins diamonds, frames and a notification once; anonymous users stay anonymous', async () => {
  const { wallets, people, clock, notifications } = server.service;
  await server.dev('POST', '/svip', { person: host, level: 6 });
  people.get(host).hidesInRankings = true;
  give(45_000n);
  expect((await ranking('supporters')).entries).toMatchObject([{ rank: 1, score: '45000', user: { id: giver } }]);
  const { entries } = await ranking('streamers');
  expect(entries).toEqual([{ rank: 1, score: '22500', anonymous: true, user: {}, svip: { level: 6 } }]);

  const balance = () => wallets.diamonds.balance(giver);
  const before = balance();
  for (let days = 0; days < 2; days++) clock.shift(day);
  expect(balance() - before).toBe(1_500n);
  const won = notifications.of(giver).filter(({ type }) => type === 'ranking.reward');
  expect(won).toMatchObject([{ data: { rank: 1, diamonds: 1_500 } }]);
  expect(won[0]!.data.frameIds).toContain('donor-emperor');
  const { expiresAt } = frameWardrobe.ownership(clock, people.get(giver), 'donor-emperor')!;
  expect(Math.round((Date.parse(expiresAt!) - clock.now()) / day)).toBe(29);
});

test('a day that ended while the back-end was down is paid at the next start; below the minimum only frames are won', () => {
  const { wallets, clock, persistedState, notifications } = server.service;
  const yesterday = daily.startOf(clock.now()) - day;
  const before = wallets.diamonds.balance(giver);
  give(9_000_000n, yesterday + hour);
  give(44_999n);
  // Simulates that the back-end was down since then.
  persistedState.restore(new Map([['rankings', [['daily', yesterday]]]]));
  clock.shift(0);
  expect(wallets.diamonds.balance(giver) - before).toBe(1_500n);
  clock.shift(day);
  expect(wallets.diamonds.balance(giver) - before).toBe(1_500n);
  const prizes = notifications
    .of(giver)
    .flatMap(({ type, data }) => (type === 'ranking.reward' ? [data.diamonds] : []));
  expect(prizes).toEqual([0, 1_500]);
});
