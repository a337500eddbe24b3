import type { Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { FakeChat } from '../../testing/fake_chat.ts';
import { chatLine, FakeLive, person } from '../../testing/fake_live.ts';
import { showLivePage } from '../../testing/live_page.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';

let live: FakeLive;
let root: Root;
let navigator: PageNavigator;

beforeEach(async () => {
  live = new FakeLive();
  live.events = { participants: [person('caio', 'Caio'), person('davi', 'Davi')] };
  const social = {
    supporters: [{ rank: 1, diamonds: '90', person: person('caio', 'Caio') }],
    rankingAvailability: { hourlyEnabled: false, sevenDaysEnabled: true },
  };
  const lives = ['sala', 'outra', 'velha'].map((id) => ({
    ...{ id, title: `Live ${id}`, status: id === 'velha' ? 'ended' : 'live', host: person(id, `De ${id}`) },
  }));
  live.backend
    .on('GET', '/lives/:id/social', () => social)
    .on('GET', '/lives', () => ({ lives }))
    .on('GET', '/live-rankings', () => ({
      entries: [{ rank: 1, diamonds: '70', user: person('eva', 'Eva'), svip: { level: 2 } }],
    }))
    .on('GET', '/lives/:id/users/:user/profile-card', () => ({ eligible: false }))
    .on('GET', '/lives/:id/invitation', () => ({ url: 'https://orvik.test/live/sala' }));
  ({ navigator, root } = await showLivePage(live, new FakeChat().chat));
});
afterEach(() => {
  root.unmount();
  live.controller.dispose();
  document.body.replaceChildren();
  vi.restoreAllMocks();
  Reflect.deleteProperty(window.navigator, 'share');
});

const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }).first());
const address = () => navigator.top.name;

test('choosing a person in the ranking replaces the sheet, and only the available period is offered', async () => {
  await press('Rank por horas');
  await expect.element(page.getByRole('radio')).toHaveAccessibleName('Semanal');
  await press(/Eva.*SVIP 2/);
  await expect.poll(address).toBe('/pessoa/eva');
  expect(navigator.routes.map(({ kind }) => kind)).toEqual(['page', 'page', 'page']);
});

test('all sheets close with the live', async () => {
  await press(/^Ver espectadores/);
  await expect.element(page.getByText('Davi', { exact: true })).toBeVisible();
  live.socket.say({ type: 'room', live: { status: 'ended' } });
  await expect.element(page.getByText('Davi', { exact: true })).not.toBeInTheDocument();
});

test('a report that the end of the live interrupts can still be finished and sent', async () => {
  const details = page.getByRole('textbox', { name: 'Detalhes (opcional)' });
  live.backend.on('POST', '/lives/:id/reports', () => ({}));
  await press('Mais');
  await press('Denunciar e acompanhar');
  await press('Denunciar esta live');
  await details.fill('Ele pediu');
  live.socket.say({ type: 'room', live: { status: 'ended' } });
  await expect.element(details).not.toBeInTheDocument();
  await press('Continuar a denúncia');
  live.controller.notify();
  await details.fill('Ele pediu dinheiro');
  await press('Enviar denúncia');
  await expect.element(page.getByText(/^Denúncia recebida/)).toBeVisible();
  expect(live.backend.sent('POST', '/lives/:id/reports')).toMatchObject([
    { body: { description: 'Ele pediu dinheiro' } },
  ]);
  navigator.top.close();
  await expect.element(page.getByRole('button', { name: 'Continuar a denúncia' })).not.toBeInTheDocument();
});

test("a tapped person isn't opened after the user has moved on", async () => {
  let respond!: (card: JsonMap) => void;
  live.backend.on('GET', '/lives/:id/users/:user/profile-card', () => new Promise((resolve) => (respond = resolve)));
  const asked = () => live.count('GET', '/lives/:id/users/:user/profile-card');
  await press(/^Bia/);
  await press(/^Bia/);
  await expect.poll(asked).toBe(1);
  await press('Rank por horas');
  respond({ eligible: false });
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(address()).toBe(undefined);
  navigator.top.close();

  await press(/^Bia/);
  await expect.poll(asked).toBe(2);
  respond({ eligible: false });
  await expect.poll(address).toBe('/pessoa/bia');
});

test('a moderator who taps a person in the chat gets the moderation actions for that person', async () => {
  live.socket.say({ type: 'room', moderation: { canModerate: true } });
  live.socket.say({ type: 'messages', messages: [chatLine(101, 'Oi', { user: person('davi', 'Davi') })] });
  await userEvent.click(page.getByRole('list').getByRole('button', { name: 'Davi' }).first());
  await expect.element(page.getByRole('dialog').getByRole('heading', { name: 'Davi' })).toBeVisible();
  expect(navigator.routes.length).toBe(3);
});

test('the card of a member is replaced by the page that was chosen on it, and closes with the live', async () => {
  const svip = { level: 2, expiresAt: new Date(Date.now() + 60_000).toISOString() };
  const member = { eligible: true, svip, user: person('bia', 'Bia'), viewer: { canReport: true } };
  live.backend.on('GET', '/lives/:id/users/:user/profile-card', () => member);
  live.backend.on('GET', '/lives/:id/users/:user/profile-card/gifts', () => ({}));
  const card = page.getByTestId('svip-live-profile-card');
  await press(/^Bia/);
  await expect.element(card.getByRole('heading', { name: 'Bia' })).toBeVisible();
  live.backend.on('GET', '/lives/:id/users/:user/profile-card', () => ({ eligible: false }));
  document.dispatchEvent(new Event('visibilitychange'));
  await userEvent.click(card.getByRole('button', { name: 'Ver perfil' }));
  await expect.poll(address).toBe('/pessoa/bia');
  navigator.pop();

  live.backend.on('GET', '/lives/:id/users/:user/profile-card', () => member);
  await press(/^Bia/);
  await userEvent.click(card.getByRole('button', { name: 'Mais opções' }));
  await userEvent.click(page.getByRole('button', { name: 'Denunciar', exact: true }));
  live.socket.say({ type: 'room', live: { status: 'ended' } });
  await expect.poll(() => navigator.routes.map(({ kind }) => kind)).toEqual(['page', 'page']);
});

test('only running lives are listed, and the chosen one replaces this one', async () => {
  await press('Explorar');
  await expect.element(page.getByText('Live outra')).toBeVisible();
  expect(document.querySelectorAll('[role=dialog] li').length).toBe(1);
  await press(/Live outra/);
  await expect.poll(() => navigator.routes.map(({ name }) => name)).toEqual(['/', '/live/outra']);
});

test.each<{ way: string; label: string; refusal?: string; says: string; copies: number }>([
  { way: 'a browser without a share sheet copies', label: 'Copiar link', says: 'Convite da live copiado.', copies: 1 },
  { way: 'the share sheet takes the link', label: 'Compartilhar', says: 'Convite da live compartilhado.', copies: 0 },
  {
    way: 'a share sheet that the browser keeps closed makes it copy',
    ...{ label: 'Compartilhar', refusal: 'NotAllowedError', says: 'Convite da live copiado.', copies: 1 },
  },
])('the invitation: $way', async ({ label, refusal, says, copies }) => {
  const write = vi.spyOn(window.navigator.clipboard, 'writeText').mockResolvedValue();
  const share = vi.fn(async () => {
    if (refusal) throw new DOMException('', refusal);
  });
  if (label === 'Compartilhar') Object.defineProperty(window.navigator, 'share', { value: share, configurable: true });
  await press('Enviar');
  await userEvent.click(page.getByRole('dialog').getByRole('button', { name: label }));
  await expect.element(page.getByText(says)).toBeVisible();
  expect(write.mock.calls).toEqual(copies ? [['https://orvik.test/live/sala']] : []);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
