/*
 * Runs the controller against a fake back-end and an in-memory store. The first test follows one
 * store through Ana, the guests after her sign-out, and Bia. Ana's light choice doesn't reach the
 * guests, but the guests' one colours the next start until Bia's own key is read. The second test
 * uses a store whose writes are refused.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { memoryStore } from '../testing/memory_store.ts';
import { AppearanceController, lastShownAppearance } from './appearance_controller.ts';

const loaded = (controller: AppearanceController) => vi.waitFor(() => expect(controller.loading).toBe(false));

beforeEach(() => lastShownAppearance.write('darkPurple'));

test('each user has their own appearance, and the app starts with the last one until the session is restored', async () => {
  const store = memoryStore();
  const backend = new FakeBackend().on('POST', '/auth/logout', () => ({}));
  const session = backend.session({ id: 'ana' });
  const controller = new AppearanceController(session, store);
  await loaded(controller);
  await controller.setAppearance('lightPurple');
  await session.signOut();
  await loaded(controller);
  expect(controller.appearance).toBe('darkPurple');
  await controller.setAppearance('lightPurple');
  controller.dispose();

  const next = backend.session({ id: 'bia' });
  // The phase must be set before the controller is built, since its constructor looks at the
  // session at once. While checking, it picks no key, so it keeps loading and shows the last
  // appearance.
  next.phase = 'checking';
  const later = new AppearanceController(next, store);
  expect(later).toMatchObject({ appearance: 'lightPurple', loading: true });
  next.phase = 'authenticated';
  next.clearMessage();
  await loaded(later);
  expect(later.appearance).toBe('darkPurple');
});

test("a choice that can't be stored applies until the app closes, with a message that the next user doesn't see", async () => {
  const refusal = Promise.withResolvers<void>();
  const store = { ...memoryStore(), write: () => refusal.promise };
  const session = new FakeBackend().on('POST', '/auth/logout', () => ({})).session();
  const controller = new AppearanceController(session, store);
  await loaded(controller);
  const early = controller.setAppearance('lightPurple');
  refusal.reject(new Error('full'));
  await early;
  expect(controller).toMatchObject({ appearance: 'lightPurple', saveFailed: true });
  const late = controller.setAppearance('lightPurple');
  // Signing out switches to the guests' key, which clears `saveFailed` and outdates the pending
  // choice.
  await session.signOut();
  await late;
  await loaded(controller);
  expect(controller.saveFailed).toBe(false);
});
