import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestService } from '../testing/test_client.ts';

let service: Awaited<ReturnType<typeof startTestService>>;

beforeAll(async () => {
  service = await startTestService();
});
afterAll(() => service.close());

test('a device may only ring while the call does, and only for the user who registered it last', async () => {
  const { api, dev, tokenOf } = service;
  const [ana, rafael] = [await tokenOf('ana@orvik.test'), await tokenOf('rafael@orvik.test')];
  const register = async (token: string) =>
    (await api('POST', '/push/devices', { installationId: 'phone' }, token)).body;
  const binding = await register(rafael);
  expect(await register(rafael)).toEqual(binding);

  const { conversations } = (await api('GET', '/chat/conversations', undefined, ana)).body;
  const { id: conversationId } = conversations.find(({ user }: { user: { displayName: string } }) =>
    user.displayName.startsWith('Rafael'),
  );
  const ring = { conversationId, kind: 'video', clientCallId: randomUUID() };
  const { call } = (await api('POST', '/chat/calls', ring, ana)).body;
  const { pushes } = (await dev('GET', '/call-pushes')).body;
  expect(pushes).toHaveLength(1);
  const { data } = pushes[0];
  expect(data).toMatchObject({ callId: call.id, state: 'ringing', revision: '1', expiresAt: call.expiresAt });

  const path = `/chat/calls/${call.id}/invitation?eventId=${data.eventId}`;
  const ask = (token: string) => api('GET', path, undefined, token);
  expect((await ask(rafael)).body).toMatchObject({
    ringingAllowed: true,
    ...binding,
    revision: 1,
    call: { id: call.id },
  });
  expect((await ask(ana)).status).toBe(404);

  expect((await register(ana)).bindingGeneration).toBe(binding.bindingGeneration + 1);
  expect((await ask(rafael)).body.ringingAllowed).toBe(false);
  await register(rafael);
  await api('POST', `/chat/calls/${call.id}/action`, { action: 'cancel' }, ana);
  expect((await ask(rafael)).body.ringingAllowed).toBe(false);
  expect((await dev('GET', '/call-pushes')).body.pushes.at(-1).data).toMatchObject({ state: 'ended', revision: '2' });
});
