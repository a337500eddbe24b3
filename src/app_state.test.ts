import { expect, test } from 'vitest';
import { OrvikAppState } from './app_state.ts';
import { SessionController } from './session/session_controller.ts';
import { FakeBackend } from './testing/fake_backend.ts';

const user = { id: 'me', publicId: '1001', displayName: 'Ana', role: 'user' };
/** On a busy machine code takes its time to come. */
const patience = { timeout: 20_000 };

function openBackend(): FakeBackend {
  return new FakeBackend()
    .on('GET', '/access/status', () => ({}))
    .on('GET', '/auth/options', () => ({ guestEnabled: true }))
    .on('POST', '/auth/login', () => ({ user, accessToken: 'chave' }));
}

test('guests get nothing of what members need; whoever signs in gets it', async () => {
  const backend = openBackend();
  backend.on('GET', '/auth/me', () => {
    throw backend.refuse(401);
  });
  const session = new SessionController(backend.api());
  const state = new OrvikAppState(session);
  await session.restore();
  await state.prepareMember();
  expect([session.phase, state.member.value]).toEqual(['anonymous', undefined]);
  await session.authenticateAction('login', {});
  await expect.poll(() => state.member.value?.chat.session.owner, patience).toMatch(/^me:/);
  state.dispose();
});

test('what members need is there before the back-end has confirmed a stored session', async () => {
  const session = openBackend()
    .on('GET', '/auth/me', () => new Promise(() => {}))
    .session();
  const state = new OrvikAppState(session);
  void session.restore();
  await expect.poll(() => state.member.value, patience).toBeDefined();
  expect(session.phase).toBe('checking');
  state.dispose();
});
