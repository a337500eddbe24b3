/*
 * Tests the events and chests around a live on a rendered page with a fake backend. Before each
 * test the backend gets one festival, one "PK stars" contest, one open chest and one promotion for
 * another live. The tests press buttons by their accessible names, then check the page, the
 * navigator's routes or the number of requests. Intervals are faked and move only when a test
 * advances them, while `Date` and `setTimeout` run in real time.
 */
import type { Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FakeLive } from '../../testing/fake_live.ts';
import { festivalJson, levelJson } from '../../testing/festival.ts';
import { showLivePage } from '../../testing/live_page.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';

/**
 * Relative to the real clock, so `at(-90)` is a minute and a half ago and `at(60)` a minute ahead.
 */
const at = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();

const star = (displayName: string, points: number) => ({ displayName, avatarUrl: null, points, excluded: false });
/**
 * A function, so that each response has times relative to its own moment. The active round ends at
 * a text that is no timestamp; the finished one is valid.
 */
const contestJson = () => ({
  id: 'estrelas',
  rules: 'Vença batalhas.',
  phase: 'active',
  startAt: at(-3600),
  endAt: at(3600),
  rounds: [
    { phase: 'active', startAt: at(-3600), endAt: 'amanhã', matches: [] },
    {
      phase: 'finished',
      startAt: at(-7200),
      endAt: at(-3600),
      matches: [{ id: 'm1', left: star('Lia', 10), right: star('Noa', 30), result: 'right' }],
    },
  ],
});

let live: FakeLive;
let root: Root;
let navigator: PageNavigator;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  live = new FakeLive();
  // Created once per test, so the response to a claim is the same festival with `levels` added,
  // where level 1 is claimed.
  const event = festivalJson({ endAt: at(3600) });
  const levels = [levelJson(1, { claimed: true }), levelJson(2), levelJson(3)];
  live.backend
    .on('GET', '/gift-festivals/:id', () => ({ event, serverTime: at(0) }))
    .on('GET', '/gift-festivals/active', () => ({ events: [event], serverTime: at(0) }))
    .on('POST', '/gift-festivals/:id/levels/1/claim', () => ({ event: { ...event, levels }, serverTime: at(0) }))
    .on('GET', '/pk-stars/:id', () => ({ event: contestJson(), serverTime: at(0) }))
    .on('GET', '/pk-stars/active', () => ({ events: [contestJson()], serverTime: at(0) }))
    .on('GET', '/lives/:id/special-chests', () => ({
      chest: { id: 'c1', status: 'open', startsAt: at(-90), opensAt: at(-1), expiresAt: at(60) },
      serverTime: at(0),
    }))
    .on('POST', '/lives/:id/special-chests/c1/claim', () => ({ outcome: 'won', diamonds: 7 }))
    .on('GET', '/lives/:id/special-gift-promotions', () => ({
      promotion: { id: 'p1', liveId: 'outra', title: 'Piano ao vivo', startsAt: at(-1), expiresAt: at(60) },
      serverTime: at(0),
    }));
  // The handlers above have to be registered first, because the page requests these paths once it
  // is shown.
  ({ navigator, root } = await showLivePage(live));
});
afterEach(() => {
  // The views go before the controller they are subscribed to.
  root.unmount();
  live.controller.dispose();
  document.body.replaceChildren();
  vi.useRealTimers();
});

const press = (name: string | RegExp) => userEvent.click(page.getByRole('button', { name }));

test('a festival opens at the reward that can be claimed, claims it, and leads to the gifts', async () => {
  await press('Festa da Semana');
  await expect.element(page.getByRole('tab', { name: 'Nível 1' })).toHaveAttribute('aria-selected', 'true');
  await press('Resgatar');
  await expect.element(page.getByText('Recompensa resgatada.')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Resgatado' })).toBeDisabled();

  // The click puts the focus on the first tab, from where the arrow key moves it to the second.
  await userEvent.click(page.getByRole('tab', { name: 'Nível 1' }));
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('tab', { name: 'Nível 2' })).toHaveFocus();
  await expect.element(page.getByText('150 / 200')).toBeVisible();
  await press('Enviar presente');
  // The festival's rules are gone while a dialog is visible, so another dialog has taken its
  // place.
  await expect.element(page.getByText('Regras do evento')).not.toBeInTheDocument();
  await expect.element(page.getByRole('dialog')).toBeVisible();
});

test("an opened chest shows its reward and can't be opened again", async () => {
  await press('Baú especial, Abrir');
  await press('Abrir grátis');
  await expect.element(page.getByText('Você recebeu 7 diamantes!')).toBeVisible();
  await press('Entendi');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: /^Baú especial/ })).not.toBeInTheDocument();
});

test('the banner for a chest in another live opens that live in place of this one', async () => {
  await press(/Piano ao vivo/);
  // Two routes, not three: the new live replaces `/live/sala` instead of covering it.
  await expect.poll(() => navigator.routes.map(({ name }) => name)).toEqual(['/', '/live/outra']);
  await expect.poll(() => live.count('POST', '/lives/:id/leave')).toBe(1);
});

test('a host is asked before opening another live, because that ends their own', async () => {
  live.controller.isHosting = true;
  // Setting the field tells nobody, so subscribers have to be notified by hand.
  live.controller.notify();
  await press(/Piano ao vivo/);
  await press('Continuar ao vivo');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // After the host declines, the route is the same and no request has ended the live.
  expect([navigator.top.name, live.count('POST', '/lives/:id/end')]).toEqual(['/live/sala', 0]);
  await press(/Piano ao vivo/);
  await press('Encerrar live');
  await expect.poll(() => navigator.top.name).toBe('/live/outra');
  expect(live.count('POST', '/lives/:id/end')).toBe(1);
});

test('a "PK stars" event follows the festival, and one malformed timestamp hides nothing else of it', async () => {
  await press('Próximo evento');
  await press('Estrelas de PK');
  // The dash stands for the unreadable end of the active round. The finished round still names its
  // winner, Noa with 30 points against 10.
  await expect.element(page.getByText('Tempo restante: —')).toBeVisible();
  await expect.element(page.getByText('Vitória de Noa')).toBeInTheDocument();
  await press('Fechar');
  // Intervals stand still in this test, so the second request can't come from one.
  await expect.poll(() => live.count('GET', '/pk-stars/active')).toBe(2);
});

test('the banner of an event disappears within five seconds after its end', async () => {
  const [banner, next] = ['Festa da Semana', 'Próximo evento'].map((name) => page.getByRole('button', { name }));
  await expect.element(next!).toBeVisible();
  live.backend
    .on('GET', '/gift-festivals/active', () => ({ events: [festivalJson({ endAt: at(1) })], serverTime: at(0) }))
    .on('GET', '/pk-stars/active', () => ({ events: [], serverTime: at(0) }));
  // Makes the controllers poll, which brings the new responses: a festival that ends in a second
  // and no contest. With one event left there is no button for the next one.
  vi.advanceTimersByTime(30_000);
  await expect.element(next!).not.toBeInTheDocument();
  await expect.element(banner!).toBeVisible();
  // The festival's end depends on the real clock, so this second has to pass. The five seconds
  // after it are fake and only trigger the row's next end check.
  await new Promise((resolve) => setTimeout(resolve, 1_000));
  vi.advanceTimersByTime(5_000);
  await expect.element(banner!, { timeout: 2_000 }).not.toBeInTheDocument();
});
