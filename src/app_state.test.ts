/*
 * Checks when `OrvikAppState` creates the controllers for members, using a real session controller
 * against a fake back-end. One test goes from guest to signed-in member, and the other holds a
 * stored session in its unconfirmed phase.
 */
import { expect, test } from 'vitest';
import { OrvikAppState } from './app_state.ts';
import { SessionController } from './session/session_controller.ts';
import { FakeBackend } from './testing/fake_backend.ts';

const user = { id: 'me', publicId: '1001', displayName: 'Ana', role: 'user' };
/** Loading code takes long on a busy machine. */
const patience = { timeout: 20_000 };

function openBackend(): FakeBackend {
  return new FakeBackend()
    .on('GET', '/access/status', () => ({}))
    .on('GET', '/auth/options', () => ({ guestEnabled: true }))
    .on('POST', '/auth/login', () => ({ user, accessToken: 'chave' }));
}

test('the controllers for members are created after the sign-in, and not for guests', async () => {
  const backend = openBackend();
  // Refusing the stored session makes `restore` end as a guest.
  backend.on('GET', '/auth/me', () => {
    throw backend.refuse(401);
  });
  const session = new SessionController(backend.api());
  const state = new OrvikAppState(session);
  await session.restore();
  // Awaited so that the missing controllers can't be explained by an import that is still running.
  await state.prepareMember();
  expect([session.phase, state.member.value]).toEqual(['anonymous', undefined]);
  await session.authenticateAction('login', {});
  // Signing in doesn't wait for the controllers, which arrive after a dynamic import, so the test
  // polls for them.
  await expect.poll(() => state.member.value?.chat.session.owner, patience).toMatch(/^me:/);
  state.dispose();
});

test('the controllers for members are created before the back-end has confirmed a stored session', async () => {
  // This request stays pending forever, which keeps the phase at `checking`.
  const session = openBackend()
    .on('GET', '/auth/me', () => new Promise(() => {}))
    .session();
  const state = new OrvikAppState(session);
  // Not awaited, because it would wait for that pending request.
  void session.restore();
  await expect.poll(() => state.member.value, patience).toBeDefined();
  expect(session.phase).toBe('checking');
  state.dispose();
});
