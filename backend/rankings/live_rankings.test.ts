import { afterEach, beforeEach, expect, test } from 'vitest';
import { hour } from '../../contract/durations.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { Battles } from '../lives/battles/battles.ts';
import { Lives } from '../lives/lives.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { giftOrder } from '../testing/orders.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

const host = sampleId(8);

let server: TestServer;
let viewer: TestUser;

beforeEach(async () => {
  server = await startTestServer();
  viewer = await server.signIn('camila');
  // Moves to the next noon, so that no day or week ends during a test and pays prizes. Always an hour or more, because the
  // sample people's gifts count in the hour of the start.
  await passHours(((35 - new Date().getUTCHours()) % 24) + 1);
});
afterEach(() => server.close());

const ranking = (period = 'hourly') => viewer.get(`/live-rankings?period=${period}`);
const balance = () => server.service.wallets.diamonds.balance(host);
const give = (quantity: number) =>
  viewer.post(`/lives/${sampleLiveId('kitchen')}/gifts`, giftOrder({ giftId: 'ball', quantity }));
const passHours = (hours: number) => server.dev('POST', '/clock', { milliseconds: hours * hour });

function fight() {
  const [battles, lives] = [server.service.get(Battles), server.service.get(Lives)];
  const [room, rival] = ['study_corner', 'kitchen'].map((clip) => lives.get(sampleLiveId(clip)));
  battles.respond(rival!, battles.invite(room!, rival!, 600).id, true);
}

test('a gift in a battle counts for the hour and the week; a small one wins no prize', async () => {
  await passHours(1);
  const before = await ranking();
  expect(before.entries).toEqual([]);
  const week = (entries: { user: { id: string }; diamonds: string }[]) =>
    Number(entries.find(({ user }) => user.id === host)?.diamonds ?? 0);
  const weekBefore = week((await ranking('seven_days')).entries);
  await give(1);
  fight();
  await give(10);
  expect((await ranking()).entries).toMatchObject([{ rank: 1, diamonds: '490', user: { id: host } }]);
  expect(week((await ranking('seven_days')).entries)).toBe(weekBefore + 490);

  const balanceBefore = balance();
  await passHours(1);
  const after = await ranking();
  expect(after.entries).toEqual([]);
  expect(Date.parse(after.endAt) - Date.parse(before.endAt)).toBe(hour);
  expect(balance()).toBe(balanceBefore);
});

test('at the end of an hour, the first place is paid once if it has received enough', async () => {
  const { clock } = server.service;
  const balanceBefore = balance();
  const gift = { at: clock.now(), giverId: sampleId(4), receiverId: host, inBattle: true };
  server.service.get(GiftHistory).add({ ...gift, diamonds: BigInt((await ranking()).minimumDiamonds) });
  for (let hours = 0; hours < 2; hours++) {
    await passHours(1);
    expect(balance()).toBe(balanceBefore + 300n);
  }
});

test('an hour that ended while the back-end was down is paid at the next start', async () => {
  const last = server.service.clock.now() - hour;
  server.service.get(GiftHistory).add({
    at: last,
    giverId: sampleId(4),
    receiverId: host,
    diamonds: 9_000_000n,
    inBattle: true,
  });
  // Simulates that the back-end was down since then.
  const balanceBefore = balance();
  const settled = Math.floor(last / hour) * hour;
  server.service.persistedState.restore(new Map([['live-rankings', [['hourly', settled]]]]));
  await passHours(0);
  expect(balance()).toBe(balanceBefore + 300n);
});

test('the list of supporters doesn’t reveal users who are anonymous in rankings, and shows every supporter on one page', async () => {
  const path = `/lives/${sampleLiveId('music_stage')}/supporters?limit=30&page=`;
  const pages = [await viewer.get(`${path}1`), await viewer.get(`${path}2`)];
  expect(pages.map(({ hasMore }) => hasMore)).toEqual([true, false]);
  const supporters = pages.flatMap(({ supporters }) => supporters);
  expect(supporters.map(({ rank }) => rank)).toEqual(supporters.map((_, index) => index + 1));
  const hidden = supporters.filter(({ anonymous }) => anonymous);
  expect(hidden.map(({ person, svip }) => [person, svip.level])).toEqual([[{ anonymous: true }, 0]]);
  expect(supporters.some(({ svip }) => svip.level > 0)).toBe(true);
});
