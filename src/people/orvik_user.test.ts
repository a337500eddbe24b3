import { expect, test } from 'vitest';
import { OrvikUser } from './orvik_user.ts';

const user = { id: 'a', publicId: '1', displayName: '  ana maria lima ', role: 'user', email: null };

test('rejects a user with a missing or invalid field', () => {
  expect(OrvikUser.fromJson(user)).toMatchObject({ email: '', profileCompleted: true, initials: 'AM' });
  expect(OrvikUser.fromJson({ ...user, displayName: '😀 ' }).initials).toBe('😀');
  expect(OrvikUser.fromJson({ ...user, displayName: ' ' }).initials).toBe('');
  for (const broken of [{ role: undefined }, { publicId: 7 }, { profileCompleted: 'no' }]) {
    expect(() => OrvikUser.fromJson({ ...user, ...broken })).toThrow(TypeError);
  }
});
