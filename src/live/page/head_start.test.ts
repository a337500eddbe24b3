/*
 * Runs the head start against a fake back-end but with real media: camera tracks pass through a
 * relay in the page, and the early picture plays them. `arrival` starts it with a session that is
 * still being checked. The tests then change the session's fields, notify its subscribers, and
 * look at the video element in the document, the requests sent and the `settled` callback. The
 * running head start is kept in a static field, so it has to be cleared between tests.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { jsonMap } from '../../data/json.ts';
import { RelayLink } from '../../media/relay/relay_link.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { PageRelay } from '../../testing/page_relay.ts';
import { LiveHeadStart } from './head_start.ts';

const relay = new PageRelay();
afterEach(() => {
  // A `take` that doesn't match gives up whatever is still running. Otherwise its picture, timer
  // and controller would reach into the next test.
  LiveHeadStart.take('', '');
});

/** A back-end with one live, and a session that is still being restored. */
async function arrival() {
  const camera = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
  for (const track of camera.getTracks()) relay.incoming.addTrack(track);
  const live = { id: 'sala', status: 'live', source: 'camera', host: { id: 'host' } };
  const backend = new FakeBackend()
    .on('GET', '/lives/:id', () => ({ live }))
    .on('POST', '/lives/:id/join', () => ({ peerId: 'peer', role: 'viewer', live, iceServers: [], media: {} }))
    .on('POST', '/lives/:id/media', async ({ body }) => {
      // Answers the offer of the link with a real session description, without which no video
      // would arrive.
      const { sdp } = jsonMap(body?.description);
      return { description: { type: 'answer', sdp: await relay.answer(String(sdp)) } };
    })
    .on('POST', '/lives/:id/heartbeat', () => ({}))
    .on('GET', '/lives/:id/events', () => ({}))
    .on('POST', '/lives/:id/leave', () => ({}));
  const session = backend.session();
  // With this phase and no `restoringUser`, the constructor's first look at the session returns
  // early, so nothing is joined until a test names the user.
  session.phase = 'checking';
  const settled = vi.fn();
  const link = new RelayLink();
  link.warmUp();
  // Sent before the head start exists, which receives the pending response. The first test
  // therefore expects a single request for the live's details.
  const response = session.api.request('GET', '/lives/sala');
  new LiveHeadStart(session, 'sala', { link, response }, settled);
  return { backend, session, settled };
}

/**
 * `clearMessage` serves to notify the subscribers, so that the head start reads the new phase.
 * This happens synchronously: some tests expect `settled` directly afterwards.
 */
function enter(session: SessionController, phase: SessionController['phase']): void {
  session.phase = phase;
  session.clearMessage();
}

test('joins the live of a link once the user is known, and shows its picture until the page does', async () => {
  const { backend, session, settled } = await arrival();
  expect(backend.sent('POST', '/lives/sala/join')).toHaveLength(0);
  // While the session is being restored, the picture has no time limit. On a busy machine its first frame takes long.
  session.restoringUser = session.user;
  session.clearMessage();
  await vi.waitFor(() => expect(settled).toHaveBeenCalled(), 20_000);
  const early = document.querySelector('video')!;
  // The width stays 0 until the video knows its dimensions, so this tells a playing picture from
  // an empty element.
  expect(early.videoWidth).toBeGreaterThan(0);

  const controller = LiveHeadStart.take('sala', 'me')!;
  onTestFinished(() => controller.dispose());
  expect(controller.room?.id).toBe('sala');
  // The first `take` has cleared the running head start, so the controller can't be handed out
  // twice.
  expect(LiveHeadStart.take('sala', 'me')).toBeUndefined();
  // Plays the part of the live's page. It must be in the document, where the early picture listens
  // for `loadeddata`, and must play the same stream to be recognised.
  const page = document.body.appendChild(document.createElement('video'));
  onTestFinished(() => page.remove());
  page.muted = true;
  page.srcObject = early.srcObject;
  await page.play();
  await vi.waitFor(() => expect(early.isConnected).toBe(false));
  expect(backend.sent('GET', '/lives/sala')).toHaveLength(1);
});

test('shows no early picture over a page that was there before', async () => {
  const { session } = await arrival();
  enter(session, 'authenticated');
  // Taken before video has arrived. When it does arrive, this head start is no longer the running
  // one, so no early picture is added.
  const controller = LiveHeadStart.take('sala', 'me')!;
  onTestFinished(() => controller.dispose());
  await vi.waitFor(() => expect(controller).toMatchObject({ phase: 'connected', media: { hasVideo: true } }), 8_000);
  expect(document.querySelector('video')).toBeNull();
});

test.each([
  ['another live is opened', () => LiveHeadStart.take('outra', 'me')],
  ['another user has signed in', () => LiveHeadStart.take('sala', 'you')],
])('leaves the live again when %s', async (_when, take) => {
  const { backend, session } = await arrival();
  enter(session, 'authenticated');
  await vi.waitFor(() => expect(document.querySelector('video')).not.toBeNull(), 8_000);
  // The mismatch gives up at once, so the picture is gone by the next line, while the request to
  // leave may follow later.
  expect(take()).toBeUndefined();
  expect(document.querySelector('video')).toBeNull();
  await vi.waitFor(() => expect(backend.sent('POST', '/lives/sala/leave')).toHaveLength(1));
});

test("joins as soon as the user is known, and leaves again when the session can't be restored", async () => {
  const { backend, session, settled } = await arrival();
  session.restoringUser = session.user;
  session.clearMessage();
  await vi.waitFor(() => expect(backend.sent('POST', '/lives/sala/join')).toHaveLength(1));
  // Joining alone doesn't settle: the first screen still waits for a picture or for a reason to
  // stop waiting.
  expect(settled).not.toHaveBeenCalled();
  // Once the check is over without a user, the head start gives up and disposes the controller
  // that has already joined.
  session.user = undefined;
  enter(session, 'unavailable');
  expect(settled).toHaveBeenCalled();
  await vi.waitFor(() => expect(backend.sent('POST', '/lives/sala/leave')).toHaveLength(1));
});

// Going back is noticed through the changed path. Disposing a controller that was already taken
// reaches the picture through the closing of its link.
test.each([
  ['goes back before there is a page', () => history.back()],
  ['closes the page at once', () => LiveHeadStart.take('sala', 'me')!.dispose()],
])('the early picture is removed when the user %s', async (_when, leave) => {
  // Must come before `arrival`, because the head start remembers the path at its construction and
  // compares with it after `history.back()`.
  history.pushState(null, '', '/live/sala');
  const { backend, session } = await arrival();
  enter(session, 'authenticated');
  await vi.waitFor(() => expect(document.querySelector('video')).not.toBeNull(), 8_000);
  leave();
  await vi.waitFor(() => expect(document.querySelector('video')).toBeNull());
  await vi.waitFor(() => expect(backend.sent('POST', '/lives/sala/leave')).toHaveLength(1));
});

test("doesn't delay the first screen for users who have to sign in first", async () => {
  const { backend, session, settled } = await arrival();
  session.user = undefined;
  // No controller exists yet, so giving up just closes the prepared link and calls `settled`
  // within this call.
  enter(session, 'anonymous');
  expect(settled).toHaveBeenCalled();
  expect(backend.sent('POST', '/lives/sala/join')).toHaveLength(0);
});
