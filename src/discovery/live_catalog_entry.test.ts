/*
 * Checks how a live's JSON becomes an entry and how entries are sorted. The clock is frozen at
 * `now`, so that highlight times given in minutes relative to it are exact and activity doesn't
 * depend on when the tests run.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { minute } from '../../contract/durations.ts';
import { LiveCatalogEntry } from './live_catalog_entry.ts';
import { orderLiveCatalog } from './order_of_lives.ts';

const now = Date.parse('2026-03-01T12:00:00Z');
/**
 * Negative minutes lie in the past: `at(-9)` is 11:51 UTC.
 */
const at = (minutes: number) => new Date(now + minutes * minute).toISOString();

beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

/**
 * Passes no server time, so the clock offset is 0 and the highlight is measured with the device's
 * clock.
 */
const live = (id: string, viewerCount: number, highlight?: [number, number]) =>
  LiveCatalogEntry.fromLive(
    { id, viewerCount, highlight: highlight && { startsAt: at(highlight[0]), expiresAt: at(highlight[1]) } },
    undefined,
  );

describe('LiveCatalogEntry', () => {
  it('uses defaults for missing or unreadable fields and limits numbers to their range', () => {
    const bare = LiveCatalogEntry.fromLive({ id: 'a', title: {}, host: null }, undefined);
    expect(bare).toMatchObject({
      displayName: 'Criador',
      title: 'Ao vivo',
      category: 'Conversa',
      viewerText: '0',
      styleLevel: 0,
      liveFrame: false,
      imageUrl: undefined,
    });
    const full = LiveCatalogEntry.fromLive(
      {
        id: 'b',
        viewerCount: -4,
        coverUrl: '',
        demo: { kind: 'showcase' },
        host: {
          displayName: '  Ana Luz ',
          avatarUrl: '/a.png',
          frame: { svip: { styleLevel: 14, benefits: { liveFrame: 'true' } } },
        },
      },
      undefined,
    );
    // Numbers are clamped, not rejected: -4 viewers become 0 and level 14 becomes 10. The frame
    // needs the boolean `true`, so the text 'true' doesn't count.
    expect(full).toMatchObject({ viewerCount: 0, styleLevel: 10, liveFrame: false, imageUrl: '', showcase: true });
    expect(full.shortName).toBe('Ana');
  });

  it.each([
    ['a host that is a text', { host: 'Ana' }],
    ['viewers that are a text', { viewerCount: '12' }],
    ['a tier that is a text', { host: { frame: { svip: { styleLevel: '3' } } } }],
  ])('cannot be read with %s', (_, fields) => {
    // Only a missing or null field gets a default here. The text '12' could be displayed, but the
    // count used for sorting must be a number.
    expect(() => LiveCatalogEntry.fromLive({ id: 'a', ...fields }, undefined)).toThrow(TypeError);
  });

  it("measures its highlight with the server's clock", () => {
    const entry = LiveCatalogEntry.fromLive(
      { id: 'a', highlight: { startsAt: at(2), expiresAt: at(3) } },
      now + 2 * minute,
    );
    expect(entry.highlight?.isActive()).toBe(true);
    // The server is 2 minutes ahead, so an expiry at minute 3 of its clock is minute 1 on the
    // device. The expiry itself no longer counts as active.
    expect(entry.highlight?.localExpiry).toBe(now + minute);
    expect(entry.highlight?.isActive(now + minute)).toBe(false);
    // A highlight that ends when it starts is dropped.
    expect(live('b', 0, [3, 3]).highlight).toBeUndefined();
  });
});

it('sorts by highlight with the latest first, then by viewers, then by the given order', () => {
  const lives = [
    live('quiet', 5),
    live('also quiet', 5),
    live('busy, highlight over', 5000, [-9, -1]),
    live('early highlight', 90, [-5, 5]),
    live('late highlight', 3, [-1, 5]),
    live('highlight to come', 70, [1, 5]),
  ];
  expect(orderLiveCatalog(lives).map((entry) => entry.id)).toEqual([
    'late highlight',
    'early highlight',
    'busy, highlight over',
    'highlight to come',
    'quiet',
    'also quiet',
  ]);
});
