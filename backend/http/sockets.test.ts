import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { Chats } from '../chat/chats.ts';
import { startTestService } from '../testing/test_client.ts';

let service: Awaited<ReturnType<typeof startTestService>>;
beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test('a socket whose client never reads is closed before it fills the memory; others stay open', async () => {
  const frames = { idle: 0, reading: 0 };
  const listen = async (name: keyof typeof frames) => {
    const { body } = await service.api('POST', '/chat/socket-ticket', {}, await service.tokenOf('ana@orvik.test'));
    const socket = new WebSocket(`${service.address.replace('http', 'ws')}${body.path}?ticket=${body.ticket}`);
    socket.on('message', () => {
      frames[name] += 1;
    });
    await new Promise((ready) => socket.once('message', ready));
    return socket;
  };
  const idle = await listen('idle');
  const reading = await listen('reading');
  idle.pause();

  const { id } = service.service.people.findByEmail('ana@orvik.test')!;
  const open = () => service.service.sockets.labelled({ kind: 'chat', person: id });
  const news = { type: 'official', padding: 'x'.repeat(500_000) };
  // The operating system buffers some megabytes before `bufferedAmount` grows.
  for (let sent = 1; sent < 50; sent++) {
    service.service.get(Chats).sendTo(id, () => news);
    await vi.waitFor(() => expect(frames.reading).toBe(sent + 1), { interval: 1 });
  }
  expect(open()).toHaveLength(1);
  reading.close();
  idle.terminate();
});
