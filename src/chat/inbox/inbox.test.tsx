import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { OrvikAppState } from '../../app_state.ts';
import type { JsonMap } from '../../data/json.ts';
import { AppScope } from '../../scopes.tsx';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { everythingAllowed } from '../../testing/fake_chat.ts';
import { NavigatorView } from '../../toolkit/navigator.tsx';
import { pause } from '../../toolkit/pause.ts';
import { ignoreStrayTaps } from '../../toolkit/stray_taps.ts';
import { ChatConversationPage } from '../conversation/chat_conversation_page.tsx';
import { ConversationController } from '../conversation/conversation_controller.ts';
import { unconfirmedGifts } from '../unsent_message.ts';

let backend: FakeBackend;
let state: OrvikAppState;
let root: Root;
let settings: JsonMap;
let stored: JsonMap[];
let frames: JsonMap;

const bia = { id: 'bia', displayName: 'Bia' };
/** The address of the picture is invalid, which must not break the list. */
const news = { id: 'news', name: 'Orvik Live', avatarUrl: 'http://' };
const request = { id: 'c1', user: bia, requestStatus: 'pending', requestDirection: 'incoming' };
const line = (id: number, more: JsonMap = {}) => ({
  id: `${id}`,
  conversationId: 'c1',
  text: `linha ${id}`,
  sender: bia,
  ...more,
});

/** One of two pages with 30 messages each. */
const newsPage = (first: number) => ({
  messages: Array.from({ length: 30 }, (_, i) => ({ id: first + i, title: `aviso ${first + i}.` })),
  hasMore: first > 1,
});

beforeEach(async () => {
  settings = everythingAllowed;
  frames = {};
  await page.viewport(1200, 800);
});
afterEach(() => {
  root.unmount();
  state.dispose();
  document.body.replaceChildren();
});

async function open(conversation: JsonMap, messages: JsonMap[] = []): Promise<void> {
  stored = messages;
  backend = new FakeBackend()
    .on('GET', '/official/channels', () => ({ channels: [news] }))
    .on('GET', '/official/channels/:id/messages', ({ query }) => newsPage(query.has('before') ? 1 : 31))
    .on('GET', '/chat/settings', () => {
      if (settings.refused) throw backend.refuse(503);
      return { settings };
    })
    .on('GET', '/users/frames', () => ({ frames }))
    .on('GET', '/users/search', () => ({ users: [{ id: 'ana', displayName: 'Ana' }] }))
    .on('GET', '/chat/conversations', () => ({ conversations: [conversation] }))
    .on('GET', '/chat/conversations/:id', () => ({ conversation }))
    .on('GET', '/chat/conversations/:id/messages', ({ query }) => {
      const { after = 0, before = Number.POSITIVE_INFINITY } = Object.fromEntries(query);
      const asked = stored.filter(({ id }) => Number(id) > Number(after) && Number(id) < Number(before));
      return { messages: asked.slice(-50), hasMore: asked.length > 50 };
    });
  state = new OrvikAppState(backend.session());
  await state.prepareMember();
  state.navigator.restart([{ name: '/' }]);
  void state.navigator.push({ name: '/conversa/c1', render: () => <ChatConversationPage conversationId="c1" /> });
  const place = document.body.appendChild(document.createElement('div'));
  place.style.height = '100vh';
  root = createRoot(place);
  root.render(
    <AppScope value={state}>
      <NavigatorView navigator={state.navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
}

test('an open conversation says when chats are disabled', async () => {
  settings = { enabled: false };
  await open(request);
  await expect.element(page.getByRole('heading', { name: 'Temporariamente indisponível' })).toBeVisible();
});

test('a failed refresh beside a conversation offers a retry, and does not say that chats are disabled', async () => {
  settings = { refused: true };
  await open(request);
  await expect.element(page.getByRole('heading', { name: 'Vamos tentar de novo?' })).toBeVisible();
  expect(page.getByRole('button', { name: 'Encontrar pessoas' }).query()).toBeNull();
  settings = everythingAllowed;
  await page.getByRole('button', { name: 'Atualizar' }).click();
  await expect.element(page.getByRole('region', { name: 'Bia' })).toBeVisible();
});

test('a declined request stays in the list of requests and can still be accepted', async () => {
  await open({ ...request, requestStatus: 'declined', lastMessage: line(1) });
  await expect.element(page.getByRole('button', { name: 'Solicitações', exact: true, pressed: true })).toBeVisible();
  await expect.element(page.getByRole('button', { name: /^Bia.*Solicitação recusada/ })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Aceitar' })).toBeEnabled();
  expect(page.getByRole('button', { name: 'Recusar' }).query()).toBeNull();
});

test('after scrolling up, a button shows that there are new messages and scrolls to them', async () => {
  await open(
    { id: 'c1', user: bia },
    Array.from({ length: 40 }, (_, i) => line(i + 1)),
  );
  const newest = page.getByText('linha 40', { exact: true });
  await expect.element(newest).toBeInViewport();
  const list = document.querySelector('[role=log]')!.parentElement!;
  list.scrollTop = 0;
  const news = page.getByRole('button', { name: 'Novas mensagens' });
  await expect.element(newest).not.toBeInViewport();
  expect(news.query()).toBeNull();
  stored = [...stored, line(41)];
  await state.member.value!.chat.refresh();
  await news.click();
  await expect.element(page.getByText('linha 41')).toBeInViewport();
  await expect.poll(() => news.query()).toBeNull();
});

test('SVIP members have bubbles with a coloured border, and their own emojis', async () => {
  const later = new Date(Date.now() + 60_000).toISOString();
  const benefits = { privateBubble: true, chatEmoji: true };
  const svip = { expiresAt: later, styleExpiresAt: later, level: 3, styleLevel: 3, benefits };
  frames = { me: { id: 'essential', svip } };
  await open({ id: 'c1', user: bia }, [line(1), line(2, { sender: { id: 'me' } })]);
  const field = page.getByRole('textbox', { name: 'Escreva uma mensagem' });
  await field.fill('Oi');
  const choose = async (sign: string) => {
    await page.getByRole('button', { name: 'Emojis exclusivos' }).click();
    await page.getByRole('menuitem', { name: sign }).click();
    // The closing menu would be found beside the next one.
    await expect.poll(() => page.getByRole('menuitem').elements()).toEqual([]);
  };
  await choose('♛');
  await expect.element(field).toHaveValue('Oi♛');
  await expect.element(field).toHaveFocus();
  const rim = (id: number) =>
    getComputedStyle(document.querySelector(`[data-message="${id}"] > div`)!).backgroundImage.includes('gradient');
  expect([rim(1), rim(2)]).toEqual([false, true]);

  await field.fill('a'.repeat(4_000));
  await choose('✦');
  await expect.element(field).toHaveValue('a'.repeat(4_000));
});

test('a chosen reply is still there after many pages have covered the conversation', async () => {
  await open({ id: 'c1', user: bia }, [line(1)]);
  await page.getByRole('button', { name: 'Ações da mensagem' }).click();
  await page.getByRole('menuitem', { name: 'Responder' }).click();
  const { navigator } = state;
  for (let i = 0; i < 7; i++) void navigator.push({ name: `/${i}`, transition: 'none', render: () => `page ${i}` });
  await expect.element(page.getByText('page 6')).toBeVisible();
  for (let i = 0; i < 7; i++) navigator.pop();
  await expect.element(page.getByRole('button', { name: 'Cancelar resposta' })).toBeVisible();
});

test('after an unconfirmed gift has arrived, the list shows the last message again', async () => {
  const conversation: JsonMap = { id: 'c2', user: bia };
  await open(conversation);
  state.navigator.restart([{ name: '/mensagens' }]);
  const { chat } = state.member.value!;
  unconfirmedGifts(chat).store('conversa/c2', JSON.stringify({ type: 'gift', clientMessageId: 'g' }));
  await expect.element(page.getByText('Envio não confirmado')).toBeVisible();
  stored = [line(1, { clientMessageId: 'g' }), line(2)];
  conversation.lastMessage = line(2);
  await chat.refresh();
  await expect.element(page.getByRole('button', { name: /^Bia.*linha 2/ })).toBeVisible();
});

test('an open menu stays below its button when the phone is rotated and the list appears beside the conversation', async () => {
  await page.viewport(390, 844);
  await open({ id: 'c1', user: bia });
  const options = page.getByRole('button', { name: 'Opções da conversa' });
  await options.click();
  const button = options.element();
  const menu = page.getByRole('menu').element();
  await page.viewport(844, 390);
  await expect.poll(() => document.querySelector('[type=search]')).not.toBeNull();
  const distance = () => menu.getBoundingClientRect().top - button.getBoundingClientRect().bottom;
  await expect.poll(distance).toBeGreaterThan(0);
});

test('the list keeps the chosen tab when a channel opens beside it', async () => {
  await open(request);
  await expect.element(page.getByRole('button', { name: 'Solicitações · 1' })).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('button', { name: 'Conversas' }).click();
  await page.getByRole('button', { name: 'Orvik Live' }).click();
  await expect.element(page.getByText('Este canal não recebe respostas.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Conversas' })).toHaveAttribute('aria-pressed', 'true');
});

test('pressing a quote twice scrolls to its message, two pages back', async () => {
  const messages = Array.from({ length: 130 }, (_, i) => line(i + 1));
  messages[129] = line(130, { replyTo: line(5) });
  await open({ id: 'c1', user: bia }, messages);
  // Screen readers read the quoted text too.
  await page.getByRole('button', { name: 'Bia linha 5 Ver mensagem original' }).dblClick();
  await vi.waitFor(() => expect(document.querySelector('[data-message="5"][data-highlighted]')).not.toBeNull());
  await expect.element(document.querySelector<HTMLElement>('[data-message="5"]')!).toBeInViewport();
  expect(document.querySelector('[role=alert]')).toBeNull();
});

test('a channel that is open beside the list is still there after many other pages', async () => {
  await open(request);
  state.navigator.restart([{ name: '/mensagens' }]);
  await page.getByRole('button', { name: 'Orvik Live' }).click();
  const channel = page.getByText('Este canal não recebe respostas.');
  await expect.element(channel).toBeVisible();
  const { navigator } = state;
  for (let i = 0; i < 8; i++) void navigator.push({ name: `/${i}`, transition: 'none', render: () => `page ${i}` });
  await expect.poll(() => channel.query()).toBeNull();
  while (navigator.top.name !== '/mensagens') navigator.pop();
  await expect.element(channel).toBeVisible();
});

test('loading older messages of a channel keeps the scroll position', async () => {
  await open(request);
  await page.getByRole('button', { name: 'Conversas' }).click();
  await page.getByRole('button', { name: 'Orvik Live' }).click();
  await expect.element(page.getByText('aviso 60.')).toBeInViewport();
  await page.getByRole('button', { name: 'Carregar anteriores' }).click();
  await expect.element(page.getByText('aviso 30.')).toBeInTheDocument();
  await expect.element(page.getByText('aviso 31.')).toBeInViewport();
});

test('after many other pages, Back shows the same search, tab and scroll position', async () => {
  await open(
    { id: 'c1', user: bia },
    Array.from({ length: 40 }, (_, i) => line(i + 1)),
  );
  const oldest = page.getByText('linha 1', { exact: true });
  await expect.element(page.getByText('linha 40', { exact: true })).toBeInViewport();
  document.querySelector('[role=log]')!.parentElement!.scrollTop = 0;
  await expect.element(oldest).toBeInViewport();

  const { navigator } = state;
  void navigator.open('/mensagens');
  const list = page.getByRole('searchbox', { name: 'Buscar conversa' });
  await list.fill('Bi');
  await page.getByRole('button', { name: /^Solicitações/ }).click();
  void navigator.open('/buscar');
  const people = page.getByRole('searchbox', { name: 'Nome ou ID' });
  await people.fill('ana');
  const found = page.getByRole('button', { name: /^Ana/ });
  await expect.element(found).toBeVisible();

  for (let count = 0; count < 8; count++) void navigator.push({ name: `/${count}`, render: () => 'other' });
  // Only the conversation stays mounted, with the list beside it.
  await expect.poll(() => document.querySelectorAll('[type=search]').length).toBe(1);
  while (navigator.top.name !== '/buscar') navigator.pop();
  await expect.element(people).toHaveValue('ana');
  await expect.element(found).toBeVisible();
  navigator.pop();
  await expect.element(list).toHaveValue('Bi');
  await expect.element(page.getByRole('button', { name: /^Solicitações/, pressed: true })).toBeVisible();
  navigator.pop();
  await expect.element(oldest).toBeInViewport();
});

test('the list shows that a gift is being sent from the conversation over it, and then that it is unconfirmed', async () => {
  await open({ id: 'c3', user: bia, requestStatus: 'accepted', canSendMessage: true, lastMessage: line(1) });
  state.navigator.restart([{ name: '/mensagens' }]);
  await expect.element(page.getByRole('button', { name: /^Bia.*linha 1/ })).toBeVisible();
  const { chat } = state.member.value!;
  // Without these, polling and failed sockets would update the list.
  vi.spyOn(chat, 'refresh').mockResolvedValue();
  vi.spyOn(chat, 'socketLost').mockReturnValue();
  const response = Promise.withResolvers<never>();
  backend.on('POST', '/chat/conversations/:id/messages', () => response.promise);
  const gifts = unconfirmedGifts(chat);
  const conversation = new ConversationController(chat, 'c3', {
    readUnconfirmed: () => gifts.read('conversa/c3'),
    keepUnconfirmed: (message) => gifts.store('conversa/c3', JSON.stringify(message)),
    forgetUnconfirmed: () => gifts.delete('conversa/c3'),
    arrived: () => {},
  });
  await expect.poll(() => conversation.canSendMedia).toBe(true);
  void conversation.outbox.send({ type: 'gift', clientMessageId: 'g' });
  await expect.element(page.getByRole('button', { name: /^Bia.*Enviando…/ })).toBeVisible();
  response.reject(backend.offline());
  await expect.element(page.getByRole('button', { name: /^Bia.*Envio não confirmado/ })).toBeVisible();
  conversation.dispose();
  gifts.delete('conversa/c3');
});

test.each([
  ['start a recording', '', 'Gravar mensagem de voz'],
  ['send an unfinished message', 'Você vem', 'Enviar mensagem'],
])("on a phone, a further tap where a gift was sent doesn't %s", async (_, draft, name) => {
  ignoreStrayTaps();
  await page.viewport(390, 844);
  await open({ id: 'c1', user: bia, requestStatus: 'accepted', canSendMessage: true });
  const messages = '/chat/conversations/:id/messages';
  backend
    .on('GET', '/chat/gifts', () => ({
      gifts: [{ id: 'rose', name: 'Rosa', revision: 1, diamonds: '10' }],
      wallet: { balance: '100' },
    }))
    .on('GET', '/wallet/inventory', () => ({ gifts: [] }))
    .on('POST', messages, () => ({}));
  const capture = vi.spyOn(navigator.mediaDevices, 'getUserMedia');
  const begun = () => capture.mock.calls.length + backend.sent('POST', messages).length;
  await page.getByRole('textbox', { name: 'Escreva uma mensagem' }).fill(draft);
  const below = page.getByRole('button', { name });
  await expect.element(below).toBeEnabled();
  const { left, top } = below.element().getBoundingClientRect();
  await page.getByRole('button', { name: 'Enviar presente' }).click();
  await page.getByRole('button', { name: /^Rosa/ }).click();
  const send = page.getByRole('button', { name: /^Enviar ·/ });
  await expect.element(send).toBeVisible();
  const place = send.element().getBoundingClientRect();
  const now = performance.now();
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now);
  await send.click({ position: { x: left + 10 - place.left, y: Math.min(top + 10 - place.top, place.height - 5) } });
  // Later than a double tap.
  await pause(600);
  await below.click();
  await pause(100);
  expect(begun()).toBe(1);
  clock.mockReturnValue(now + 2_500);
  await below.click();
  await expect.poll(begun).toBe(2);
  vi.restoreAllMocks();
});
