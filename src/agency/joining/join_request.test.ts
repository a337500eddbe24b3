import { afterEach, expect, test } from 'vitest';
import { Drafts } from '../../session/drafts.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { AgencyJoin } from './join_request.ts';

afterEach(() => sessionStorage.clear());

test('finds an agency by its digits, sends the code from the response, and clears the agency when the code changes', async () => {
  const backend = new FakeBackend()
    .on('GET', '/agency/directory/:code', () => ({ agency: { name: 'Farol', code: 1234, recruiting: true } }))
    .on('POST', '/agency/membership', () => ({}));
  const join = new AgencyJoin(backend.api(), new Drafts(backend.session()));
  join.editCode('12a3');
  await join.search();
  expect(join.error).toBe('Informe o código recebido da agência.');
  join.editCode(`01 ${'2'.repeat(20)}`);
  await join.search();
  expect(backend.requests.map(({ path }) => path)).toEqual([`/agency/directory/01${'2'.repeat(16)}`]);

  join.edit('message', ' Olá! ');
  join.edit('whatsapp', '+55');
  expect(await join.join()).toBe(false);
  join.edit('message', ' Canto. ');
  expect(await join.join()).toBe(true);
  expect(backend.requests.at(-1)!.body).toEqual({ code: 1234, message: 'Canto.', whatsapp: '+55' });
  join.editCode('1234');
  expect(join.agency).toBeUndefined();
});

test('a request whose response was lost counts as sent if it is pending at the same agency', async () => {
  for (const [code, arrived] of [
    ['1234', true],
    ['5678', false],
  ] as const) {
    const backend = new FakeBackend()
      .on('GET', '/agency/directory/:code', () => ({ agency: { name: 'Farol', code: 1234, recruiting: true } }))
      .on('GET', '/agency/membership', () => ({ current: { status: 'pending', agency: { code } } }))
      .on('POST', '/agency/membership', () => {
        throw backend.offline();
      });
    const join = new AgencyJoin(backend.api(), new Drafts(backend.session()));
    join.editCode('1234');
    await join.search();
    join.edit('message', 'Canto.');
    join.edit('whatsapp', '+55');
    expect(await join.join()).toBe(arrived);
  }
});

test("a draft that the next user has started survives the response to the previous user's request", async () => {
  const response = Promise.withResolvers<object>();
  const backend = new FakeBackend()
    .on('GET', '/agency/directory/:code', () => ({ agency: { name: 'Farol', code: 1234, recruiting: true } }))
    .on('POST', '/agency/membership', () => response.promise);
  const drafts = new Drafts(backend.session());
  const join = new AgencyJoin(backend.api(), drafts);
  join.editCode('1234');
  await join.search();
  join.edit('message', 'Canto.');
  join.edit('whatsapp', '+55');
  const joining = join.join();
  drafts.delete('agency.join');
  const next = new AgencyJoin(backend.api(), drafts);
  next.editCode('5678');
  response.resolve({});
  await joining;
  expect(next.fields.code).toBe('5678');
});
