import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { Drafts } from '../../session/drafts.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { Material } from '../../widgets/lazy_page.tsx';
import { AgencyWorkspace } from './agency_workspace.tsx';

const membership = { name: 'Farol', agency_id: 'a-1' };
const invitation = { id: 'i-1', agency_name: 'Maré', message: 'Venha', version: '7' };

let root: Root;
let backend: FakeBackend;
let work: JsonMap;
beforeEach(() => {
  work = {};
  backend = new FakeBackend().on('GET', '/agency/my-work', () => work);
});
afterEach(() => {
  root.unmount();
  document.body.replaceChildren();
  sessionStorage.clear();
});

async function show(section?: string) {
  const session = backend.session();
  const navigator = new PageNavigator({
    generate: (name) => ({ name, transition: 'none', render: () => (name === '/' ? null : <AgencyWorkspace />) }),
  });
  const place = document.body.appendChild(document.createElement('div'));
  place.style.height = '400px';
  root = createRoot(place);
  root.render(
    <AppScope value={{ session, drafts: new Drafts(session) } as AppScopes}>
      <Material>
        <NavigatorView navigator={navigator} unnamedFrame={Material} renderFailure={() => 'broken'} />
      </Material>
    </AppScope>,
  );
  void navigator.open('/agencia/jornada', section);
  await expect.poll(titles).not.toEqual([]);
}
const titles = () => [...document.querySelectorAll('h2')].map((title) => title.textContent);
const button = (name: string) => page.getByRole('button', { name, exact: true });

test.each<[string, JsonMap, string[]]>([
  ['a user without an agency', {}, ['Seu próximo capítulo']],
  ['an invited user', { invitations: [invitation] }, ['Convite · Maré']],
  ['an owner', { access: { name: 'Farol' }, membership: null }, ['Portal de gestão']],
  ['a new member', { membership }, ['Um plano para começar', 'Farol · este mês']],
  ['a member with a goal', { membership, progress: {} }, ['Seu plano de evolução', 'Farol · este mês']],
])('shows the right cards to %s', async (_, response, cards) => {
  work = response;
  await show();
  expect(titles()).toEqual(cards);
});

test('only open appointments have buttons; incomplete measurements are shown as partial', async () => {
  const item = (status: string, can_respond?: boolean) => ({ id: status, title: status, status, can_respond });
  work = {
    membership,
    performance: { seconds: 119, measurementComplete: false },
    agenda: [item('pending'), item('accepted', false), item('declined')],
  };
  await show();
  await expect.element(page.getByText('1 min verificado')).toBeVisible();
  await expect.element(page.getByText(/Medição parcial: 0 live/)).toBeVisible();
  const names = [...document.querySelectorAll('li button')].map(({ textContent }) => textContent);
  expect(names).toEqual(['Aceitar', 'Recusar']);
});

test('an invitation is accepted only after the consent', async () => {
  work = { invitations: [invitation] };
  backend.on('POST', '/agency/invitations/:id/respond', () => {
    work = { membership };
    return {};
  });
  await show();
  await button('Conhecer e aceitar').click();
  await button('Agora não').click();
  await expect.element(button('Agora não')).not.toBeInTheDocument();
  await button('Conhecer e aceitar').click();
  await button('Concordar e entrar').click();
  await expect.poll(titles).toContain('Farol · este mês');
  // The focus stays in the list after the invitation has disappeared.
  await expect.poll(() => document.activeElement?.closest('[tabindex="0"]')).not.toBeNull();
  const sent = backend.sent('POST', '/agency/invitations/i-1/respond').map(({ body }) => body);
  expect(sent).toEqual([{ decision: 'accept', version: '7', consent: true }]);
});

test('a notification about an appointment scrolls to the appointments as soon as there are any', async () => {
  work = { membership, goals: Array.from({ length: 12 }, () => ({ period: '2026-05-01' })) };
  await show('agenda');
  const list = document.querySelector('[tabindex="0"]')!;
  expect(list.scrollTop).toBe(0);
  const agenda = Array.from({ length: 12 }, (_, id) => ({ id, title: `Conversa ${id}`, status: 'declined' }));
  work = { ...work, agenda };
  await button('Atualizar').click();
  await expect.poll(() => list.scrollTop).toBeGreaterThan(100);
  const top = (element: Element) => Math.round(element.getBoundingClientRect().top);
  await expect.poll(() => top(document.querySelector('[data-section="agenda"]')!)).toBe(top(list));
  list.scrollTop = 0;
  await button('Atualizar').click();
  await expect.poll(() => backend.sent('GET', '/agency/my-work').length).toBe(3);
  expect(list.scrollTop).toBe(0);
});
