/*
 * Runs `AccessContact` against a fake back-end to check which requests leave and what remains in
 * the form. One test has the message refused and then corrected, the other loses the connection
 * and retries from a new controller.
 */
import { afterEach, expect, test } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { Drafts } from '../drafts.ts';
import { AccessContact, contactForm } from './access_contact.ts';

afterEach(() => sessionStorage.clear());

test('keeps a refused message in the form; the retry is sent once', async () => {
  const backend = new FakeBackend();
  const drafts = new Drafts(backend.session());
  const contact = new AccessContact(backend.api(), drafts);
  backend.on('POST', '/access/contact', () => {
    throw backend.refuse(422, 'INVALID_EMAIL', 'Informe um e-mail válido.');
  });
  drafts.write(contactForm, { email: ' ana', body: 'Perdi o acesso.' });
  // The first call sets `sending` before it awaits anything, so the second returns at once and one
  // request goes out.
  await Promise.all([contact.send(), contact.send()]);
  expect(contact).toMatchObject({ sent: false, sending: false, error: 'Informe um e-mail válido.' });

  backend.on('POST', '/access/contact', () => ({}));
  // Writes only the address. The body from the earlier write stays in the draft, which the
  // comparison with the refused request relies on.
  drafts.write(contactForm, { email: 'ana@orvik.test ' });
  await contact.send();
  expect(contact).toMatchObject({ sent: true, error: undefined });
  expect(drafts.read(contactForm)).toBeUndefined();

  const [refused, taken, ...others] = backend.requests;
  expect(others).toEqual([]);
  // The corrected address makes a different letter, so its request key is only checked to be a
  // string.
  expect(taken?.body).toEqual({ ...refused?.body, email: 'ana@orvik.test', requestKey: expect.any(String) });
  expect(taken?.headers.has('Authorization')).toBe(false);
});

test('a retry from a rebuilt screen sends the same request as the one whose response was lost', async () => {
  const backend = new FakeBackend().on('POST', '/access/contact', () => {
    throw backend.offline();
  });
  const drafts = new Drafts(backend.session());
  drafts.write(contactForm, { email: 'ana@orvik.test', body: 'Perdi o acesso.' });
  await new AccessContact(backend.api(), drafts).send();
  // “Tentar novamente” unmounts this screen and builds a new one.
  await new AccessContact(backend.api(), drafts).send();
  // Both controllers share `drafts`, which gives the same key for the same letter.
  const [lost, repeated] = backend.requests;
  expect(repeated?.body).toEqual(lost?.body);
});
