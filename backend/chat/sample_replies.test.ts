import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

let server: TestServer;
let newcomer: TestUser;

beforeAll(async () => {
  server = await startTestServer();
  newcomer = await server.signIn('novo');
});
afterAll(() => server.close());

/** Writes to a sample person as a new user, and returns the answers of the next minutes. */
async function answersOf(name: string): Promise<string[]> {
  const { users } = await newcomer.get(`/users/search?q=${name}`);
  const opened = await newcomer.post('/chat/conversations', { userId: users[0].id });
  const path = `/chat/conversations/${opened.body.conversation.id}/messages`;
  await newcomer.post(path, { type: 'text', text: 'Oi! Tudo bem?', clientMessageId: randomUUID() });
  for (let second = 0; second < 120; second += 5) await server.dev('POST', '/clock', { milliseconds: 5000 });
  const { messages } = await newcomer.get(path);
  return messages.slice(1).map(({ text }: { text: string }) => text);
}

test('a sample person accepts a new user and answers, but doesn’t keep writing', async () => {
  expect(await answersOf('Marina')).toEqual([]);
  server.service.audience = true;
  const answers = await answersOf('Priya');
  expect(answers).toHaveLength(2);
  expect(answers[1]).toMatch(/você|aí/);
  // New users sign in as Ana, so she isn't simulated.
  expect(await answersOf('Ana Beatriz')).toEqual([]);
});
