import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { hour } from '../../contract/durations.ts';
import { Clock } from '../clock.ts';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { AttemptLimiterByAddress } from './attempt_limiter.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

const ticket = { department: 'support', subject: 'Uma dúvida', body: 'Como mudo meu nome?' };
const gift = { giftId: 'clover', giftRevision: 1, quantity: 1 };

test.each([
  ['tickets', 10, 'luna', '/support/tickets', ticket],
  ['gifts', 60, 'rafael', `/lives/${sampleLiveId('kitchen')}/gifts`, gift],
  ['requests of any kind', 300, 'camila', '/lives/none/leave', {}],
])('too many %s at once are refused, without affecting other users', async (_, most, name, path, details) => {
  const [flood, other] = [await server.signIn(name), await server.signIn('malik')];
  const send = (user: TestUser, key = randomUUID()) =>
    user.post(path, { ...details, requestKey: key, idempotencyKey: key });
  const first = randomUUID();
  const [response] = await Promise.all([send(flood, first), ...Array.from({ length: most - 1 }, () => send(flood))]);
  expect((await send(flood)).status).toBe(429);
  expect((await send(other)).status).not.toBe(429);
  if (most < 300) expect((await send(flood, first)).status).toBe(response.status);
  await server.dev('POST', '/clock', { milliseconds: 3_600_000 });
  expect((await send(flood)).status).toBe(response.status);
});

test('attempts that are refused because of their address are not stored for their subject', () => {
  const clock = new Clock();
  const limiter = new AttemptLimiterByAddress(clock, 1, hour);
  for (let subject = 0; subject < 10; subject += 1) limiter.count(`${subject}`, '192.168.0.2');
  clock.shift(hour / 2);
  const tryAna = () => limiter.count('ana', '192.168.0.2');
  expect(tryAna).toThrow();
  clock.shift(hour / 2);
  expect(tryAna).not.toThrow();
});

test('a user who signs in gets back no attempts that have expired, which would allow more guesses at other accounts', () => {
  const clock = new Clock();
  const limiter = new AttemptLimiterByAddress(clock, 10, hour);
  const tryOwn = (times: number) => {
    for (let count = 0; count < times; count += 1) limiter.count('own', 'cafe');
  };
  tryOwn(9);
  clock.shift(hour - 1_000);
  tryOwn(1);
  clock.shift(2_000);
  for (let account = 0; account < 99; account += 1) limiter.count(`${account}`, 'cafe');
  limiter.succeeded('own', 'cafe');
  limiter.count('99', 'cafe');
  expect(() => limiter.count('100', 'cafe')).toThrow();
});
