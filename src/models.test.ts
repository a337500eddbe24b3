import { expect, test } from 'vitest';
import { AgencyApplication, AuthChallenge, AuthOptions, OrvikNotice, OrvikUser } from './models.ts';

const user = { id: 'a', publicId: '1', displayName: '  ana maria lima ', role: 'user', email: null };

test('a user is whole or none', () => {
  expect(OrvikUser.fromJson(user)).toMatchObject({ email: '', profileCompleted: true, initials: 'AM' });
  expect(OrvikUser.fromJson({ ...user, displayName: '😀 ' }).initials).toBe('😀');
  expect(OrvikUser.fromJson({ ...user, displayName: ' ' }).initials).toBe('');
  for (const broken of [{ role: undefined }, { publicId: 7 }, { profileCompleted: 'no' }]) {
    expect(() => OrvikUser.fromJson({ ...user, ...broken })).toThrow(TypeError);
  }
});

test('sign-in options take only what is truly on', () => {
  const options = AuthOptions.fromJson({ guestEnabled: 'true', registrationEnabled: true, providers: [] });
  expect(options).toMatchObject({ guestEnabled: false, smsProvider: 'none', providers: {}, hasLogin: false });
  expect(options.provider('toString')).toEqual({});
});

test('a challenge counts from the moment it is read', () => {
  const seconds = (time: Date) => Math.round((time.getTime() - Date.now()) / 1000);
  const usual = new AuthChallenge({ challengeId: 'c' });
  expect([seconds(usual.expiresAt), seconds(usual.retryAt)]).toEqual([600, 60]);
  expect(seconds(new AuthChallenge({ challengeId: 'c', expiresIn: 90.9 }).expiresAt)).toBe(90);
  expect(() => new AuthChallenge({ challengeId: 'c', expiresIn: '90' })).toThrow(TypeError);
});

test.each([
  ['rejected', 'Não aprovada', true],
  ['approved', 'Agência aprovada', false],
  ['constructor', 'Acompanhamento', false],
])('an application that is %s', (status, statusLabel, canSubmit) => {
  expect(new AgencyApplication({ status })).toMatchObject({ statusLabel, canSubmit, version: 1 });
});

const unreadable = 'Consulte as recompensas do ranking na sua coleção.';
test.each([
  [{ rank: 3, diamonds: '12000', frameIds: ['gold', 'gold', 'star'] }, 'Posição 3 · Diamantes: 12.000 · Molduras: 2'],
  [{ rank: 1, diamonds: 0, frameIds: [] }, 'Posição 1 · Diamantes: 0 · Molduras: 0'],
  [{ rank: 31, diamonds: 0, frameIds: [] }, unreadable],
  [{ rank: 1, diamonds: '007', frameIds: [] }, unreadable],
  [{ rank: 1, diamonds: 1.5, frameIds: [] }, unreadable],
  [{ rank: 1, diamonds: 1, frameIds: ['gold', 'G1'] }, unreadable],
  [null, unreadable],
])('a ranking reward %o tells its own text', (data, body) => {
  const notice = new OrvikNotice({ type: 'ranking.reward', title: 'x', body: 'y', data });
  expect(notice).toMatchObject({ title: 'Você conquistou uma posição no ranking', body });
});
