/*
 * Checks which media maps `LiveMediaConfig` admits, what it reads from incomplete ones, and when
 * two maps count as the same session. The cases vary one complete vendor map, so each shows the
 * effect of its own change.
 */
import { expect, test } from 'vitest';
import { LiveMediaConfig } from './media_config.ts';

/**
 * The expiry lies in the past on purpose: the constructor only needs a readable time and does not
 * compare it with a clock.
 */
const vendor = {
  provider: 'livekit',
  role: 'viewer',
  roomId: 'room',
  identity: 'me',
  token: 'secret',
  expiresAt: '2020-01-01T00:00:00Z',
};

test.each([
  ['accepts our own relay with only its name', { provider: 'orvik' }, true],
  ['accepts an expired authorisation', vendor, true],
  ['refuses another letter case', { provider: 'LiveKit' }, false],
  ['refuses a map without a provider', {}, false],
  ['refuses an unknown role', { ...vendor, role: 'host' }, false],
  ['refuses a map without an expiry', { ...vendor, expiresAt: null }, false],
  ['refuses a malformed expiry', { ...vendor, expiresAt: 'null' }, false],
  ['refuses a map without a token', { ...vendor, token: '' }, false],
])('%s', (_name, map, admitted) => {
  const read = () => new LiveMediaConfig(map);
  if (admitted) expect(read).not.toThrow();
  else expect(read).toThrow('Esta transmissão está indisponível no momento.');
});

test('uses defaults for missing and malformed fields', () => {
  // 12.9 is cut to 12, `Screen` fails on its capital letter, and a seat given as text counts as no
  // seat.
  const config = new LiveMediaConfig({ ...vendor, uid: 12.9, captureSource: 'Screen', audio: { seatIndex: '1' } });
  expect(config).toMatchObject({
    uid: 12,
    revision: 0,
    channel: 'room',
    captureSource: 'camera',
    audioSeat: undefined,
  });
  expect(new LiveMediaConfig({ ...vendor, channel: '' }).channel).toBe('');
  // For vendors, uid 0 means "choose one for me", so a malformed uid must not become 0.
  expect(() => new LiveMediaConfig({ ...vendor, uid: '12' }).uid).toThrow();
});

test('a renewed media map belongs to the same session if only token and expiry have changed', () => {
  const config = new LiveMediaConfig({ ...vendor, revision: 3 });
  const renewed = { ...vendor, revision: 3, token: 'new', expiresAt: '2030-01-01T00:00:00Z' };
  expect(config.sameSession(new LiveMediaConfig(renewed))).toBe(true);
  // Each change is laid over the renewed map, which alone still matches. Seat 0 must differ from
  // having no seat.
  for (const change of [{ revision: 4 }, { hostUid: 7 }, { role: 'publisher' }, { audio: { seatIndex: 0 } }]) {
    expect(config.sameSession(new LiveMediaConfig({ ...renewed, ...change }))).toBe(false);
  }
});
