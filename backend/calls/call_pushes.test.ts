/*
 * Follows one call from Ana to Rafael and checks when his phone may ring. The phone gets a push
 * and asks with its `eventId` whether ringing is still allowed. The answer depends on the state of
 * the call and on who registered the phone last.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

let server: TestServer;

beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

test('a device may only ring while the call does, and only for the user who registered it last', async () => {
  const { dev, signIn } = server;
  const [ana, rafael] = [await signIn('ana'), await signIn('rafael')];
  // Both users register the same installation, like two people who sign in on one phone. Repeating
  // it for the same user changes nothing.
  const register = async (user: TestUser) => (await user.post('/push/devices', { installationId: 'phone' })).body;
  const binding = await register(rafael);
  expect(await register(rafael)).toEqual(binding);

  const { conversations } = await ana.get('/chat/conversations');
  const { id: conversationId } = conversations.find(({ user }: { user: { displayName: string } }) =>
    user.displayName.startsWith('Rafael'),
  );
  const ring = { conversationId, kind: 'video', clientCallId: randomUUID() };
  const { call } = (await ana.post('/chat/calls', ring)).body;
  const { pushes } = (await dev('GET', '/call-pushes')).body;
  expect(pushes).toHaveLength(1);
  const { data } = pushes[0];
  expect(data).toMatchObject({ callId: call.id, state: 'ringing', revision: '1', expiresAt: call.expiresAt });

  const path = `/chat/calls/${call.id}/invitation?eventId=${data.eventId}`;
  const ask = (user: TestUser) => user.request('GET', path);
  expect((await ask(rafael)).body).toMatchObject({
    ringingAllowed: true,
    ...binding,
    revision: 1,
    call: { id: call.id },
  });
  // The invitation is for the person called, so even the caller can't find it.
  expect((await ask(ana)).status).toBe(404);

  // A change of user raises the generation by one, which ends Rafael's permission although the
  // call is still ringing.
  expect((await register(ana)).bindingGeneration).toBe(binding.bindingGeneration + 1);
  expect((await ask(rafael)).body.ringingAllowed).toBe(false);
  await register(rafael);
  await ana.post(`/chat/calls/${call.id}/action`, { action: 'cancel' });
  expect((await ask(rafael)).body.ringingAllowed).toBe(false);
  // Cancelling raises the revision from 1 to 2 and sends another push. Push data holds it as text,
  // the invitation as a number.
  expect((await dev('GET', '/call-pushes')).body.pushes.at(-1).data).toMatchObject({ state: 'ended', revision: '2' });
});
