import { latestTap } from '../../toolkit/stray_taps.ts';

/** How long, in milliseconds, and how far away, in pixels, impatient users still tap a send button that is gone. */
const impatience = { time: 1_500, distance: 40 };
/** Users who go on for longer tap at least this often, in milliseconds. A deliberate second tap comes later. */
const interval = 700;

/** The tap that sent the last gift, and until when another one in its place counts as impatient. */
let lastSent = { tap: latestTap(), until: Number.NEGATIVE_INFINITY };

/** Called when the picker of a sent gift has closed. */
export function rememberSentGift(): void {
  lastSent = { tap: latestTap(), until: performance.now() + impatience.time };
}

/** Whether the latest tap was meant for the send button of a picker that has closed. */
export function isImpatientTap(): boolean {
  const tap = latestTap();
  // Without another tap, the keyboard or a screen reader was used.
  if (!tap || !lastSent.tap || tap === lastSent.tap) return false;
  const now = performance.now();
  if (now > lastSent.until || Math.hypot(tap.x - lastSent.tap.x, tap.y - lastSent.tap.y) >= impatience.distance) {
    return false;
  }
  lastSent.until = Math.max(lastSent.until, now + interval);
  return true;
}
