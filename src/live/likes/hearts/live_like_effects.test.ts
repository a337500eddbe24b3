import { expect, test } from 'vitest';
import { LiveLikeEffectFeed, parseLikeEffect } from './live_like_effects.ts';

const now = Date.parse('2026-12-30T12:00:10Z');
const heart = (id: unknown, more: object = {}) => ({
  id,
  roomId: 'a',
  style: 'standard',
  createdAt: '2026-12-30T12:00:10Z',
  ...more,
});
const ids = (effects: readonly { id: string }[]) => effects.map(({ id }) => id);

function feed(after: string | null = '500'): LiveLikeEffectFeed {
  const made = new LiveLikeEffectFeed();
  made.reset({ roomId: 'a', after });
  return made;
}

test('only recent hearts of this room and visit are accepted, each once', () => {
  const hearts = [
    heart(499),
    heart(500),
    heart(501),
    heart('501'),
    heart(502, { roomId: 'b' }),
    heart(503, { createdAt: '2026-12-30T12:00:01.900Z' }),
    heart(504, { createdAt: '2026-12-30T12:00:02Z' }),
    heart(505, { createdAt: '2026-12-30T12:00:15Z' }),
    heart(506, { createdAt: '2026-12-30T12:00:15.500Z' }),
    heart(507, { style: 'Golden' }),
    heart('x'.repeat(81)),
    'no object',
  ];
  expect(ids(feed().observe(hearts, now))).toEqual(['501', '504', '505']);
  const left = feed();
  left.reset();
  expect(left.observe([heart(501)], now)).toEqual([]);
});

test('hearts from before the visit are not shown', () => {
  const made = feed(null);
  expect(made.snapshot({ likeEffects: [heart(601)], likeCursor: '601' }, now)).toEqual([]);
  expect(ids(made.snapshot({ likeEffects: [heart(601), heart(602)], likeCursor: '600' }, now))).toEqual(['602']);
  expect(made.likeAfter).toBe('601');
});

test('hearts that were dropped from the list of seen ones are not accepted again', () => {
  const made = feed('0');
  made.observe(
    Array.from({ length: 257 }, (_, i) => heart(i + 1)),
    now,
  );
  expect(ids(made.effects)).toEqual(ids(Array.from({ length: 12 }, (_, i) => ({ id: String(246 + i) }))));
  expect(made.observe([heart(1)], now)).toEqual([]);
});

test.each([
  ['activated', '2026-12-30T12:15:00Z', false],
  ['queued', '2026-12-30T12:15:00Z', true],
  ['queued', '2026-12-30T12:00:00Z', undefined],
  ['other', '2026-12-30T12:15:00Z', undefined],
])('reads a highlight with the status %s that expires at %s', (status, expiresAt, queued) => {
  const highlight = { status, startsAt: '2026-12-30T12:00:00Z', expiresAt };
  expect(parseLikeEffect(heart(1, { style: 'legendary', highlight }))).toMatchObject({ highlightQueued: queued });
  expect(parseLikeEffect(heart(1, { style: 'golden', highlight }))).toMatchObject({ highlightQueued: undefined });
});
