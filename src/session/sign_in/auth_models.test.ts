import { expect, test } from 'vitest';
import { AuthChallenge } from './auth_challenge.ts';
import { AuthOptions } from './auth_options.ts';

test('sign-in options are on only if they are exactly `true`', () => {
  const options = AuthOptions.fromJson({ guestEnabled: 'true', registrationEnabled: true, providers: [] });
  expect(options).toMatchObject({ guestEnabled: false, smsProvider: 'none', providers: {}, hasLogin: false });
  expect(options.provider('toString')).toEqual({});
});

test('a challenge expires relative to the moment when it was received', () => {
  const seconds = (time: Date) => Math.round((time.getTime() - Date.now()) / 1000);
  const usual = new AuthChallenge({ challengeId: 'c' });
  expect([seconds(usual.expiresAt), seconds(usual.retryAt)]).toEqual([600, 60]);
  expect(seconds(new AuthChallenge({ challengeId: 'c', expiresIn: 90.9 }).expiresAt)).toBe(90);
  expect(() => new AuthChallenge({ challengeId: 'c', expiresIn: '90' })).toThrow(TypeError);
});
