import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { Drafts } from '../../session/drafts.ts';
import { markShownOnPage } from '../../session/outcome_snack_bar.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { renderSnackBars } from '../../testing/snack_bars.ts';
import { type AgencyFields, AgencyForm } from './founding_form.ts';

let backend: FakeBackend;
let drafts: Drafts;
let known: JsonMap | null;

beforeEach(() => {
  known = null;
  backend = new FakeBackend()
    .on('GET', '/agency/applications/me', () => ({ application: known }))
    .on('POST', '/agency/applications', () => ({ application: { status: 'pending' } }));
  drafts = new Drafts(backend.session());
});
afterEach(() => sessionStorage.clear());

const plan = { name: ' Farol ', description: 'Acompanhar dez criadores.' };
const experience = {
  ...plan,
  kind: 'existing',
  platforms: 'Kwai',
  yearsOperating: '0',
  streamerCount: '12',
  references: ' https://a.test \n\nhttps://b.test/c',
};

async function open(fields: Partial<AgencyFields> = {}): Promise<AgencyForm> {
  const form = new AgencyForm(backend.api(), drafts, 'ana@orvik.test');
  await form.load();
  for (const [field, text] of Object.entries(fields)) form.edit(field as keyof AgencyFields, text);
  form.confirm(true);
  return form;
}
const sent = () => backend.sent('POST', '/agency/applications').map(({ body }) => body!);

test("a new agency sends no platforms, even if some were chosen before; an existing one includes the other platform's name", async () => {
  expect(await (await open({ ...experience, kind: 'new' })).submit()).toBe(true);
  const form = await open({ ...experience, otherPlatform: ' Nimbo ' });
  form.togglePlatform('Outra');
  form.togglePlatform('TikTok');
  expect(await form.submit()).toBe(true);
  const told = { name: 'Farol', country: 'BR', contactEmail: 'ana@orvik.test', description: plan.description };
  expect(sent()).toEqual([
    { ...told, kind: 'new', platforms: [] },
    {
      ...told,
      kind: 'existing',
      platforms: ['Kwai', 'TikTok', 'Nimbo'],
      yearsOperating: 0,
      streamerCount: 12,
      migrationPlan: '',
      references: ['https://a.test', 'https://b.test/c'],
    },
  ]);
  expect((await open()).fields.name).toBe('');
});

test.each<[Partial<AgencyFields>, keyof AgencyFields]>([
  [{ name: ' F ' }, 'name'],
  [{ description: ' dezenove caracteres' }, 'description'],
  [{ contactEmail: 'ana@orvik' }, 'contactEmail'],
  [{ platforms: 'Outra' }, 'otherPlatform'],
  [{ yearsOperating: '101' }, 'yearsOperating'],
  [{ yearsOperating: '' }, 'yearsOperating'],
  [{ streamerCount: '0' }, 'streamerCount'],
  [{ references: ' \n ' }, 'references'],
  [{ references: 'http://a.test' }, 'references'],
  [{ references: 'https://ana:key@a.test' }, 'references'],
  [{ references: 'https://a.test\n'.repeat(11) }, 'references'],
])('%j is not sent', async (wrong, field) => {
  const form = await open({ ...experience, ...wrong });
  expect(await form.submit()).toBe(false);
  expect(Object.keys(form.problems)).toEqual([field]);
  expect(sent()).toEqual([]);
});

test('an application that was sent back fills the form; after a rejection the form starts empty', async () => {
  known = { ...experience, country: 'AR', status: 'changes_requested', version: 3, references: ['https://a.test'] };
  expect((await open()).fields).toMatchObject({ name: ' Farol ', country: 'AR', references: 'https://a.test' });
  known = { ...known, status: 'rejected' };
  expect((await open()).fields).toMatchObject({ name: '', country: 'BR', contactEmail: 'ana@orvik.test' });
});

test('an application whose response was lost counts as sent only if the pending one has the same content', async () => {
  const form = await open(plan);
  backend.on('POST', '/agency/applications', ({ body }) => {
    known ??= { ...body, status: 'pending' };
    throw backend.offline();
  });
  expect(await form.submit()).toBe(true);
  expect(form.error).toBeUndefined();
  form.edit('name', 'Outra ideia');
  form.edit('description', 'Algo bem diferente de antes.');
  expect(await form.submit()).toBe(false);
  expect(form.fields.name).toBe('Outra ideia');
});

test('a refusal is shown in a snack bar while another page covers the form', async () => {
  renderSnackBars();
  let reason = 'Este nome já existe.';
  backend.on('POST', '/agency/applications', () => {
    throw backend.refuse(409, 'REFUSED', reason);
  });
  const form = await open(plan);
  const cover = markShownOnPage(form);
  expect(await form.submit()).toBe(false);
  cover();
  reason = 'Este nome não é permitido.';
  expect(await form.submit()).toBe(false);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Farol: Este nome não é permitido.');
});
