/*
 * Checks when a host's camera picture is sent to the back-end, using a painted canvas as the
 * camera. Each test turns the check on with `ask()`, then counts the challenges and the pictures,
 * which are separate requests: a challenge gives a nonce, and the picture must carry it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeLive, holdTime, pass, settle } from '../../testing/fake_live.ts';

let live: FakeLive;
let track: MediaStreamTrack;

const challenges = () => live.count('POST', '/lives/:id/presence/challenge');

beforeEach(async () => {
  live = new FakeLive();
  const canvas = Object.assign(document.createElement('canvas'), { width: 900, height: 1600 });
  canvas.getContext('2d')!.fillRect(0, 0, 900, 1600);
  const stream = canvas.captureStream(30);
  track = stream.getVideoTracks()[0]!;
  live.controller.media.local.stream = stream;
  live.backend
    .on('POST', '/lives/:id/presence/challenge', () => ({ nonce: 'n1' }))
    .on('POST', '/lives/:id/presence', () => ({ safety: { presenceEnabled: true, seen: true } }));
  await live.watch();
  // Set after joining, because the join response sets `isHosting` from its own role.
  live.controller.isHosting = true;
});
afterEach(() => {
  live.controller.dispose();
  track.stop();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const ask = (presenceEnabled = true) => live.controller.facts.apply({ safety: { presenceEnabled } });

test('a host who must confirm their presence sends one small picture of the camera for each challenge', async () => {
  ask();
  // Asks again while the first photo is under way, which must not request a second challenge.
  ask();
  await vi.waitFor(() => expect(live.controller.facts.safety.seen).toBe(true));
  const [{ body } = {}] = live.backend.sent('POST', '/lives/:id/presence');
  expect([challenges(), body?.nonce]).toEqual([1, 'n1']);
  const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${body?.image}`)).blob());
  // 900 × 1600 scaled by 0.32, so the proportions are kept.
  expect([picture.width, picture.height]).toEqual([288, 512]);
});

test('no picture is sent if the host switches the camera off while it is being taken', async () => {
  const made = vi.spyOn(OffscreenCanvas.prototype, 'convertToBlob');
  live.backend.on('POST', '/lives/:id/presence/challenge', () => {
    // The camera goes off after the first check has passed, so only the check after the capture
    // can stop the picture.
    live.controller.media.local.cameraEnabled = false;
    return { nonce: 'n1' };
  });
  ask();
  await vi.waitFor(() => expect(made).toHaveBeenCalled());
  await made.mock.results.at(-1)!.value;
  await settle();
  expect(live.count('POST', '/lives/:id/presence')).toBe(0);
});

test('challenges are requested at most once a minute, and not with the camera off or after the check has ended', async () => {
  holdTime('2026-12-30T12:00:00Z');
  // Without a nonce no picture follows, but the minute still counts from this request.
  live.backend.on('POST', '/lives/:id/presence/challenge', () => ({}));
  ask();
  await pass(59_000);
  expect(challenges()).toBe(1);
  await pass(2_000);
  expect(challenges()).toBe(2);
  live.controller.media.local.cameraEnabled = false;
  await pass(61_000);
  ask(false);
  await pass(61_000);
  await settle();
  expect(challenges()).toBe(2);
});
