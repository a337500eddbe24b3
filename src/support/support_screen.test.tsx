import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { JsonMap } from '../data/json.ts';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { Drafts } from '../session/drafts.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { SupportScreen } from './support_screen.tsx';
import { SupportTicketPage } from './ticket_page.tsx';

let root: Root;
afterEach(() => {
  root.unmount();
  sessionStorage.clear();
});

function show(backend: FakeBackend, screen: ReactNode): PageNavigator {
  const session = backend.session();
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => screen }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session, drafts: new Drafts(session) } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
  return navigator;
}

test('a ticket that is created after its page was left appears in the list', async () => {
  const created = Promise.withResolvers<JsonMap>();
  const tickets: JsonMap[] = [];
  const backend = new FakeBackend()
    .on('GET', '/support/tickets', () => ({ tickets: [...tickets] }))
    .on('POST', '/support/tickets', () => created.promise);
  const navigator = show(backend, <SupportScreen />);
  await page.getByRole('button', { name: 'Abrir chamado' }).click();
  await page.getByLabelText('Título do chamado').fill('Recarga não apareceu');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByLabelText('Como podemos ajudar?')).toHaveFocus();
  await page.getByLabelText('Como podemos ajudar?').fill('Os diamantes ainda não chegaram.');
  await page.getByRole('button', { name: 'Enviar chamado' }).click();
  await page.getByRole('button', { name: 'Voltar' }).click();
  await expect.poll(() => navigator.canPop).toBe(false);

  const ticket = { id: 't-1', subject: 'Recarga não apareceu', status: 'open' };
  tickets.push(ticket);
  created.resolve({ ticket });
  await expect.element(page.getByRole('button', { name: 'Recarga não apareceu' })).toBeVisible();
});

test('loading older messages keeps the scroll position, also on a low screen', async () => {
  await page.viewport(844, 390);
  const messages = (from: number) =>
    Array.from({ length: 9 }, (_, i) => ({ id: `${from + i}`, author: 'Ana', body: `Pergunta ${from + i}` }));
  const ticket = { id: 't-1', subject: 'Recarga não apareceu', status: 'open' };
  const backend = new FakeBackend().on('GET', '/support/tickets/:id', ({ query }) =>
    query.has('before')
      ? { ticket, messages: messages(11), hasMore: false }
      : { ticket, messages: messages(20), hasMore: true, nextBefore: '20' },
  );
  show(backend, <SupportTicketPage ticketId="t-1" />);
  const read = page.getByText('Pergunta 20');
  await expect.element(read).toBeVisible();
  const place = () => read.element().getBoundingClientRect().top;
  const before = place();
  // The test's mouse would scroll to the button first.
  (page.getByRole('button', { name: 'Mensagens anteriores' }).element() as HTMLElement).click();
  await expect.element(page.getByText('Pergunta 11')).toBeInTheDocument();
  await expect.poll(() => Math.abs(place() - before)).toBeLessThan(5);
});
