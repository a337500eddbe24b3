/*
 * Checks which pairs of captures may hold one `CaptureLock` together, and that a release counts
 * only for the current holder. The table gives each pair a fresh lock and each of the two holders
 * an owner object of its own, since the lock tells owners apart by identity.
 */
import { expect, test } from 'vitest';
import { CaptureLock } from './capture_lock.ts';

type Kind = 'Camera' | 'Screen' | 'AudioRoom' | 'Call';
const acquire = (lock: CaptureLock, kind: Kind, owner: object) => lock[`acquire${kind}`](owner);
const release = (lock: CaptureLock, kind: Kind, owner: object) => lock[`release${kind}`](owner);

test.each<[Kind, Kind, boolean]>([
  ['AudioRoom', 'Camera', false],
  ['AudioRoom', 'Screen', false],
  ['AudioRoom', 'Call', false],
  ['AudioRoom', 'AudioRoom', false],
  ['Call', 'Camera', true],
  ['Call', 'Call', true],
  ['Call', 'Screen', false],
  ['Call', 'AudioRoom', false],
  ['Camera', 'Screen', true],
  ['Camera', 'Call', true],
  ['Camera', 'AudioRoom', false],
  ['Screen', 'Camera', true],
  ['Screen', 'Call', false],
  ['Screen', 'Screen', false],
  ['Screen', 'AudioRoom', false],
])('while %s holds the devices, %s is admitted: %s', (holder, other, admitted) => {
  const lock = new CaptureLock();
  const first = {};
  expect(acquire(lock, holder, first)).toBe(true);
  // The holder may ask again. Both requests count as one, so the single release below is enough to
  // let the other owner in.
  expect(acquire(lock, holder, first)).toBe(true);
  expect(acquire(lock, other, {})).toBe(admitted);
  // A refused request leaves nothing behind: it succeeds once the holder has released the lock.
  release(lock, holder, first);
  if (!admitted) expect(acquire(lock, other, {})).toBe(true);
});

test('a late release doesn’t free the lock of the next capture', () => {
  const lock = new CaptureLock();
  const [old, next] = [{}, {}];
  lock.acquireScreen(old);
  lock.releaseScreen(old);
  lock.acquireScreen(next);
  // `old` no longer equals the stored owner, so nothing changes. Clearing without that comparison
  // would leave `screenOwner` undefined while `next` still holds the screen.
  lock.releaseScreen(old);
  expect(lock.screenOwner).toBe(next);
});
