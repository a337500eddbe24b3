/*
 * Drives real `SessionController` and `SessionApi` code against a fake back-end whose handlers
 * answer by method and path, then checks the state the controller shows. A controller from
 * `backend.session()` is already signed in, while `new SessionController(backend.api())` starts
 * without a user, and several cases depend on which one they take. Races are staged with promises
 * that a test settles by hand: it waits until a request has been sent, lets something else change
 * the session, and only then releases the response. The order of those steps is what each such
 * test is about, so moving one can leave it passing without testing anything.
 */
import { describe, expect, test } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend, type FakeHandler } from '../testing/fake_backend.ts';
import { SessionController } from './session_controller.ts';

/**
 * The `id` matters: `completeProfile` and `refreshSession` compare it with the signed-in user's,
 * so variants spread this object and change only the name.
 */
const ana = { id: 'me', publicId: '1001', displayName: 'Ana', role: 'user' };

/** Handles all requests of a restore; `me` handles GET /auth/me. */
function openBackend(me: FakeHandler = () => ({ user: ana })): FakeBackend {
  // A test replaces one of these responses by calling `on` again with the same method and path.
  return new FakeBackend()
    .on('GET', '/access/status', () => ({}))
    .on('GET', '/auth/options', () => ({ passwordEnabled: true, guestEnabled: true }))
    .on('GET', '/auth/me', me)
    .on('POST', '/access/connect', () => ({}))
    .on('POST', '/auth/logout', () => ({}));
}

/** Returns a handler that throws `backend.refuse(…)` or `backend.offline()`. */
const fail = (failure: unknown) => () => {
  throw failure;
};
/**
 * Taken from the prototype because the `test.each` tables are built before any back-end exists.
 * This works only while neither method uses `this`.
 */
const { refuse, offline } = FakeBackend.prototype;

/** Waits until the back-end has received this request. */
async function sent(backend: FakeBackend, method: string, path: string): Promise<void> {
  // Each round waits for a timer, not just a resolved promise, so that pending promise callbacks
  // can run in between. If the request is not sent, the loop ends only with the test's own
  // timeout.
  while (backend.sent(method, path).length === 0) await new Promise((resolve) => setTimeout(resolve));
}

describe('restoring the session', () => {
  test('finds the signed-in user', async () => {
    const session = openBackend().session();
    await session.restore();
    expect(session).toMatchObject({ phase: 'authenticated', user: { displayName: 'Ana' }, message: undefined });
    expect(session.authOptions.guestEnabled).toBe(true);
  });

  // The three rows take the three ways through `restoreFailed`: a 401 gives "anonymous" without a
  // message, another `ApiFailure` shows its own text, and an error of any other type, here from
  // parsing a user with too few fields, gets the general text.
  test.each([
    ['nobody signed in', fail(refuse(401)), 'anonymous', undefined],
    [
      'no connection',
      fail(offline()),
      'unavailable',
      'Não foi possível conectar ao Orvik. Confira sua conexão e tente novamente.',
    ],
    [
      'incomplete user data',
      () => ({ user: { id: 'me' } }),
      'unavailable',
      'Não foi possível recuperar sua sessão. Tente novamente.',
    ],
  ])('with %s', async (_, me, phase, message) => {
    // Must start without a user. With one, the 401 would go through `sessionLost`, which makes the
    // restore stale and shows that the session has ended.
    const session = new SessionController(openBackend(me).api());
    await session.restore();
    expect(session).toMatchObject({ phase, message, user: undefined });
  });

  test('stays under access review, whatever the other responses say', async () => {
    const late = Promise.withResolvers<JsonMap>();
    const backend = openBackend(() => late.promise);
    backend.on('GET', '/access/status', fail(refuse(403, 'ACCESS_REVIEW', 'Em análise.')));
    const session = backend.session();
    // Returns while GET /auth/me is still open, because `restore` awaits the access check first
    // and that one is refused.
    await session.restore();
    late.resolve({ user: ana });
    // `currentUser` sends this request just before it calls `onUserFound`. Once it has arrived,
    // the late user has been reported, and `userFound` must have ignored it because the phase is
    // no longer "checking".
    await sent(backend, 'POST', '/access/connect');
    expect(session).toMatchObject({ phase: 'unavailable', accessReview: true, message: 'Em análise.' });
  });

  // In the second row the 401 can change the client's session before the review arrives, and then
  // `onAccessReview` isn't called. `restoreFailed` has to set `accessReview` from the error code.
  test.each([
    ['a user', () => ({ user: ana })],
    ['no session', fail(refuse(401))],
  ])('shows the access review even if it has already found %s', async (_, me) => {
    const status = Promise.withResolvers<JsonMap>();
    const backend = openBackend(me);
    backend.on('GET', '/access/status', () => status.promise);
    const session = new SessionController(backend.api());
    const restored = session.restore();
    await sent(backend, 'GET', '/auth/me');
    // Gives the response of GET /auth/me time to be processed before the access check fails. There
    // is no common state to poll for: `restore` is still waiting for the access check, and a 401
    // without a user changes nothing visible.
    await new Promise((resolve) => setTimeout(resolve, 20));
    status.reject(refuse(403, 'ACCESS_REVIEW', 'Em análise.'));
    await restored;
    expect(session).toMatchObject({ phase: 'unavailable', accessReview: true, message: 'Em análise.' });
  });

  test.each([
    ['fails', offline(), false],
    ['puts the device under review', refuse(403, 'ACCESS_REVIEW', 'Em análise.'), true],
  ])('that %s keeps its result when the session turns out to have ended', async (_, failure, accessReview) => {
    const me = Promise.withResolvers<JsonMap>();
    const backend = openBackend(() => me.promise).on('GET', '/access/status', fail(failure));
    const session = new SessionController(backend.api());
    await session.restore();
    const shown = { phase: 'unavailable', accessReview, message: session.message };
    // The restore is over, so this 401 reaches only `sessionLost`, which returns at once without a
    // user. The rejection itself is handled by the `Promise.allSettled` in `restore`.
    me.reject(refuse(401));
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(session).toMatchObject(shown);
  });

  test('shows after the given time that the back-end is silent, and still takes its late response', async () => {
    const me = Promise.withResolvers<JsonMap>();
    const session = openBackend(() => me.promise).session();
    // After 20 ms the timer changes only the phase and leaves `generation` alone. The restore
    // therefore stays current and can still sign the user in.
    const restored = session.restore(20);
    await expect.poll(() => session.phase).toBe('unavailable');
    me.resolve({ user: ana });
    await restored;
    expect(session.phase).toBe('authenticated');
  });

  test('a second restore replaces the first', async () => {
    const first = Promise.withResolvers<JsonMap>();
    const responses = [first.promise, { user: ana }];
    const backend = openBackend(() => responses.shift());
    const session = backend.session();
    const early = session.restore();
    // Makes sure that the first restore has taken the pending promise, so that the second one gets
    // the user that is ready.
    await sent(backend, 'GET', '/auth/me');
    await session.restore();
    first.resolve({ user: { ...ana, displayName: 'Outra' } });
    await early;
    expect(session.user?.displayName).toBe('Ana');
  });
});

test('a 401 response while signed in ends the session', async () => {
  const backend = openBackend();
  const session = backend.session();
  backend.on('GET', '/wallet', fail(refuse(401)));
  await session.api.request('GET', '/wallet').catch(() => {});
  expect(session).toMatchObject({
    phase: 'anonymous',
    user: undefined,
    message: 'Sua sessão terminou. Entre novamente para continuar.',
  });
});

describe('signing in', () => {
  test('opens a session only if the response contains one', async () => {
    const backend = openBackend();
    const responses = [{ challengeId: 'c1' }, { user: ana, accessToken: 'new' }];
    backend.on('POST', '/auth/register', () => responses.shift());
    const session = new SessionController(backend.api());
    // Sets `loginRequested`, so that the `false` expected below shows that `enter` has reset it.
    session.requestLogin();
    expect(await session.authenticateAction('register', { email: 'a@b.c' })).toEqual({ challengeId: 'c1' });
    expect(session.user).toBeUndefined();
    await session.authenticateAction('register', { email: 'a@b.c' });
    expect(session).toMatchObject({ phase: 'authenticated', loginRequested: false, busy: false });
    // `authAction` adds `client` because "register" is one of the session actions. The last
    // request is still the registration, since accepting a session sends nothing when the token
    // can be stored.
    expect(backend.requests.at(-1)!.body).toEqual({ email: 'a@b.c', client: 'native' });
  });
});

describe('signing out', () => {
  test('ends the session even if a hook before it fails', async () => {
    const session = openBackend().session();
    session.signOutHooks.add(() => Promise.reject(new Error('push')));
    await session.signOut();
    expect(session).toMatchObject({ phase: 'anonymous', user: undefined, busy: false });
  });

  test('ends the session when the page is closed while a hook is waiting for a response', async () => {
    const backend = openBackend();
    const session = backend.session();
    session.signOutHooks.add(() => new Promise(() => {}));
    void session.signOut();
    // `signOut` runs without a pause up to its `Promise.race`, so the `pagehide` listener is
    // already registered here. The hook never settles, so only this event lets the sign-out go on.
    dispatchEvent(new PageTransitionEvent('pagehide'));
    await sent(backend, 'POST', '/auth/logout');
  });

  test('keeps the user signed in without a connection, and shows the reason', async () => {
    const backend = openBackend();
    backend.on('POST', '/auth/logout', fail(offline()));
    const session = backend.session();
    // The second call returns at once because the first has already set `busy`, hence the single
    // request below.
    await Promise.all([session.signOut(), session.signOut()]);
    expect(backend.sent('POST', '/auth/logout')).toHaveLength(1);
    expect(session).toMatchObject({ phase: 'authenticated', busy: false });
    expect(session.message).toContain('Não foi possível conectar');
  });

  test('shows no message when another request finds the session ended before the response', async () => {
    const logout = Promise.withResolvers<JsonMap>();
    const backend = openBackend().on('POST', '/auth/logout', () => logout.promise);
    backend.on('GET', '/wallet', fail(refuse(401)));
    const session = backend.session();
    const signOut = session.signOut();
    await sent(backend, 'POST', '/auth/logout');
    // `sessionLost` runs while `signingOut` is set, so it drops the user but sets no message.
    // `logout` then sees a changed `sessionGeneration` and returns false, and `signOut` leaves the
    // state as it is.
    await session.api.request('GET', '/wallet').catch(() => {});
    logout.resolve({});
    await signOut;
    expect(session).toMatchObject({ phase: 'anonymous', user: undefined, busy: false, message: undefined });
  });

  test("doesn't stay busy when a restore replaces it", async () => {
    const logout = Promise.withResolvers<JsonMap>();
    const backend = openBackend().on('POST', '/auth/logout', () => logout.promise);
    const session = backend.session();
    const signOut = session.signOut();
    await sent(backend, 'POST', '/auth/logout');
    await session.restore();
    // The restore has increased `generation` and reset `busy`, so the old sign-out may neither
    // show this error nor touch `busy` when it ends.
    logout.reject(backend.refuse(500));
    await signOut;
    expect(session).toMatchObject({ phase: 'authenticated', busy: false });
  });
});

test('a completed profile wins over the older response of a refresh', async () => {
  const me = Promise.withResolvers<JsonMap>();
  const backend = openBackend(() => me.promise).on('POST', '/auth/profile', () => ({
    user: { ...ana, displayName: 'Nova' },
  }));
  const session = backend.session();
  const refresh = session.refreshSession();
  // `refreshSession` notes `userRevision` right before this request. If the profile were completed
  // earlier, the revision would match and the old name would be accepted.
  await sent(backend, 'GET', '/auth/me');
  await session.completeProfile('Nova');
  me.resolve({ user: ana });
  await refresh;
  expect(session.user?.displayName).toBe('Nova');
});

describe('deleting the account', () => {
  const deletion = '/me/account-deletion';
  const receipt = '/account-deletion/receipt';

  test('retries with the same receipt token, and keeps the session until the deletion is confirmed', async () => {
    const backend = openBackend();
    // The second response reports a completed deletion, but for "other" instead of "r1", so it
    // doesn't count as a confirmation.
    const responses = [backend.refuse(403, 'WRONG_PASSWORD'), { requestId: 'other', status: 'completed' }];
    backend.on('POST', deletion, () => {
      const response = responses.shift();
      if (response && 'code' in response) throw response;
      return response;
    });
    const session = backend.session();
    await expect(session.deleteAccount({}, 'r1')).rejects.toMatchObject({ code: 'WRONG_PASSWORD' });
    await expect(session.deleteAccount({}, 'r1')).rejects.toMatchObject({
      source: 'O servidor não confirmou a exclusão. Sua sessão foi mantida.',
    });
    expect(session).toMatchObject({ phase: 'authenticated', busy: false });
    const [first, second] = backend.sent('POST', deletion).map((request) => request.body!.receiptToken);
    expect(first).toMatch(/^[\w-]{43}$/);
    // Both attempts have the same user, session generation and request ID, which together form the
    // key passed to `deletions.begin`.
    expect(second).toBe(first);
    expect(backend.sent('POST', receipt)).toHaveLength(0);
  });

  test.each([401, 503])('looks up the receipt after a response %i', async (status) => {
    const backend = openBackend();
    backend.on('POST', deletion, fail(refuse(status)));
    backend.on('POST', receipt, () => ({ requestId: 'r1', status: 'pending' }));
    const session = backend.session();
    const { sessionGeneration } = session.api;
    expect(await session.deleteAccount({}, 'r1')).toMatchObject({ status: 'pending' });
    expect(session).toMatchObject({
      phase: 'anonymous',
      loginRequested: true,
      message: undefined,
      deletionReceipt: { requestId: 'r1' },
    });
    // After a 401 the client has already dropped the session, which `wasDroppedSince` recognizes,
    // so `clearSession` is skipped. After a 503 the session is still there and `clearSession` ends
    // it. Starting from 4, both ways must end at 5, not 6.
    expect(session.api.sessionGeneration, 'the session is dropped once').toBe(sessionGeneration + 1);
  });

  test('shows the receipt when the response is lost and the session turns out to have ended', async () => {
    const backend = openBackend().on('POST', deletion, fail(offline())).on('POST', receipt, fail(offline()));
    const session = backend.session();
    await expect(session.deleteAccount({}, 'r1')).rejects.toMatchObject({ status: 0 });
    expect(session.phase).toBe('authenticated');

    backend
      .on('GET', '/wallet', fail(refuse(401)))
      .on('POST', receipt, () => ({ requestId: 'r1', status: 'completed' }));
    await expect(session.api.request('GET', '/wallet')).rejects.toMatchObject({ status: 401 });
    // Polls because `sessionLost` starts the search for the receipt without waiting for it.
    // Finding the receipt also removes the message about the ended session.
    await expect.poll(() => session.deletionReceipt).toMatchObject({ status: 'completed' });
    expect(session).toMatchObject({ phase: 'anonymous', loginRequested: true, message: undefined });
  });

  test('shows the receipt also after a reload before the response', async () => {
    const backend = openBackend().on('POST', deletion, () => new Promise(() => {}));
    // This promise never settles, as if the page were reloaded during the request. The second
    // controller below has only what was kept outside the first one.
    void backend.session().deleteAccount({}, 'r1');
    // The 401 leads `restoreFailed` to look for a lost receipt. The handler echoes the ID it is
    // sent, so "r1" in the result shows that the new controller knew the pending deletion.
    backend
      .on('GET', '/auth/me', fail(refuse(401)))
      .on('POST', receipt, ({ body }) => ({ requestId: body!.requestId, status: 'completed' }));
    const session = new SessionController(backend.api());
    await session.restore();
    await expect.poll(() => session.deletionReceipt).toMatchObject({ requestId: 'r1' });
    expect(session.loginRequested).toBe(true);
  });
});

test("the ranking's availability is requested once in 30 seconds, unless forced", async () => {
  const backend = openBackend().on('GET', '/rankings/availability', () => ({ normalEnabled: true }));
  const session = backend.session();
  // The forced call joins the request that is already running, so the two calls send one. The next
  // call is too early to send another, and only the forced one after it raises the count to two.
  await Promise.all([session.refreshRankingAvailability(), session.refreshRankingAvailability(true)]);
  await session.refreshRankingAvailability();
  expect(backend.requests).toHaveLength(1);
  await session.refreshRankingAvailability(true);
  expect(backend.requests).toHaveLength(2);
  expect(session.rankingAvailable).toBe(true);
});
