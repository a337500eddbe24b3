import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestService } from '../testing/test_client.ts';
import { Lives } from './lives.ts';

let service: Awaited<ReturnType<typeof startTestService>>;

beforeAll(async () => {
  service = await startTestService();
  // Makes every random event happen at each tick.
  vi.spyOn(Math, 'random').mockReturnValue(0);
});
afterAll(async () => {
  vi.restoreAllMocks();
  await service.close();
});

test('the simulated audience talks, but never as a signed-in user', async () => {
  const room = service.service.get(Lives).get(sampleLiveId('kitchen'));
  const luna = service.service.people.findByEmail('luna@orvik.test')!;
  room.crowd = { count: 20, people: [luna] };
  const { body } = await service.api('POST', '/chat/socket-ticket', {}, await service.tokenOf('luna@orvik.test'));
  const socket = new WebSocket(`${service.address.replace('http', 'ws')}${body.path}?ticket=${body.ticket}`);
  await new Promise((open) => socket.once('message', open));
  await service.api('POST', `/lives/${room.id}/join`, {}, await service.tokenOf('camila@orvik.test'));

  service.service.audience = true;
  const lines = () => {
    service.service.clock.shift(1_000);
    return room.events.read().filter(({ person }) => person === luna).length;
  };
  expect([lines(), lines(), lines()]).toEqual([0, 0, 0]);
  socket.close();
  await vi.waitFor(() => expect(lines()).toBeGreaterThan(0));
});
