/*
 * Tests what becomes of a gift when its response is lost, refused, late or arrives after the
 * sender has left. An attempt without a clear answer stays in `localStorage` under its idempotency
 * key. It is sent again with the same body, either by another `send` with that key or by the check
 * for unconfirmed gifts once the live has ended. The tests share one fake live watched by the user
 * `me`, and compare the request bodies that its backend has recorded. `settle` lets pending work
 * finish, and `pass` moves the held clock.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { LiveGift } from '../../gifts/live_gift.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { chatLine, FakeLive, holdTime, pass, person, settle } from '../../testing/fake_live.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { LiveRoom } from '../room/live_room.ts';
import { checkUnconfirmedGifts } from './unconfirmed_live_gifts.ts';

// With `spy`, the real snack bar still runs and its calls are recorded.
vi.mock('../../toolkit/snack_bar.tsx', { spy: true });

let live: FakeLive;
const rose = new LiveGift({ id: 'rose', name: 'Rosa', diamonds: '10' });
const crown = new LiveGift({ id: 'crown', name: 'Coroa', diamonds: '90', special: { chest: true } });
/**
 * Tests spread this order and change single fields. Its key `um` identifies the attempt, so an
 * order with the same key counts as the same gift.
 */
const order = { gift: rose, quantity: 2, targetRoomId: 'sala', idempotencyKey: 'um', source: 'wallet' } as const;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  live = new FakeLive();
  live.backend.on('POST', '/lives/:id/gifts', () => ({
    message: { ...chatLine(120), type: 'gift', user: person('me') },
    wallet: { balance: '80' },
  }));
  await live.watch();
});
afterEach(() => {
  vi.restoreAllMocks();
  live.controller.dispose();
  // An attempt left in storage would be restored by the live of the next test.
  localStorage.clear();
  vi.useRealTimers();
});

/**
 * Request bodies in the order they were sent. Equal bodies mean that the idempotency key was
 * repeated too.
 */
const sent = () => live.backend.sent('POST', '/lives/:id/gifts').map(({ body }) => body);

test('after a lost response, only the same gift can be sent again', async () => {
  live.backend.on('POST', '/lives/:id/gifts', () => {
    throw live.backend.offline();
  });
  await expect(live.controller.giftSending.send(order)).rejects.toThrow();
  // A new key would be a second gift while the first may already be paid, so it is refused without
  // a request.
  await expect(live.controller.giftSending.send({ ...order, idempotencyKey: 'dois' })).rejects.toMatchObject({
    code: 'GIFT_PENDING',
  });
  live.backend.on('POST', '/lives/:id/gifts', () => ({ wallet: { balance: '80' } }));
  // The key is still `um`, so the crown, the 99 and the inventory are ignored and the first order
  // goes out unchanged: 2 roses from the wallet.
  await live.controller.giftSending.send({ ...order, gift: crown, quantity: 99, source: 'inventory' });
  expect(sent()[1]).toEqual(sent()[0]);
  expect(sent()[0]).toEqual({
    giftId: 'rose',
    giftRevision: 1,
    quantity: 2,
    idempotencyKey: 'um',
    targetRoomId: 'sala',
    source: 'wallet',
  });
  expect(live.controller.giftSending.attempt).toBeUndefined();
  expect(live.controller.facts.balance).toBe(80n);
});

test('an unconfirmed gift is retried after the live has ended, until there is a response', async () => {
  // Each request puts its own `reject` here, so a call to `lose` fails the latest one.
  let lose = (_: unknown) => {};
  live.backend.on('POST', '/lives/:id/gifts', () => new Promise((_, reject) => (lose = reject)));
  const sending = live.controller.giftSending.send(order);
  await settle();
  live.controller.changePhase('ended');
  live.controller.dispose();
  lose(live.backend.offline());
  await expect(sending).rejects.toThrow();
  await settle();
  // This fails the second request, which was started after the controller had been disposed. The
  // gift is still stored afterwards.
  lose(live.backend.offline());
  await settle();
  expect(localStorage).toHaveLength(1);

  live.backend.on('POST', '/lives/:id/gifts', () => ({ wallet: { balance: '80' } }));
  await pass(60_000);
  // Three equal requests: the first, one right after its failure, and one within the next minute.
  expect(sent()).toEqual(Array(3).fill(sent()[0]));
  expect(localStorage).toHaveLength(0);
});

test('after signing in, the sender is told about a gift for a live that has ended, but nothing is sent to a running one', async () => {
  const refuse = (status: number, code: string) => () => {
    throw live.backend.refuse(status, code);
  };
  const gifts = live.backend.on('POST', '/lives/:id/gifts', refuse(503, 'DOWN'));
  await expect(live.controller.giftSending.send(order)).rejects.toThrow();
  // A 401 doesn't say whether the first attempt was paid.
  gifts.on('POST', '/lives/:id/gifts', refuse(401, 'UNAUTHORIZED'));
  await expect(live.controller.giftSending.send(order)).rejects.toThrow();

  // Acts as a later page load: a new backend with its own record of requests, but the same
  // `localStorage`. The result lists only what this call has sent.
  const back = async (status: string) => {
    const device = new FakeBackend()
      .on('GET', '/lives/:id', () => ({ live: { status } }))
      .on('POST', '/lives/:id/gifts', () => ({}));
    checkUnconfirmedGifts(device.session());
    await settle();
    return device.sent('POST', '/lives/:id/gifts').map(({ body }) => body);
  };
  // A running live gets nothing and the gift stays stored. Once the live has ended the original
  // body is sent, and the confirmation removes the gift, so the last call finds nothing.
  expect(await back('live')).toEqual([]);
  expect(await back('ended')).toEqual([sent()[0]]);
  expect(await back('ended')).toEqual([]);
});

test('a sender who left a running live is told about the gift when the live is over', async () => {
  // The handler reads this variable on every request, so a later assignment changes what the next
  // check sees.
  let status = 'live';
  live.backend
    .on('GET', '/lives/:id', () => ({ live: { status } }))
    .on('POST', '/lives/:id/gifts', () => {
      throw live.backend.offline();
    });
  await expect(live.controller.giftSending.send(order)).rejects.toThrow();
  live.backend.on('POST', '/lives/:id/gifts', () => ({}));
  live.controller.dispose();
  await pass(60_000);
  // A minute has passed, but the live was still running, so there is only the first request.
  expect(sent()).toHaveLength(1);
  status = 'ended';
  await pass(60_000);
  expect(sent()).toEqual(Array(2).fill(sent()[0]));
  expect(localStorage).toHaveLength(0);
});

test('an unconfirmed gift is not sent again if its sender signs out while the state of the live is loading', async () => {
  // Holds back the state of the live, so that the sign-out falls between that request and the one
  // for the gift.
  const state = Promise.withResolvers<object>();
  live.backend
    .on('GET', '/lives/:id', () => state.promise)
    .on('POST', '/lives/:id/gifts', () => {
      throw live.backend.refuse(503, 'DOWN');
    });
  await expect(live.controller.giftSending.send(order)).rejects.toThrow();
  const session = live.backend.session();
  checkUnconfirmedGifts(session);
  await settle();
  await session.api.clearSession();
  state.resolve({ live: { status: 'ended' } });
  await settle();
  // One request and one stored gift: the sender can still be told after signing in again.
  expect([sent().length, localStorage.length]).toEqual([1, 1]);
});

test('a sender who signs out and in again while the gift is being confirmed is told at once', async () => {
  live.backend
    .on('GET', '/lives/:id', () => ({ live: { status: 'ended' } }))
    .on('POST', '/lives/:id/gifts', () => {
      throw live.backend.refuse(503, 'DOWN');
    });
  await expect(live.controller.giftSending.send(order)).rejects.toThrow();
  const session = live.backend.session();
  checkUnconfirmedGifts(session);
  await settle();
  // The first attempt and the repeat for the ended live, both refused with 503.
  expect(sent()).toHaveLength(2);

  live.backend.on('POST', '/lives/:id/gifts', () => ({}));
  await session.api.clearSession();
  // The clock isn't moved here, so the third request comes from this check and not from a timed
  // retry.
  checkUnconfirmedGifts(session);
  await settle();
  expect(sent()).toEqual(Array(3).fill(sent()[0]));
  expect(localStorage).toHaveLength(0);
});

test.each([
  { response: 'a confirmation', respond: () => ({}) },
  {
    response: 'a refusal',
    // A clear refusal would normally settle the attempt, but here it arrives when the sender is no
    // longer signed in.
    respond: () => {
      throw live.backend.refuse(409, 'LIVE_ENDED');
    },
  },
  {
    response: 'no response',
    respond: () => {
      throw live.backend.offline();
    },
  },
])('after a sign-out, a gift with $response stays stored for its sender and is not sent again', async ({ respond }) => {
  // Keeps the response back until the sender has signed out and the controller is disposed.
  const arrival = Promise.withResolvers<void>();
  live.backend.on('POST', '/lives/:id/gifts', () => arrival.promise.then(respond));
  const sending = live.controller.giftSending.send(order).catch(() => {});
  await settle();
  live.controller.changePhase('ended');
  await live.controller.api.clearSession();
  live.controller.dispose();
  arrival.resolve();
  await sending;
  await settle();
  expect(sent()).toHaveLength(1);
  // The gift stays stored whatever the response was, even a confirmation.
  expect(localStorage).toHaveLength(1);
});

test.each([
  { response: 'confirmation', told: 'Presente enviado.', respond: () => ({}) },
  {
    response: 'refusal',
    told: 'A live terminou antes do seu presente. Nada foi cobrado.',
    respond: () => {
      throw live.backend.refuse(409, 'LIVE_ENDED');
    },
  },
])(
  'a $response that arrives after the sender signed out is shown to that user only',
  async ({ response, told, respond }) => {
    live.backend
      .on('GET', '/lives/:id', () => ({ live: { status: 'ended' } }))
      .on('POST', '/lives/:id/gifts', () => {
        throw live.backend.refuse(503, 'DOWN');
      });
    // The 503 leaves a stored gift for the check below. Each case uses its own key, so the two are
    // different gifts.
    await expect(live.controller.giftSending.send({ ...order, idempotencyKey: response })).rejects.toThrow();
    // Forgets earlier messages, so that the assertions below see only those shown from here on.
    vi.mocked(showSnackBar).mockClear();
    const arrival = Promise.withResolvers<void>();
    live.backend.on('POST', '/lives/:id/gifts', () => arrival.promise.then(respond));
    const session = live.backend.session();
    checkUnconfirmedGifts(session);
    await settle();
    await session.api.clearSession();
    arrival.resolve();
    await settle();
    expect(showSnackBar).not.toHaveBeenCalled();
    // Another user on the same device must not learn about this gift.
    checkUnconfirmedGifts(live.backend.session({ id: 'other' }));
    await settle();
    expect(showSnackBar).not.toHaveBeenCalled();
    checkUnconfirmedGifts(live.backend.session());
    await settle();
    // Exactly one message, with the text for the response that arrived while nobody was signed in.
    expect(vi.mocked(showSnackBar).mock.calls).toEqual([[told]]);
  },
);

test('an unconfirmed gift is restored when its sender returns to the live or reloads the page', async () => {
  const respond = (give: () => object) => live.backend.on('POST', '/lives/:id/gifts', give);
  // Replaces `live`, so `sent` and `afterEach` use the new one from then on. Its backend is new as
  // well, which is why `respond` is called again after a return.
  const comeBack = async (liveId = 'sala') => {
    live.controller.dispose();
    live = new FakeLive();
    await live.watch(liveId);
  };
  await comeBack();
  respond(() => {
    throw live.backend.offline();
  });
  await expect(live.controller.giftSending.send(order)).rejects.toThrow();
  const [first] = sent();

  await comeBack('outra');
  // The gift belongs to the room `sala`, so another live doesn't offer it.
  expect(live.controller.giftSending.attempt).toBeUndefined();
  await comeBack();
  const { attempt } = live.controller.giftSending;
  // The gift is rebuilt from storage, including its price as a bigint.
  expect(attempt).toMatchObject({ gift: { name: 'Rosa', diamonds: 10n }, quantity: 2 });
  respond(() => ({}));
  await live.controller.giftSending.send({ ...order, idempotencyKey: attempt!.idempotencyKey });
  // The new backend has recorded one request, and it equals the one that the old backend lost.
  expect(sent()).toEqual([first]);
  await comeBack();
  expect(live.controller.giftSending.attempt).toBeUndefined();
});

test('two tabs in one live share the unconfirmed gift until one of them has a response', async () => {
  const other = new FakeLive();
  // `afterEach` disposes only `live`, so the second one needs its own cleanup.
  onTestFinished(() => other.controller.dispose());
  await other.watch();
  // Browsers send storage events only to other tabs. Here both "tabs" are one page.
  const tell = () => dispatchEvent(new StorageEvent('storage', { key: null }));
  let respond = (_: object) => {};
  live.backend.on('POST', '/lives/:id/gifts', () => new Promise((resolve) => (respond = resolve)));
  const sending = live.controller.giftSending.send(order);
  await settle();
  // This tab has sent nothing itself. It is refused because of the gift that the first tab has
  // stored.
  await expect(other.controller.giftSending.send({ ...order, idempotencyKey: 'dois' })).rejects.toMatchObject({
    code: 'GIFT_PENDING',
  });
  expect(other.controller.giftSending.attempt).toMatchObject({ idempotencyKey: 'um', quantity: 2 });

  live.controller.dispose();
  // The response arrives after the first controller is disposed and still clears the stored gift.
  // The other tab notices only through the storage event.
  respond({});
  await sending;
  tell();
  expect(other.controller.giftSending.attempt).toBeUndefined();
});

test("no gift is sent when its idempotency key can't be stored", async () => {
  // The mock is on the prototype because `localStorage` inherits its methods from there.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  await expect(live.controller.giftSending.send(order)).rejects.toMatchObject({ code: 'not_kept' });
  // The key has to be stored before the request. Otherwise a lost response would leave a gift that
  // can't be repeated under the same key.
  expect(sent()).toEqual([]);
  expect(live.controller.giftSending.sending).toBe(false);
});

// Each row has the status, the code, whether the attempt is kept, and the number of catalog
// requests. A changed gift is a final answer, so the attempt is dropped and the catalog loaded
// once. With 429 and 503 the same gift can be tried again.
test.each([
  [409, 'GIFT_CHANGED', false, 1],
  [429, 'SLOW_DOWN', true, 0],
  [503, 'DOWN', true, 0],
])('a refusal with %i (%s) keeps the attempt: %s', async (status, code, kept, catalogs) => {
  live.backend.on('GET', '/lives/gifts', () => ({ gifts: [] }));
  live.backend.on('POST', '/lives/:id/gifts', () => {
    throw live.backend.refuse(status, code);
  });
  await expect(live.controller.giftSending.send(order)).rejects.toMatchObject({ code });
  expect(live.controller.giftSending.attempt !== undefined).toBe(kept);
  expect(live.controller.giftSending.sending).toBe(false);
  expect(live.count('GET', '/lives/gifts')).toBe(catalogs);
});

test('a paid gift is never reported as failed, even if the response is unreadable', async () => {
  // The avatar address is a number, which can't be read as text. The request has succeeded
  // nevertheless, so `send` must resolve and clear the attempt.
  live.backend.on('POST', '/lives/:id/gifts', () => ({ live: { host: { avatarUrl: 7 } } }));
  await live.controller.giftSending.send(order);
  expect(live.controller.giftSending.attempt).toBeUndefined();
});

test('gifts can be sent to this room or to a duo partner, but not to oneself', async () => {
  const toPartner = { ...order, targetRoomId: 'par' };
  // Before the duo starts, `par` is no valid target. The same order is accepted after `joinDuo`.
  await expect(live.controller.giftSending.send(toPartner)).rejects.toThrow('não está mais disponível');
  live.joinDuo({ id: 'par', host: person('eva') });
  await live.controller.giftSending.send(toPartner);
  // A gift for the partner's room adds no line to this room's chat, though the response contains a
  // message.
  expect(live.texts).toEqual([]);
  await expect(live.controller.giftSending.send({ ...order, gift: crown, source: 'inventory' })).rejects.toMatchObject({
    code: 'SPECIAL_GIFT_WALLET_ONLY',
  });
  live.controller.room = new LiveRoom({ id: 'sala', host: person('me') });
  await expect(live.controller.giftSending.send(order)).rejects.toThrow('sua própria live');
  // Of the four orders only the one to the partner was sent; the others were refused before any
  // request.
  expect(sent()).toHaveLength(1);
});

test('`received` lists gifts from others to this room', () => {
  const gift = (id: number, user: string, targetRoomId?: string) => ({
    ...chatLine(id),
    type: 'gift',
    user: person(user),
    gift: { name: 'Rosa', targetRoomId },
  });
  const messages = [
    gift(101, 'rui'),
    gift(102, 'me'),
    gift(103, 'rui', 'par'),
    gift(104, 'eva', 'sala'),
    chatLine(105),
  ];
  live.socket.say({ type: 'messages', messages });
  // 102 is the user's own, 103 is for the room `par`, and 105 is no gift. 101 names no target and
  // counts for this room, like 104, which names it.
  expect(live.controller.giftSending.received.map(({ id }) => id)).toEqual(['101', '104']);
});
