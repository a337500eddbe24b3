import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer } from '../testing/test_client.ts';
import { Lives } from './lives.ts';

let server: TestServer;

beforeAll(async () => {
  server = await startTestServer();
  // Makes every random event happen at each tick.
  vi.spyOn(Math, 'random').mockReturnValue(0);
});
afterAll(async () => {
  vi.restoreAllMocks();
  await server.close();
});

test('the simulated audience talks, but never as a signed-in user', async () => {
  const room = server.service.get(Lives).get(sampleLiveId('kitchen'));
  const luna = server.service.people.findByEmail('luna@orvik.test')!;
  room.crowd = { count: 20, people: [luna] };
  const { socket } = await (await server.signIn('luna')).openSocket('/chat');
  await (await server.signIn('camila')).post(`/lives/${room.id}/join`);

  server.service.audience = true;
  const lines = () => {
    server.service.clock.shift(1_000);
    return room.events.lines.filter(({ person }) => person === luna).length;
  };
  expect([lines(), lines(), lines()]).toEqual([0, 0, 0]);
  socket.close();
  await vi.waitFor(() => expect(lines()).toBeGreaterThan(0));
});
