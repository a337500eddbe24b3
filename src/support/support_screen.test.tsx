import { createRoot, type Root } from 'react-dom/client';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { JsonMap } from '../data/json.ts';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { Drafts } from '../session/drafts.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { SupportScreen } from './support_screen.tsx';

let root: Root;
afterEach(() => {
  root.unmount();
  sessionStorage.clear();
});

test('a ticket that is on its way when its page is left appears in the list', async () => {
  const created = Promise.withResolvers<JsonMap>();
  const tickets: JsonMap[] = [];
  const backend = new FakeBackend()
    .on('GET', '/support/tickets', () => ({ tickets: [...tickets] }))
    .on('POST', '/support/tickets', () => created.promise);
  const session = backend.session();
  const navigator = new PageNavigator({ generate: (name) => ({ name, render: () => <SupportScreen /> }) });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  root.render(
    <AppScope value={{ session, drafts: new Drafts(session) } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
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
