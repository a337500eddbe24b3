import { afterEach, describe, expect, test, vi } from 'vitest';
import { PublicDemo } from './public_demo.ts';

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
