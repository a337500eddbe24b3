import { afterEach, describe, expect, test, vi } from 'vitest';
import { DemoRoom, PublicDemo } from './public_demo.ts';

afterEach(() => vi.useRealTimers());

describe('the public demonstration', () => {
  test('is off unless `enabled` is exactly true', () => {
    for (const json of [null, [], { enabled: 'true' }]) expect(PublicDemo.fromJson(json)).toBe(PublicDemo.disabled);
    expect(PublicDemo.fromJson({ enabled: true })).toMatchObject({
      accountType: 'persona',
      profileReadOnly: true,
      canCompleteProfile: false,
      ownAccountsEnabled: false,
    });
  });

  test.each([
    [{ maxLiveSeconds: 86_400 }, { maxLiveSeconds: 86_400 }],
    [{ maxLiveSeconds: 86_401 }, { maxLiveSeconds: 0 }],
    [{ maxLiveSeconds: null, limits: { liveSeconds: 600 } }, { maxLiveSeconds: 600 }],
    [{ initialDiamonds: 5000 }, { initialDiamonds: undefined }],
    [{ registeredAccount: { initialDiamonds: '250' } }, { initialDiamonds: '250' }],
    [{ accountHours: 721 }, { accountHours: 0 }],
  ])('reads %o as %o', (json, expected) => {
    expect(PublicDemo.fromJson({ enabled: true, ...json })).toMatchObject(expected);
  });

  test('has at most ten personas, all with credentials', () => {
    const persona = (id: string) => ({ id, displayName: id, credentials: { email: 'a@b.c', password: 'x' } });
    const personas = Array.from({ length: 12 }, (_, index) => persona(`p${index}`));
    personas[1]!.credentials.password = '';
    const { personas: offered } = PublicDemo.fromJson({ enabled: true, personas });
    expect(offered.map(({ id }) => id).join()).toBe('p0,p2,p3,p4,p5,p6,p7,p8,p9');
  });

  test('makes the profile read-only once it is completed', () => {
    const open = PublicDemo.fromJson({
      enabled: true,
      accountType: 'registered',
      profileReadOnly: false,
      visitId: 'v',
    });
    expect(open.canCompleteProfile).toBe(true);
    expect(open.profileCompleted()).toMatchObject({
      canCompleteProfile: false,
      accountType: 'registered',
      visitId: 'v',
    });
  });
});

describe('a live of the demonstration', () => {
  const readAt = new Date('2026-12-30T15:00:00Z');
  const secondsLater = (seconds: number) => new Date(readAt.getTime() + seconds * 1000);
  const serverNow = '2026-12-30T12:00:00Z';

  function room(endsAt: string) {
    vi.useFakeTimers({ now: readAt });
    return new DemoRoom({ serverNow, endsAt });
  }

  test.each([
    ['2026-12-30T12:05:00Z', 10.2, 290],
    ['2026-12-30T12:05:00Z', -3600, 300],
    ['2026-12-30T12:05:00Z', 301, 0],
    ['2027-01-02T12:00:00Z', 0, 86_400],
  ])('that ends at %s has, %d seconds later, %d left', (endsAt, elapsed, left) => {
    expect(room(endsAt).remainingAt(secondsLater(elapsed))).toBe(left);
  });

  test("keeps its estimate of the server's clock when it is written to JSON and read again", () => {
    const original = room('2026-12-30T12:05:00Z');
    vi.setSystemTime(secondsLater(60));
    const copy = new DemoRoom(original.toJson());
    expect(copy.remainingAt(secondsLater(90))).toBe(original.remainingAt(secondsLater(90)));
  });
});
