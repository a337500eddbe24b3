/*
 * Tests the controller of the battle list through a fake backend that answers `GET /pk`. `battle`
 * builds a well-formed active battle whose fields can be overridden, and `list` serves such
 * battles with a fixed server time, refreshes once and hands back the controller. The cases cover
 * the remaining time, the share of the bar, the live that opens, and malformed responses.
 */
import { expect, test } from 'vitest';
import type { JsonMap } from '../../../data/json.ts';
import { FakeBackend } from '../../../testing/fake_backend.ts';
import { PkDiscoveryController } from './pk_discovery_controller.ts';

/**
 * The end times below are relative to this moment, so the expected seconds don't depend on the
 * date of the machine.
 */
const serverTime = '2031-05-02T12:00:00Z';
const battle = (id: string, more: JsonMap = {}): JsonMap => ({
  id,
  status: 'active',
  challenger: { id: `${id}-a`, host: { id: 'ana' } },
  opponent: { id: `${id}-b`, host: { id: 'bia' } },
  challengerScore: '0',
  opponentScore: '0',
  ...more,
});

async function list(battles: unknown) {
  const backend = new FakeBackend().on('GET', '/pk', () => ({ battles, nextCursor: null, serverTime }));
  const controller = new PkDiscoveryController(backend.api());
  await controller.refresh();
  return controller;
}

test("the remaining time follows the server's clock and never exceeds a round", async () => {
  // The first end is 4 minutes and 5.9 seconds ahead, and the fraction is dropped: 245. An end in
  // the past gives 0, one a day ahead is capped at 600, and an unreadable date gives 0.
  const ends = ['2031-05-02T12:04:05.900Z', '2031-05-02T11:59:00Z', '2031-05-03T12:00:00Z', 'soon'];
  const controller = await list(ends.map((endsAt, index) => battle(`${index}`, { endsAt })));
  expect(controller.battles.map((battle) => controller.secondsLeft(battle))).toEqual([245, 0, 600, 0]);
});

test('a side without points keeps a visible share, and the bar starts in the middle', async () => {
  // Without points there is no ratio, so 0.5 is expected. One-sided scores stop at 0.025 and
  // 0.975, while 3 to 1 is a plain 3 / 4. The long score exceeds what a number holds exactly.
  const scores = [
    ['0', '0'],
    ['0', '99999999999999999999'],
    ['7', '0'],
    ['3', '1'],
  ];
  const { battles } = await list(
    scores.map(([challengerScore, opponentScore], index) => battle(`${index}`, { challengerScore, opponentScore })),
  );
  expect(battles.map(({ challengerShare }) => challengerShare)).toEqual([0.5, 0.025, 0.975, 0.75]);
});

test("a battle opens the challenger's live, or the opponent's for the challenger", async () => {
  const { battles } = await list([battle('x')]);
  // `ana` is the challenger and is sent to `x-b`; `bia`, the opponent, and a signed-out visitor
  // get `x-a`.
  expect(['ana', 'bia', undefined].map((userId) => battles[0]!.entryFor(userId).id)).toEqual(['x-b', 'x-a', 'x-a']);
});

test('a battle with malformed fields is listed like the others', async () => {
  // `viewerCount` and `frame` have unexpected types here, yet the valid fields next to them must
  // survive.
  const challenger = { id: 'x-a', coverUrl: '/a.jpg', viewerCount: '12', host: { id: 'ana', frame: 'gold' } };
  const { battles } = await list([battle('x', { winnerRoomId: 7, reason: {}, challenger, opponent: [] }), battle('y')]);
  expect(battles.map(({ id }) => id)).toEqual(['x', 'y']);
  expect(battles[0]!.entryFor(undefined)).toMatchObject({ id: 'x-a', imageUrl: '/a.jpg', host: { id: 'ana' } });
});

test('a response without a list is shown as an error', async () => {
  // `refresh` resolves even for this response, so the failure has to be read from the controller.
  const controller = await list(undefined);
  expect([controller.loaded, controller.error]).toEqual([
    false,
    'Não foi possível atualizar os PKs. Tentando novamente…',
  ]);
});
