import { randomUUID } from 'node:crypto';
import { afterEach, expect, test } from 'vitest';
import { isSentGift } from '../../gifts/gift_statement_texts.ts';
import { sampleLiveId } from '../../people/sample_people.ts';
import { startTestServer, type TestServer } from '../../testing/test_client.ts';

let server: TestServer;
afterEach(() => server.close());

test('battles run from the start; a sample host accepts an invitation, and both sides get points', async () => {
  server = await startTestServer();
  server.service.audience = true;
  const felipe = await server.signIn('felipe');
  const ask = async (method: string, path: string, body?: object) => (await felipe.request(method, path, body)).body;
  const { live } = await ask('POST', '/lives', { title: 'Teste ao vivo', category: 'Conversa' });
  const { peerId } = await ask('POST', `/lives/${live.id}/join`, {});
  const seconds = async (count: number) => {
    for (let second = 0; second < count; second++) server.service.clock.shift(1_000);
    return ask('POST', `/lives/${live.id}/heartbeat`, { peerId });
  };
  await seconds(1);
  expect((await server.guest.get('/pk?limit=50')).battles).toHaveLength(3);

  const { lives } = await ask('GET', `/lives/${live.id}/pk/candidates`);
  expect(lives.map(({ id }: { id: string }) => id)).toContain(sampleLiveId('kitchen'));
  const order = { targetRoomId: sampleLiveId('kitchen'), durationSeconds: 600, idempotencyKey: randomUUID() };
  expect((await ask('POST', `/lives/${live.id}/pk/invite`, order)).pk.status).toBe('pending');
  expect((await seconds(28)).pk.status).toBe('active');
  for (let minute = 0; minute < 9; minute++) await seconds(60);
  const { pk, live: room } = await seconds(1);
  expect(Math.min(Number(pk.challengerScore), Number(pk.opponentScore))).toBeGreaterThan(0);
  // A real host only gets gifts that were paid for.
  expect(room.receivedDiamonds).toBe(pk.challengerScore);
  const spent = server.service.people
    .all()
    .flatMap(({ id }) => server.service.wallets.movements(id))
    .filter(({ label, at }) => isSentGift(label) && at > room.startedAt);
  expect(spent.reduce((sum, { amount }) => sum - Number(amount), 0)).toBe(Number(pk.challengerScore));
});
