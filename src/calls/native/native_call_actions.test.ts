import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeCallMedia } from '../../testing/fake_call_media.ts';
import { FakeChat } from '../../testing/fake_chat.ts';
import { holdTime, pass, settle } from '../../testing/fake_live.ts';
import {
  bindingId,
  callId,
  callInvitation,
  callPush,
  eventId,
  FakeNativeCalls,
} from '../../testing/fake_native_calls.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { ChatCallController } from '../call_controller.ts';
import { NativeCallActions } from './native_call_actions.ts';

let fake: FakeChat;
let native: FakeNativeCalls;
let calls: ChatCallController;
let media: FakeCallMedia[];

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  fake = new FakeChat();
  native = new FakeNativeCalls(fake.backend);
  media = [];
  fake.backend
    .on('GET', '/chat/calls/:id', () => ({ call: record({ status: 'active', revision: 2 }) }))
    .on('GET', '/chat/calls/active', () => ({ call: null }))
    .on('GET', '/chat/calls/:id/invitation', () => callInvitation())
    .on('POST', '/chat/calls/:id/action', ({ body, params }) => {
      const status = body?.action === 'accept' || body?.action === 'heartbeat' ? 'active' : 'ended';
      return { call: record({ id: params.id, status, revision: 2 }) };
    });
  calls = new ChatCallController(fake.chat, FakeCallMedia.factory(media));
  const notifications = native.notifications();
  calls.mediaOwner.device = new NativeCallActions(fake.chat, calls, notifications);
  await notifications.registered(native.registration());
  await fake.connect();
});
afterEach(() => {
  calls.dispose();
  fake.chat.dispose();
  appLifecycle.pause(false);
  window.orvikHost = undefined;
  vi.useRealTimers();
});

const record = (more: JsonMap = {}) => ({ ...(callInvitation().call as JsonMap), expiresAt: null, ...more });
const ring = (more?: JsonMap) => fake.socket.say({ type: 'call', call: record(more) });
const sent = () => fake.backend.sent('POST', '/chat/calls/:id/action').map(({ body }) => body);
const acknowledged = () => native.argumentsOf('ackAction');

/** Presses a button of the call notification. */
async function choose(action: string, more: JsonMap = {}): Promise<void> {
  native.actions.push({ action, nonce: action, event: callPush(), ...more });
  native.say({ type: 'action' });
  await settle();
}

test('a call answered on the notification connects, goes on while the app is paused, and can be ended there', async () => {
  await choose('accept');
  expect(sent()).toEqual([{ action: 'accept', notificationEventId: eventId }]);
  expect(media[0]?.steps).toEqual(['prepare', 'connect']);
  expect(acknowledged()).toEqual([{ nonce: 'accept', success: true }]);
  const shown = { callId, displayName: 'Bia', outgoing: false, video: false, bindingId, generation: '1' };
  expect(native.argumentsOf('startActive')).toEqual([shown]);

  appLifecycle.pause(true);
  await pass(20_000);
  expect([calls.call?.status, native.argumentsOf('touchActive').length]).toEqual(['active', 2]);

  await choose('end', { event: undefined, callId, bindingId, generation: '1' });
  expect([calls.call?.endedReason, media[0]?.steps.at(-1), sent().at(-1)]).toEqual([
    'ended',
    'close',
    { action: 'end' },
  ]);
  expect(native.argumentsOf('stopActive')).toEqual([{ callId }]);
});

test.each<[string, () => void, JsonMap]>([
  ['the device shows no call', () => Object.assign(native.responses, { startActive: false }), {}],
  ['it is a video call', () => {}, { kind: 'video' }],
])('pausing the app ends the call when %s', async (_, prepare, kind) => {
  prepare();
  fake.backend.on('POST', '/chat/calls/:id/action', () => ({
    call: record({ status: 'active', revision: 2, ...kind }),
  }));
  ring(kind);
  await calls.accept();
  appLifecycle.pause(true);
  expect([calls.busy, native.argumentsOf('stopActive')]).toEqual([false, [{ callId }]]);
});

test('hanging up on the notification works while the answered call is still connecting', async () => {
  vi.spyOn(FakeCallMedia.prototype, 'connect').mockReturnValueOnce(new Promise(() => {}));
  await choose('accept');
  expect([calls.call?.status, acknowledged()]).toEqual(['active', []]);
  await choose('end');
  expect([calls.busy, acknowledged()]).toEqual([false, [{ nonce: 'end', success: true }]]);
});

test('a running call ends when the device reports its end', async () => {
  await choose('accept');
  native.say({ type: 'ended', callId: 'another' });
  expect(calls.busy).toBe(true);
  native.say({ type: 'ended', callId });
  expect([calls.busy, media[0]?.steps.at(-1)]).toEqual([false, 'close']);
});

test('a call rejected on the notification stops ringing, and a late event does not start it again', async () => {
  ring();
  await choose('reject');
  expect([calls.call?.endedReason, sent()]).toEqual(['rejected', [{ action: 'reject', notificationEventId: eventId }]]);
  calls.dismiss();
  ring();
  expect(calls.call).toBeUndefined();
  ring({ status: 'ended' });
  expect(calls.call?.isEnded).toBe(true);
});

test('an answer waits while the app is paused, and an action without a nonce is ignored', async () => {
  appLifecycle.pause(true);
  await choose('accept');
  await choose('reject', { nonce: undefined });
  expect([sent(), acknowledged()]).toEqual([[], []]);
  native.actions.push({ action: 'accept', nonce: 'accept', event: callPush() });
  appLifecycle.pause(false);
  await settle();
  expect([calls.call?.status, acknowledged()]).toEqual(['active', [{ nonce: 'accept', success: true }]]);
});

test.each<[string, () => void, JsonMap?]>([
  ['another call rings', () => ring({ id: 'k2' })],
  ['the user is the caller', () => invite({ caller: { id: 'me' }, callee: { id: 'bia' } })],
  ['the call is over', () => invite({ status: 'ended' })],
  ['the device rang for an earlier registration', () => {}, { event: callPush({ bindingGeneration: '2' }) }],
  ['the action contains no push', () => {}, { event: undefined, callId }],
])('answering on the notification fails when %s', async (_, prepare, action) => {
  prepare();
  const before = calls.call;
  await choose('accept', action);
  expect([sent(), acknowledged(), calls.call]).toEqual([[], [{ nonce: 'accept', success: false }], before]);
});

const invite = (call: JsonMap) => fake.backend.on('GET', '/chat/calls/:id/invitation', () => callInvitation(call));
