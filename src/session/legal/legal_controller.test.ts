/*
 * Checks that an acceptance counts only for the loaded publication and only once the back-end
 * reports it, and which addresses `safeLegalUrl` lets through. The controller tests load the state
 * with `refresh`, change what the fake back-end holds behind the controller's back, and then look
 * at the result of `accept` or of a sign-out.
 */
import { expect, test } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { LegalController } from './legal_controller.ts';
import { safeLegalUrl } from './legal_publication.ts';

/** A back-end that publishes a version and stores which version was accepted. */
function publishing(version: number) {
  // The handlers read this object at each request, so a test can publish another version after the
  // controller has loaded the first.
  const service = { version, accepted: undefined as number | undefined };
  const backend = new FakeBackend()
    .on('GET', '/legal/documents', () => ({ version: service.version }))
    .on('GET', '/me/legal-acceptance', () => ({
      required: service.accepted !== service.version,
      acceptedVersion: service.accepted ?? null,
      publishedVersion: service.version,
    }))
    .on('POST', '/me/legal-acceptance', ({ body }) => {
      // Refuses any version but the published one, with the code that `accept` turns into its text
      // about updated documents.
      if (body?.version !== service.version) throw backend.refuse(409, 'LEGAL_VERSION_CHANGED', 'Versão antiga.');
      service.accepted = service.version;
    })
    .on('POST', '/auth/logout', () => ({}));
  return { backend, service };
}

test('accepts only the publication that the user has read', async () => {
  const { backend, service } = publishing(4);
  const legal = new LegalController(backend.session());
  await legal.refresh();
  expect(legal.required).toBe(true);

  // The controller still holds version 4 in both numbers, so `accept` posts 4 and is refused. It
  // then loads version 5 and returns false, which leaves the user to read it; the second call
  // posts 5.
  service.version = 5;
  expect(await legal.accept()).toBe(false);
  expect(service.accepted).toBeUndefined();
  expect(legal).toMatchObject({
    publication: { version: 5 },
    required: true,
    accepting: false,
    error: 'Os documentos foram atualizados. Leia a nova versão antes de aceitar.',
  });

  expect(await legal.accept()).toBe(true);
  expect(legal).toMatchObject({ required: false, acceptedVersion: 5, error: undefined });
});

test('an acceptance counts although its response was lost', async () => {
  const { backend, service } = publishing(4);
  const legal = new LegalController(backend.session());
  await legal.refresh();
  backend.on('POST', '/me/legal-acceptance', () => {
    // The version is stored before the connection fails. After the error, `accept` loads the state
    // again, finds version 4 accepted and returns true.
    service.accepted = 4;
    throw backend.offline();
  });
  expect(await legal.accept()).toBe(true);
  expect(legal).toMatchObject({ required: false, error: undefined });
});

test('accepts nothing while the loaded state belongs to another publication', async () => {
  const { backend } = publishing(5);
  // The documents have version 5 but this state belongs to 4, so `accept` returns before it sends
  // anything. The accepted version is text here and not an integer, so it is read as undefined.
  backend.on('GET', '/me/legal-acceptance', () => ({ required: true, acceptedVersion: '3', publishedVersion: 4 }));
  const legal = new LegalController(backend.session());
  await legal.refresh();
  expect(legal.acceptedVersion).toBeUndefined();
  expect(await legal.accept()).toBe(false);
  expect(backend.sent('POST', '/me/legal-acceptance')).toHaveLength(0);
});

test('signing out clears the acceptance at once and ignores responses in flight', async () => {
  const { backend } = publishing(4);
  const session = backend.session();
  const legal = new LegalController(session);
  await legal.refresh();
  // Not awaited, so that its requests are still in flight when the session changes. The sign-out
  // resets `loading` itself, because the outdated refresh no longer does.
  const late = legal.refresh();
  await session.signOut();
  await late;
  expect(legal).toMatchObject({ required: false, publishedVersion: undefined, loading: false, error: undefined });
  // The documents are requested without authentication and belong to no user, so a sign-out keeps
  // them.
  expect(legal.publication?.version).toBe(4);
});

// The address without its repeated letters has 19 characters, so the two long ones have 4096 and
// 4097 in total: the limit itself is accepted and one more is refused. An object is refused even
// if its `href` would pass.
test.each([
  ['https://orvik.test/termos?v=4#a', true],
  ['HTTPS://orvik.test', true],
  ['http://orvik.test/termos', false],
  ['https://ana@orvik.test/', false],
  ['https://orvik.test\\@example.com/', false],
  ['https:///termos', false],
  [`https://orvik.test/${'a'.repeat(4096 - 19)}`, true],
  [`https://orvik.test/${'a'.repeat(4097 - 19)}`, false],
  [{ href: 'https://orvik.test' }, false],
])('the address %s is safe: %s', (address, safe) => {
  // An accepted address comes back unchanged, so the upper-case scheme stays as it was given.
  expect(safeLegalUrl(address)).toBe(safe ? address : undefined);
});
