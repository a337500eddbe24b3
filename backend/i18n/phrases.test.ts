import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { startTestServer, type TestServer } from '../testing/test_client.ts';
import { jsonIn, languageIn, phrase } from './phrases.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

test.each([
  [undefined, 'pt'],
  ['*', 'pt'],
  ['sv-SE, xx;q=0.9', 'pt'],
  ['pt-PT,de;q=0.8', 'pt'],
  ['sv, DE-at;q=0.8, en;q=0.5', 'de'],
  ['../ja', 'pt'],
])('the language for the header %o is %s', (header, language) => {
  expect(languageIn(header)).toBe(language);
});

test('phrases are translated including their arguments, while users’ texts stay as they are', () => {
  const label = phrase('Presente enviado: {0}', phrase('{0} × {1}', phrase('Rosa'), 2));
  const response = { label, title: 'Rosa', body: phrase('{0} está ao vivo', '{0} Rosa') };
  expect(JSON.parse(jsonIn('de', response))).toEqual({
    label: 'Geschenk gesendet: Rose × 2',
    title: 'Rosa',
    body: '{0} Rosa ist live',
  });
  expect(JSON.parse(jsonIn('de', { title: phrase('{0} está ao vivo', 'أحمد') })).title).toBe(
    '\u2068أحمد\u2069 ist live',
  );
  expect(JSON.parse(jsonIn(undefined, response)).label).toBe('Presente enviado: Rosa × 2');
  // Text of the other direction is isolated, so that it doesn't reorder what surrounds it.
  expect(JSON.parse(jsonIn('ar', response))).toMatchObject({
    label: 'هدية مرسلة: وردة × 2',
    body: 'بث مباشر الآن: \u2068{0} Rosa\u2069',
  });
});

test('each device of an account gets responses and socket messages in its own language', async () => {
  const ana = await server.signIn('ana');
  const { token } = await server.signIn('ana');
  const ask = async (path: string, language: string, method = 'GET') => {
    const headers = { Authorization: `Bearer ${token}`, 'Accept-Language': language };
    return (await fetch(`${server.address}/api/v1${path}`, { method, headers })).json();
  };
  const [notification] = (await ask('/notifications', 'de')).notifications;
  expect(notification).toMatchObject({ title: 'Rafael Moura ist live', readAt: null });
  expect((await ask('/wallet/statement', 'ja')).entries[0].label).toBe('贈ったギフト：テディベア\u00a0×\u00a05');
  expect((await ana.get('/wallet/statement')).entries[0].label).toBe('Presente enviado: Ursinho\u00a0×\u00a05');

  const { ticket, path } = await ask('/chat/socket-ticket', 'de', 'POST');
  const socket = new WebSocket(`${server.address.replace('http', 'ws')}${path}?ticket=${ticket}`);
  const next = () => new Promise<string>((read) => socket.once('message', (data) => read(String(data))));
  await next();
  const frame = next();
  server.service.sockets.send({ kind: 'chat', person: ana.id }, { type: 'test', name: phrase('Rosa') });
  expect(JSON.parse(await frame).name).toBe('Rose');
  socket.close();
});
