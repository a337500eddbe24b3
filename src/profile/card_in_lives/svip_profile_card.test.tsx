/*
 * Drives the card in a real browser against a fake back-end and checks what a user would see.
 * `beforeEach` installs the routes, `show` builds a controller from a response and mounts the card
 * in a navigator, and `press` and `says` act on the page and wait for its texts. The variables
 * `root`, `navigator` and `card` are shared and set by `show`, so a test has to call it before it
 * touches them, and `afterEach` relies on it too. A test changes the back-end's answer by
 * registering the same route again.
 */
import { ThemeProvider } from '@mui/material/styles';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { hour } from '../../../contract/durations.ts';
import type { JsonMap } from '../../data/json.ts';
import { AppScope, type AppScopes } from '../../scopes.tsx';
import { FakeChat } from '../../testing/fake_chat.ts';
import { orvikTheme } from '../../theme.ts';
import { NavigatorView, PageNavigator } from '../../toolkit/navigator.tsx';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { LiveProfileCardController } from './live_profile_card_controller.ts';
import { SvipProfileCard } from './svip_profile_card.tsx';

const path = '/lives/sala/users/bia/profile-card';
const inAnHour = new Date(Date.now() + hour).toISOString();
/**
 * The odd values are deliberate input for the first test: `online` is active but ended in 2020, so
 * the user counts as offline, the city is blank, so only the country is left, and one of the two
 * badges has expired. The registration country is absent.
 */
const response = {
  eligible: true,
  svip: { level: 12, expiresAt: inAnHour, benefits: { title: true } },
  user: { displayName: 'Bia', publicId: '77' },
  viewer: { canFollow: true, canMessage: true, canReport: true },
  online: { active: true, expiresAt: '2020-01-01T00:00:00Z' },
  residence: { city: '  ', countryCode: 'PT' },
  stats: { followers: '1234567' },
  badges: {
    displayed: [
      { name: 'Velha', expiresAt: '2020-01-01T00:00:00Z' },
      { name: 'Nova', expiresAt: inAnHour },
    ],
  },
};

let fake: FakeChat;
let root: Root;
let navigator: PageNavigator;
let card: LiveProfileCardController;
/**
 * These spies outlive a single test, so their calls are cleared before each one. Otherwise
 * `toHaveBeenCalledOnce` would count earlier tests.
 */
const exits = { onOpenConversation: vi.fn(), onOpenProfile: vi.fn(), onEditCard: vi.fn() };

beforeEach(async () => {
  vi.clearAllMocks();
  fake = new FakeChat();
  // The collections differ in length, 60 sent and 4 received, which the last test needs. Without
  // `hasMore` in the answer, the controller takes the first page for the last.
  fake.backend
    .on('GET', path, () => response)
    .on('GET', `${path}/gifts`, ({ query }) => ({
      items: Array.from({ length: query.get('direction') === 'sent' ? 60 : 4 }, (_, id) => ({
        gift: { id, name: `Presente ${id}` },
        count: id,
      })),
    }));
  await fake.connect();
});
// Unmounting comes first, so that the effects of the card are cleaned up before its controller is
// disposed.
afterEach(() => {
  root.unmount();
  card.dispose();
  fake.chat.dispose();
  document.body.replaceChildren();
});

/**
 * `changes` replace whole top-level fields, so a partial `svip` has to repeat the rest. They reach
 * only the first response: a refresh gets what the route answers.
 */
async function show(changes: JsonMap = {}): Promise<void> {
  const place = { api: fake.session.api, liveId: 'sala', targetId: 'bia', isActive: () => true };
  card = new LiveProfileCardController(place, { ...response, ...changes });
  navigator = new PageNavigator({
    generate: (name) => ({ name, render: () => <SvipProfileCard controller={card} {...exits} /> }),
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  const scopes = { session: fake.session, member: new ValueNotifier({ chat: fake.chat }) };
  root.render(
    <AppScope value={scopes as unknown as AppScopes}>
      <ThemeProvider theme={orvikTheme}>
        <div style={{ height: '100vh' }}>
          <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
        </div>
      </ThemeProvider>
    </AppScope>,
  );
  await expect.element(page.getByTestId('svip-live-profile-card')).toBeVisible();
}

/**
 * The match is exact because "Bloquear" would otherwise also find "Bloquear pessoa".
 */
const press = (name: string) => userEvent.click(page.getByRole('button', { name, exact: true }));
const says = (text: string) => expect.element(page.getByText(text, { exact: true })).toBeVisible();

test("the card uses the back-end's clock and hides empty values", async () => {
  await show({ bio: ' \n ' });
  for (const text of ['Offline', 'País não informado', 'Portugal', '1.234.567', 'Nova']) await says(text);
  await expect.element(page.getByText('Velha')).not.toBeInTheDocument();
  const art = page.getByTestId('svip-card-art').element();
  // Level 12 wears the art of level 10. Either width of the picture will do.
  expect(getComputedStyle(art, '::before').borderImageSource).toMatch(/svip-10(-narrow)?\.png/);
});

test('the card closes when the membership expires, even without the back-end', async () => {
  // This request never settles, so only the timer for `memberUntil` can close the card.
  fake.backend.on('GET', path, () => new Promise(() => {}));
  await show({ svip: { ...response.svip, expiresAt: new Date(Date.now() + 1_500).toISOString() } });
  await says('Perfil SVIP');
  await says('Este card SVIP não está disponível.');
  // No request has failed, so the notice offers the profile and not another try.
  await press('Ver perfil');
  expect(exits.onOpenProfile).toHaveBeenCalledOnce();
});

test("the message button opens the conversation, or shows why it can't", async () => {
  await show();
  fake.backend.on('POST', '/chat/conversations', () => {
    throw fake.backend.refuse(503, 'BUSY', 'Banco de dados fora do ar.');
  });
  await press('Mensagem');
  // For a 503 the general text is expected in place of the server's message, while the 409 in the
  // report test shows the server's own words.
  await says('Não foi possível concluir a solicitação.');
  await press('Entendi');
  fake.backend.on('POST', '/chat/conversations', () => ({ conversation: { id: 'c1' } }));
  await press('Mensagem');
  await expect.poll(() => exits.onOpenConversation.mock.calls).toEqual([['c1']]);
});

test('a user is blocked only after the confirmation; then the card shows the allowed actions', async () => {
  await show();
  fake.backend.on('POST', '/chat/blocks/bia', () => ({}));
  // Without any permission in `viewer`, the message button is disabled, but only if the card is
  // refreshed after the block.
  fake.backend.on('GET', path, () => ({ ...response, viewer: {} }));
  for (const choice of ['Cancelar', 'Bloquear']) {
    await press('Mais opções');
    await press('Bloquear pessoa');
    await press(choice);
  }
  await expect.element(page.getByRole('button', { name: 'Mensagem' })).toBeDisabled();
  // Two rounds through the menu but one request: cancelling sent nothing.
  expect(fake.backend.sent('POST', '/chat/blocks/bia').map(({ body }) => body)).toEqual([{ blocked: true }]);
});

test('a report keeps its text when it is refused or the card closes, and is confirmed when it was accepted', async () => {
  await show();
  fake.backend.on('POST', '/lives/sala/reports', () => {
    throw fake.backend.refuse(409, 'NO', 'Tente mais tarde.');
  });
  await press('Mais opções');
  await press('Denunciar');
  await userEvent.selectOptions(page.getByLabelText('Motivo'), 'spam');
  await userEvent.fill(page.getByLabelText('Descrição'), ' Vende seguidores \n');
  await press('Enviar denúncia');
  await says('Tente mais tarde.');
  fake.backend.on('GET', path, () => ({ eligible: false }));
  // Refreshes by hand, because the next regular refresh could be 25 seconds away.
  await card.refresh();
  await says('Este card SVIP não está disponível.');
  fake.backend.on('POST', '/lives/sala/reports', () => ({}));
  // Nothing is typed again, so the second request proves that the form kept its category and text.
  // Both bodies also lack the spaces and the line break around the description.
  await press('Enviar denúncia');
  await says('Denúncia recebida. Acompanhe em Perfil → Minhas denúncias.');
  const report = { targetId: 'bia', category: 'spam', description: 'Vende seguidores' };
  expect(fake.backend.sent('POST', '/lives/sala/reports').map(({ body }) => body)).toEqual([report, report]);
});

test('on a phone in landscape, the description of a report is visible above the keyboard', async () => {
  await page.viewport(844, 340);
  await show();
  await press('Mais opções');
  await press('Denunciar');
  const { style } = document.documentElement;
  // Stands in for a keyboard: of the 340 pixels in height, 140 remain above it.
  style.setProperty('--keyboard-inset', '200px');
  const field = page.getByLabelText('Descrição').element();
  field.scrollIntoView({ block: 'nearest' });
  const { x, y, height } = field.getBoundingClientRect();
  // Finds the topmost element at that point, so a field that is covered or outside the viewport
  // fails here.
  expect(document.elementFromPoint(x + 10, y + height / 2)).toBe(field);
  style.removeProperty('--keyboard-inset');
  await page.viewport(390, 844);
});

test.each([
  ['somebody isn’t blocked', '/chat/blocks/bia', ['Bloquear pessoa', 'Bloquear']],
  ['a report didn’t arrive', '/lives/sala/reports', ['Denunciar', 'Enviar denúncia']],
])('a snack bar says that %s after the card was closed', async (_, path, steps) => {
  await show();
  // Keeps the request open until the card is gone, and only then lets it fail.
  const response = Promise.withResolvers<JsonMap>();
  fake.backend.on('POST', path, () => response.promise);
  for (const step of ['Mais opções', ...steps]) await press(step);
  navigator.restart([{ name: 'elsewhere' }]);
  card.dispose();
  // The path makes the text different in each case, so a snack bar left from the other one can't
  // match.
  response.reject(fake.backend.refuse(409, 'NO', `Tente mais tarde: ${path}`));
  await says(`Tente mais tarde: ${path}`);
});

test("the card doesn't jump when the other collection is shorter", async () => {
  await show();
  await card.loadGifts();
  const scroller = page.getByTestId('svip-card-scroll').element();
  await expect.poll(() => scroller.scrollHeight).toBeGreaterThan(2_000);
  const chips = page.getByTestId('profile-card-received');
  chips.element().scrollIntoView({ block: 'start' });
  const before = scroller.scrollTop;
  // Dispatched directly, because a click by `userEvent` could scroll the chip into view and so
  // change the position under test.
  chips.element().dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await expect.poll(() => document.querySelectorAll('[title^="Presente "]').length).toBe(4);
  expect(scroller.scrollTop).toBe(before);
  // Back at the top, the content may shrink to the height of the 4 gifts.
  scroller.scrollTop = 0;
  await expect.poll(() => scroller.scrollHeight).toBeLessThan(1_500);
});
