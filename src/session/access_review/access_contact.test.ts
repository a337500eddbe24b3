import { afterEach, expect, test } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { Drafts } from '../drafts.ts';
import { AccessContact, contactForm } from './access_contact.ts';

afterEach(() => sessionStorage.clear());

test('a refused message stays written and goes out again, once', async () => {
  const backend = new FakeBackend();
  const drafts = new Drafts(backend.session());
  const contact = new AccessContact(backend.api(), drafts);
  backend.on('POST', '/access/contact', () => {
    throw backend.refuse(422, 'INVALID_EMAIL', 'Informe um e-mail válido.');
  });
  drafts.write(contactForm, { email: ' ana', body: 'Perdi o acesso.' });
  await Promise.all([contact.send(), contact.send()]);
  expect(contact).toMatchObject({ sent: false, sending: false, error: 'Informe um e-mail válido.' });

  backend.on('POST', '/access/contact', () => ({}));
  drafts.write(contactForm, { email: 'ana@orvik.test ' });
  await contact.send();
  expect(contact).toMatchObject({ sent: true, error: undefined });
  expect(drafts.read(contactForm)).toBeUndefined();

  const [refused, taken, ...others] = backend.requests;
  expect(others).toEqual([]);
  expect(taken?.body).toEqual({ ...refused?.body, email: 'ana@orvik.test', requestKey: expect.any(String) });
  expect(taken?.headers.has('Authorization')).toBe(false);
});

test('a message whose answer was lost is the same one on a new screen', async () => {
  const backend = new FakeBackend().on('POST', '/access/contact', () => {
    throw backend.offline();
  });
  const drafts = new Drafts(backend.session());
  drafts.write(contactForm, { email: 'ana@orvik.test', body: 'Perdi o acesso.' });
  await new AccessContact(backend.api(), drafts).send();
  // Whoever looks whether the access is back finds the screen anew.
  await new AccessContact(backend.api(), drafts).send();
  const [lost, repeated] = backend.requests;
  expect(repeated?.body).toEqual(lost?.body);
});
