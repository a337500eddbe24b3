import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService } from '../testing/test_client.ts';

let service: Awaited<ReturnType<typeof startTestService>>;
let newcomer: string;

beforeAll(async () => {
  service = await startTestService();
  newcomer = await service.tokenOf('novo@orvik.test');
});
afterAll(() => service.close());

/** Writes to a sample person as a new user, and returns the answers of the next minutes. */
async function answersOf(name: string): Promise<string[]> {
  const { users } = (await service.api('GET', `/users/search?q=${name}`, undefined, newcomer)).body;
  const opened = await service.api('POST', '/chat/conversations', { userId: users[0].id }, newcomer);
  const path = `/chat/conversations/${opened.body.conversation.id}/messages`;
  await service.api('POST', path, { type: 'text', text: 'Oi! Tudo bem?', clientMessageId: randomUUID() }, newcomer);
  for (let second = 0; second < 120; second += 5) await service.dev('POST', '/clock', { milliseconds: 5000 });
  const { messages } = (await service.api('GET', path, undefined, newcomer)).body;
  return messages.slice(1).map(({ text }: { text: string }) => text);
}

test('a sample person accepts a new user and answers, but doesn’t keep writing', async () => {
  expect(await answersOf('Marina')).toEqual([]);
  service.service.audience = true;
  const answers = await answersOf('Priya');
  expect(answers).toHaveLength(2);
  expect(answers[1]).toMatch(/você|aí/);
  // New users sign in as Ana, so she isn't simulated.
  expect(await answersOf('Ana Beatriz')).toEqual([]);
});
