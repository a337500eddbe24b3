import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Chats } from '../chat/chats.ts';
import { startTestServer, type TestServer } from '../testing/test_client.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

test('a socket whose client never reads is closed before it fills the memory; others stay open', async () => {
  const received = { idle: 0, reading: 0 };
  const listen = async (name: keyof typeof received) => {
    const socket = new WebSocket(await (await server.signIn('ana')).socketAddress('/chat'));
    socket.on('message', () => {
      received[name] += 1;
    });
    await new Promise((ready) => socket.once('message', ready));
    return socket;
  };
  const idle = await listen('idle');
  const reading = await listen('reading');
  idle.pause();

  const { id } = server.service.people.findByEmail('ana@orvik.test')!;
  const open = () => server.service.sockets.labelled({ kind: 'chat', person: id });
  const news = { type: 'official', padding: 'x'.repeat(500_000) };
  // The operating system buffers some megabytes before `bufferedAmount` grows.
  for (let sent = 1; sent < 50; sent++) {
    server.service.get(Chats).sendTo(id, () => news);
    await vi.waitFor(() => expect(received.reading).toBe(sent + 1), { interval: 1 });
  }
  expect(open()).toHaveLength(1);
  reading.close();
  idle.terminate();
});
