import { createRoot, type Root } from 'react-dom/client';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { JsonMap } from '../data/json.ts';
import { AppScope, type AppScopes } from '../scopes.tsx';
import { FakeBackend } from '../testing/fake_backend.ts';
import { NavigatorView, PageNavigator } from '../toolkit/navigator.tsx';
import { RankingsScreen } from './rankings_screen.tsx';

const person = (rank: number, name: string, more: JsonMap = {}) => ({
  rank,
  score: 1000 - rank,
  user: { id: name.toLowerCase(), displayName: name },
  ...more,
});

let root: Root;
let backend: FakeBackend;
let opened: string[];
/** Responses by kind and period. A function may throw a refusal. */
let responses: Record<string, () => unknown>;

beforeEach(() => {
  opened = [];
  responses = {};
  backend = new FakeBackend().on('GET', '/rankings', ({ query }) =>
    responses[`${query.get('kind')} ${query.get('period')}`]?.(),
  );
  const navigator = new PageNavigator({
    generate: (name) => {
      if (name !== '/') opened.push(name);
      return { name, render: () => (name === '/' ? <RankingsScreen /> : name) };
    },
  });
  root = createRoot(document.body.appendChild(document.createElement('div')));
  const session = backend.session();
  responses['streamers daily'] = () => ({ entries: [person(1, 'Bia')] });
  root.render(
    <AppScope value={{ session } as AppScopes}>
      <NavigatorView navigator={navigator} renderFailure={() => 'broken'} />
    </AppScope>,
  );
});
afterEach(() => root.unmount());

const places = () =>
  [...document.querySelectorAll('[data-testid^="ranking-entry-"]')].map((row) => row.firstChild!.textContent);
const refresh = () => page.getByRole('button', { name: 'Atualizar ranking' }).click();

test('thirty places are shown in the given order, and anonymous users can’t be opened', async () => {
  await expect.element(page.getByText('Bia', { exact: true })).toBeVisible();
  const many = Array.from({ length: 40 }, (_, index) => person(index + 2, `P${index}`));
  responses['streamers daily'] = () => ({
    entries: [person(0, 'Zero'), person(1, 'Bia'), person(1, 'Caio', { anonymous: true }), ...many],
    me: person(0, 'Ana'),
  });
  await refresh();
  await expect.poll(() => places().length).toBe(30);
  expect(places().slice(0, 3)).toEqual([
    '1º lugar, Bia, 999 OrvikCoins',
    '1º lugar, Usuário oculto, 999 OrvikCoins',
    '2º lugar, P0, 998 OrvikCoins',
  ]);
  expect(page.getByTestId('ranking-my-position').query()).toBeNull();
  expect(page.getByRole('button', { name: /Usuário oculto/ }).query()).toBeNull();
  await page.getByRole('button', { name: /Bia/ }).click();
  expect(opened).toEqual(['/pessoa/bia']);
});

test('choosing another ranking empties the list at once, and a late response for the old one is dropped', async () => {
  await expect.element(page.getByText('Bia', { exact: true })).toBeVisible();
  let answerWeek = (_: unknown) => {};
  responses['streamers weekly'] = () => new Promise((resolve) => (answerWeek = resolve));
  responses['streamers monthly'] = () => ({ entries: [person(1, 'Mês')] });
  await page.getByRole('button', { name: 'Semanal' }).click();
  expect(places()).toEqual([]);
  await page.getByRole('button', { name: 'Mensal' }).click();
  await expect.element(page.getByText('Mês', { exact: true })).toBeVisible();
  answerWeek({ entries: [person(1, 'Semana')] });
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(places()).toEqual(['1º lugar, Mês, 999 OrvikCoins']);
});

test('a list stays visible when a refresh fails, unless it is closed to the user', async () => {
  await expect.element(page.getByText('Bia', { exact: true })).toBeVisible();
  const refuse = (status: number) => () => {
    throw backend.refuse(status, 'NO', `Recusa ${status}`);
  };
  responses['streamers daily'] = refuse(500);
  await refresh();
  await expect.element(page.getByText('Recusa 500')).toBeVisible();
  expect(places()).toHaveLength(1);
  responses['streamers daily'] = refuse(403);
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect.element(page.getByText('Recusa 403')).toBeVisible();
  expect(places()).toEqual([]);
});

test('the prizes of another ranking are never shown; the right ones are exact, and each frame is counted once', async () => {
  await expect.element(page.getByText('Bia', { exact: true })).toBeVisible();
  const rewards = [
    { rank: 1, diamonds: '1234567890123456789012345', frameIds: ['lion', 'lion', ' '] },
    { rank: 2, diamonds: 0, frameIds: [] },
  ];
  const response = { rewardsEnabled: true, minimumDiamonds: '1000', rewards };
  responses['streamers daily'] = () => ({ ...response, kind: 'supporters' });
  await page.getByTestId('ranking-prizes').click();
  await expect.element(page.getByText('Não foi possível carregar os prêmios.')).toBeVisible();
  responses['streamers daily'] = () => ({ ...response, kind: 'streamers', period: 'daily' });
  await page.getByRole('button', { name: 'Tentar novamente' }).click();
  await expect.element(page.getByText('1.234.567.890.123.456.789.012.345 diamantes')).toBeVisible();
  await expect.element(page.getByText('+ moldura · 30 dias')).toBeVisible();
  expect(page.getByText('2º lugar').query()).toBeNull();
  await userEvent.keyboard('{Escape}');
});
