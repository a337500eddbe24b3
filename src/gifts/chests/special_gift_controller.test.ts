import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { settle } from '../../testing/fake_live.ts';
import { renderSnackBars } from '../../testing/snack_bars.ts';
import { chestCountdown, chestPhase, readChest } from './special_chest.ts';
import { SpecialGiftController } from './special_gift_controller.ts';

const noon = Date.parse('2026-05-01T12:00:00Z');
const at = (seconds: number) => new Date(noon + seconds * 1000).toISOString();
const chest = (more: JsonMap = {}): JsonMap => ({
  id: 'c1',
  status: 'open',
  startsAt: at(-90),
  opensAt: at(0),
  expiresAt: at(60),
  ...more,
});
const claimPath = '/lives/:id/special-chests/:chestId/claim';

let backend: FakeBackend;
let special: SpecialGiftController;
let won: number;
/** The back-end's response for this live. */
let around: { chest?: JsonMap; queuedCount?: unknown; promotion?: JsonMap; serverTime: string };

beforeEach(() => {
  won = 0;
  around = { chest: chest(), serverTime: at(0) };
  backend = new FakeBackend()
    .on('GET', '/lives/:id/special-chests', () => around)
    .on('GET', '/lives/:id/special-gift-promotions', () => around);
  special = new SpecialGiftController(
    backend.session().api,
    () => 'sala',
    () => won++,
  );
});
afterEach(() => {
  special.dispose();
  vi.useRealTimers();
});

test.each([
  [-91, 'waiting', 'scheduled', '1:31'],
  [-90, 'waiting', 'waiting', '1:30'],
  [-0.2, 'waiting', 'waiting', '0:01'],
  [0, 'waiting', 'opening', '0:00'],
  [0, 'open', 'open', '1:00'],
  [60, 'open', 'expired', '0:00'],
])(
  'at %d s, a chest with the status %s is in the phase %s and counts down from %s',
  (seconds, status, phase, countdown) => {
    const read = readChest(chest({ status }))!;
    const now = noon + seconds * 1000;
    expect([chestPhase(read, now), chestCountdown(read, now)]).toEqual([phase, countdown]);
  },
);

test.each([{ id: '' }, { status: 'gone' }, { opensAt: at(-91) }, { expiresAt: at(0) }, { startsAt: null }])(
  'a chest with %j is ignored',
  (odd) => expect(readChest(chest(odd))).toBeUndefined(),
);

test("the chest of this live isn't promoted, and malformed promotions don't affect the chest", async () => {
  const promotion = { id: 'p', liveId: 'outra', title: 'Vem', startsAt: at(0), expiresAt: at(30) };
  around = { ...around, promotion };
  special.setEnabled(true);
  await settle();
  expect(special.visiblePromotion?.title).toBe('Vem');
  around.promotion = { ...promotion, liveId: 'sala' };
  await special.refresh();
  expect(special.visiblePromotion).toBeUndefined();
  around.promotion = { ...promotion, thumbnailUrl: 5 };
  await special.refresh();
  expect(special.refreshFailed).toBe(true);
  expect(special.visibleChest?.id).toBe('c1');
  special.setEnabled(false);
  expect(special.visibleChest).toBeUndefined();
});

test('opening a chest is retried under the same key until its outcome is known, and then never again', async () => {
  const responses: Array<() => JsonMap> = [
    () => {
      throw backend.offline();
    },
    () => ({ outcome: 'won', diamonds: 101 }),
    () => ({ outcome: 'won', diamonds: 100 }),
  ];
  backend.on('POST', claimPath, () => responses.shift()!());
  special.setEnabled(true);
  await settle();
  const opened = special.chest!;
  await special.claim(opened);
  // The chest has expired, but the failed attempt may have counted.
  around = { serverTime: at(61) };
  await special.refresh();
  await special.claim(opened);
  expect([special.claimOf('c1')?.state, won]).toEqual(['failed', 0]);
  await special.claim(opened);
  await special.claim(opened);
  expect([special.claimOf('c1')?.result, won]).toEqual([{ outcome: 'won', diamonds: 100 }, 1]);
  const keys = backend.sent('POST', claimPath).map(({ body }) => body!.idempotencyKey);
  expect([keys.length, new Set(keys).size]).toEqual([3, 1]);
});

test("a chest that isn't ready yet, or one that has been replaced, is not opened", async () => {
  around.chest = chest({ status: 'waiting' });
  special.setEnabled(true);
  await settle();
  await special.claim(special.chest!);
  await special.claim(readChest(chest({ id: 'c2' }))!);
  expect(backend.sent('POST', claimPath)).toEqual([]);
});

test('a user who closed the dialog is still told about the reward', async () => {
  renderSnackBars();
  let respond = (_: JsonMap) => {};
  backend.on('POST', claimPath, () => new Promise((resolve) => (respond = resolve)));
  special.setEnabled(true);
  await settle();
  const claiming = special.claim(special.chest!);
  await settle();
  special.setEnabled(false);
  respond({ outcome: 'won', diamonds: 7 });
  await claiming;
  expect(special.claimOf('c1')?.result?.diamonds).toBe(7);
  await expect.element(page.getByText('Você recebeu 7 diamantes!')).toBeVisible();
});
