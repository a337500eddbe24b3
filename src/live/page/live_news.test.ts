import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeLive, person } from '../../testing/fake_live.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { showLiveNews } from './live_news.ts';

let live: FakeLive;
let route: { isTop: boolean; isCovered: boolean };
const showMessage = vi.fn();
const openBattle = vi.fn();
let showsInvitations: boolean;

beforeEach(async () => {
  showMessage.mockClear();
  showsInvitations = false;
  route = { isTop: true, isCovered: false };
  live = new FakeLive();
  live.events = { moderation: { canModerate: false } };
  await live.watch();
  const { controller } = live;
  showLiveNews({
    controller,
    route: route as StackRoute,
    showMessage,
    showsInvitations: () => showsInvitations,
    openBattle,
  });
});
afterEach(() => live.controller.dispose());

const shownMessages = () => showMessage.mock.calls.map(([text]) => text);
const pair = { challenger: { id: 'par', host: person('eva', 'Eva') }, opponent: { id: 'sala', host: person('me') } };
const apply = (events: JsonMap) => {
  live.controller.features.battles.apply({ serverTime: new Date().toISOString(), ...events });
  live.controller.notify();
};

test.each([
  { over: 'nothing', isTop: true, hears: false, texts: [] },
  { over: 'a sheet that tells of it', isTop: false, hears: true, texts: [] },
  { over: 'another page', isTop: false, hears: false, texts: ['Eva convidou você'] },
])(
  'a host with $over over the live gets one snack bar or none about a battle invitation',
  ({ isTop, hears, texts }) => {
    live.controller.isHosting = true;
    route.isTop = isTop;
    showsInvitations = hears;
    const endsAt = new Date(Date.now() + 30_000).toISOString();
    const pk = { id: 'b1', status: 'pending', revision: '1', durationSeconds: 180, endsAt, ...pair };
    for (const revision of ['1', '2']) apply({ pk: { ...pk, revision } });
    expect(shownMessages()).toEqual(texts);
    showMessage.mock.calls[0]?.[1].action.onPress();
    expect(openBattle).toHaveBeenCalledTimes(texts.length);
  },
);

test('tells a host that the partner has left, and a viewer that they are a moderator now', () => {
  live.controller.chat.moderation = { canModerate: true };
  live.controller.notify();
  live.controller.isHosting = true;
  apply({ duo: { id: 'd1', status: 'active', ...pair } });
  apply({ duo: null });
  expect(shownMessages()).toEqual(['Agora você modera esta live.', 'A dupla com Eva terminou.']);
});

test.each([
  { isCovered: false, texts: [] },
  { isCovered: true, texts: ['PK de 3 minutos em andamento'] },
])(
  'one snack bar says that a battle has started, if another page covers the live: $isCovered',
  ({ isCovered, texts }) => {
    live.controller.isHosting = true;
    Object.assign(route, { isTop: !isCovered, isCovered });
    const endsAt = new Date(Date.now() + 30_000).toISOString();
    const pk = { id: 'b1', durationSeconds: 180, endsAt, challenger: pair.opponent, opponent: pair.challenger };
    apply({ pk: { ...pk, status: 'pending', revision: '1' } });
    for (const revision of ['2', '3']) apply({ pk: { ...pk, status: 'active', revision } });
    expect(shownMessages()).toEqual(texts);
  },
);
