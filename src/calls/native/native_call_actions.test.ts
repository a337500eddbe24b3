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
  calls.held.device = new NativeCallActions(fake.chat, calls, notifications);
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

/** The person presses a button of the device's notification. */
async function choose(action: string, more: JsonMap = {}): Promise<void> {
  native.actions.push({ action, nonce: action, event: callPush(), ...more });
  native.say({ type: 'action' });
  await settle();
}

test('a call answered on the device connects, goes on while the app is asleep, and ends on the device', async () => {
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
  ['the device shows no call', () => Object.assign(native.answers, { startActive: false }), {}],
  ['it has a picture', () => {}, { kind: 'video' }],
])('a call ends with the sleep of the app when %s', async (_, prepare, kind) => {
  prepare();
  fake.backend.on('POST', '/chat/calls/:id/action', () => ({
    call: record({ status: 'active', revision: 2, ...kind }),
  }));
  ring(kind);
  await calls.accept();
  appLifecycle.pause(true);
  expect([calls.busy, native.argumentsOf('stopActive')]).toEqual([false, [{ callId }]]);
});

test('whoever hangs up on the device while the answer still connects is not kept waiting', async () => {
  vi.spyOn(FakeCallMedia.prototype, 'connect').mockReturnValueOnce(new Promise(() => {}));
  await choose('accept');
  expect([calls.call?.status, acknowledged()]).toEqual(['active', []]);
  await choose('end');
  expect([calls.busy, acknowledged()]).toEqual([false, [{ nonce: 'end', success: true }]]);
});

test('a running call that the device gives up is over here too', async () => {
  await choose('accept');
  native.say({ type: 'ended', callId: 'another' });
  expect(calls.busy).toBe(true);
  native.say({ type: 'ended', callId });
  expect([calls.busy, media[0]?.steps.at(-1)]).toEqual([false, 'close']);
});

test('a call rejected on the device falls silent here, and no late record makes it ring again', async () => {
  ring();
  await choose('reject');
  expect([calls.call?.endedReason, sent()]).toEqual(['rejected', [{ action: 'reject', notificationEventId: eventId }]]);
  calls.dismiss();
  ring();
  expect(calls.call).toBeUndefined();
  ring({ status: 'ended' });
  expect(calls.call?.ended).toBe(true);
});

test('an answer given to a sleeping app waits until it is awake; one without a name is nobody’s', async () => {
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
  ['it was meant for the other one', () => invite({ caller: { id: 'me' }, callee: { id: 'bia' } })],
  ['the call is over', () => invite({ status: 'ended' })],
  ['the device rang for an earlier registration', () => {}, { event: callPush({ bindingGeneration: '2' }) }],
  ['nobody knows which call it is', () => {}, { event: undefined, callId }],
])('an answer on the device fails when %s', async (_, prepare, action) => {
  prepare();
  const before = calls.call;
  await choose('accept', action);
  expect([sent(), acknowledged(), calls.call]).toEqual([[], [{ nonce: 'accept', success: false }], before]);
});

const invite = (call: JsonMap) => fake.backend.on('GET', '/chat/calls/:id/invitation', () => callInvitation(call));
