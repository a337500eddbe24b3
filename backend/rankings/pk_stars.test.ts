import { expect, onTestFinished, test } from 'vitest';
import { hour } from '../../contract/durations.ts';
import { Battles } from '../lives/battles/battles.ts';
import { Lives } from '../lives/lives.ts';
import { startTestServer } from '../testing/test_client.ts';

interface Side {
  displayName: string;
  points: number;
}
interface Round {
  phase: string;
  startAt: string;
  matches: { left: Side; right: Side; result: string | null }[];
}

test('a contestant’s victory counts in its round, and the result stays the same after a restart', async () => {
  const server = await startTestServer({ savesState: true });
  onTestFinished(() => server.close());
  const ask = async (path: string) => (await server.signIn('felipe')).get(path);
  const rounds = async (): Promise<Round[]> => {
    const [{ id }] = (await ask('/pk-stars/active')).events;
    return (await ask(`/pk-stars/${id}`)).event.rounds;
  };
  // Noon on a Wednesday in São Paulo, when a round starts.
  const { clock } = server.service;
  const wednesday = 6 * 24 * hour + 15 * hour;
  const week = 7 * 24 * hour;
  clock.shift(week - ((clock.now() - wednesday) % week) + hour);
  const [running, next] = await rounds();
  expect([running!.phase, next!.phase]).toEqual(['active', 'scheduled']);

  const battles = server.service.get(Battles);
  const { left, right } = running!.matches[0]!;
  const [star, rival] = [left, right].map(
    ({ displayName }) =>
      server.service
        .get(Lives)
        .running()
        .find(({ host }) => host.displayName === displayName)!,
  );
  battles.respond(rival!, battles.invite(star!, rival!, 180).id, true);
  server.service.get(Lives).giftSent.emit({
    ...{ room: star!, person: rival!.host, paid: false },
    gift: { id: 'rose', name: 'Rosa', diamonds: '19', quantity: 1 },
  });
  clock.shift(181_000);
  const after = (await rounds())[0]!.matches[0]!;
  expect([after.left.points, after.right.points]).toEqual([left.points + 10, right.points]);

  clock.shift(3 * hour);
  const over = (await rounds()).find(({ startAt }) => startAt === running!.startAt)!;
  expect(over.phase).toBe('finished');
  for (const { left, right, result } of over.matches) {
    expect(result).toBe(left.points === right.points ? 'tie' : left.points > right.points ? 'left' : 'right');
  }
  const shift = clock.now() - Date.now();
  await server.restart();
  server.service.clock.shift(shift);
  expect((await rounds()).find(({ startAt }) => startAt === running!.startAt)).toEqual(over);
});
