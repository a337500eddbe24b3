import { expect, test } from 'vitest';
import { People } from './people.ts';

const contacts = { email: 'ana@x.test', phone: '+5511988887777', createdAt: '' };

test('users are found by e-mail, phone and public id, also after a restart, until they are deleted', () => {
  const before = new People();
  const { id, publicId } = before.add(contacts);
  const restarted = new People();
  restarted.restore(new Map(before.byId));
  for (const people of [before, restarted]) {
    const find = () =>
      [people.findByEmail(' Ana@X.test'), people.findByPhone(contacts.phone)].map((found) => found?.id);
    expect([...find(), people.get(publicId).id]).toEqual([id, id, id]);
    // Otherwise every user could look up whose address or number it is.
    for (const contact of [contacts.email, contacts.phone]) expect(() => people.get(contact)).toThrow();
    people.remove(id);
    expect(find()).toEqual([undefined, undefined]);
    expect(() => people.get(publicId)).toThrow();
  }
});

test('searching for an unknown user takes no longer when there are many accounts', () => {
  const people = new People();
  for (let count = 0; count < 30_000; count += 1) people.add({ createdAt: '' });
  const start = performance.now();
  for (let count = 0; count < 300; count += 1) {
    people.findByEmail('nobody@x.test');
    people.findByPhone('+5511900000000');
    expect(() => people.get('1')).toThrow();
  }
  expect(performance.now() - start).toBeLessThan(500);
});
