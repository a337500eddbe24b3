/*
 * Checks with one table which route a path or link opens and whether a running app ignores it.
 */
import { expect, it } from 'vitest';
import { invitationRoute, rejectNativeInvitationRoute } from './incoming_links.ts';

/**
 * Mixes upper and lower case, because the ID is matched regardless of case but returned unchanged.
 */
const live = '/live/0C9F1B2A-0000-4ABC-8def-0123456789ab';

it.each([
  ['/perfil', '/perfil'],
  ['/live/any-id', '/live/any-id'],
  [`orvik://app${live}`, live],
  [`ORVIK://App${live}`, live],
  [`orvik://app${live}/`, '/'],
  [`orvik://app${live}?`, '/'],
  [`orvik://app${live}#x`, '/'],
  [`orvik://app:80${live}`, '/'],
  [`orvik://me@app${live}`, '/'],
  [`orvik://application${live}`, '/'],
  [`https://app${live}`, '/'],
  [`//app${live}`, '/'],
  ['orvik://app/perfil', '/'],
  ['orvik:/live/x', '/'],
  [':nothing', '/'],
])('%s opens %s', (link, route) => {
  expect(invitationRoute(link)).toBe(route);
  // Holds for each row because none passes "/" itself, which would open home without being
  // rejected.
  expect(rejectNativeInvitationRoute(link)).toBe(route === '/');
});
