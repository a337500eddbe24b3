import { afterEach, beforeEach, expect, test } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import {
  bindingId,
  callId,
  callInvitation,
  callPush,
  eventId,
  FakeNativeCalls,
} from '../../testing/fake_native_calls.ts';
import { readCallPush } from './call_push_event.ts';
import type { NativeCallNotifications } from './native_call_notifications.ts';

const push = readCallPush(callPush())!;
const android = { bindingId, generation: '1', voipEnabled: false };

let backend: FakeBackend;
let native: FakeNativeCalls;
let notifications: NativeCallNotifications;
let invitation: () => JsonMap | Promise<JsonMap>;

beforeEach(() => {
  invitation = callInvitation;
  backend = new FakeBackend()
    .on('GET', '/chat/calls/:id/invitation', () => invitation())
    .on('POST', '/chat/calls/:id/action', () => ({}));
  native = new FakeNativeCalls(backend);
  notifications = native.notifications();
});
afterEach(() => {
  window.orvikHost = undefined;
});

const keptRecords = () => Object.keys(native.kept.entries).length;
const actionsSent = () => backend.sent('POST', '/chat/calls/:id/action').map(({ body }) => body);

test('the device rings for its registration, also after a restart, until the user signs out or another one signs in', async () => {
  await notifications.registered(native.registration());
  expect([native.binding, await notifications.owns(push)]).toEqual([android, true]);
  expect(JSON.stringify(native.kept.entries)).not.toContain(native.token);

  const restarted = native.notifications();
  expect(await restarted.owns(push)).toBe(true);
  native.token = 'of somebody else';
  expect(await restarted.owns(push)).toBe(false);
  expect(await native.notifications().owns(push)).toBe(false);
  await restarted.registered(native.registration());
  expect(await restarted.owns(push)).toBe(true);

  await restarted.clear();
  expect([native.binding, keptRecords(), await restarted.owns(push)]).toEqual([undefined, 0, false]);
});

test('repeating a registration keeps it, and a newer one replaces it', async () => {
  for (const _ of [1, 2]) await notifications.registered(native.registration());
  expect(native.argumentsOf('clearBinding')).toEqual([]);
  await notifications.registered(native.registration({ registration: { bindingId, bindingGeneration: 2 } }));
  expect(native.argumentsOf('clearBinding')[0]).toEqual(android);
  expect([native.binding?.generation, await notifications.owns(push)]).toEqual(['2', false]);
});

test.each<[string, () => Promise<unknown>]>([
  ['calls are switched off', () => notifications.registered(native.registration({ options: {} }))],
  [
    'the native app refuses the next registration',
    () => {
      native.responses.setBinding = () => Promise.reject(new Error());
      return notifications.registered(native.registration());
    },
  ],
  [
    'the user signs out while the device registers',
    () => Promise.all([notifications.registered(native.registration()), notifications.clear()]),
  ],
])('the registration is removed when %s', async (_, happen) => {
  await notifications.registered(native.registration());
  await happen();
  expect([native.binding, keptRecords()]).toEqual([undefined, 0]);
});

test('a device with a separate token for calls registers that token too', async () => {
  native.responses.voipToken = 'voip token';
  backend.on('POST', '/push/devices', () => ({ bindingId, bindingGeneration: 5 }));
  await notifications.registered(native.registration({ platform: 'ios' }));
  expect(backend.sent('POST', '/push/devices').map(({ body }) => body)).toEqual([
    {
      installationId: 'installation',
      platform: 'ios',
      provider: 'apns_voip',
      token: 'voip token',
      environment: '',
    },
  ]);
  expect(native.binding).toEqual({ bindingId, generation: '5', voipEnabled: true });
});

test("the device rings for a push after the back-end has confirmed the call, and shows the caller's name", async () => {
  await notifications.registered(native.registration());
  const events: unknown[] = [];
  notifications.listen(({ type }) => events.push(type));
  const caller = { displayName: `\u0007${'B'.repeat(200)}` };
  invitation = () => callInvitation({ kind: 'video', caller });
  native.say({ type: 'push', event: callPush() });
  await expect.poll(() => events).toEqual(['push', 'refresh']);
  expect(native.argumentsOf('presentIncoming')).toEqual([
    { event: callPush(), displayName: 'B'.repeat(120), video: true, serverTime: '2026-12-30T12:00:00.000Z' },
  ]);
  expect(backend.requests.at(-1)?.query.get('eventId')).toBe(eventId);
});

test.each<[string, () => void]>([
  ['the native app knows the call already', () => Object.assign(native.responses, { observe: false })],
  ['it was sent for an earlier registration', () => Object.assign(native.binding!, { generation: '2' })],
  ['the back-end refuses', () => backend.on('GET', '/chat/calls/:id/invitation', () => Promise.reject(new Error()))],
  [
    'another user signs in meanwhile',
    () => {
      invitation = () => {
        native.token = 'of somebody else';
        return callInvitation();
      };
    },
  ],
])('the device does not ring for a push when %s', async (_, prepare) => {
  await notifications.registered(native.registration());
  prepare();
  await notifications.receive(callPush());
  expect(native.argumentsOf('presentIncoming')).toEqual([]);
});

test('the end of a call stops the ringing, even if nobody is signed in', async () => {
  await notifications.receive(callPush({ state: 'ended' }));
  expect(native.argumentsOf('applyState')).toEqual([{ event: callPush({ state: 'ended' }) }]);
});

test('actions from the notification are sent only if they belong to this registration', async () => {
  await notifications.registered(native.registration());
  const end = { action: 'end', callId, bindingId, generation: 1 };
  expect(await notifications.runAction({ action: 'reject', event: callPush() })).toBe(true);
  expect(await notifications.runAction(end)).toBe(true);
  for (const wrong of [
    { action: 'reject', callId, bindingId, generation: 1 },
    { action: 'accept', event: callPush() },
    { ...end, callId: '../me' },
    { ...end, generation: 2 },
  ]) {
    expect(await notifications.runAction(wrong), JSON.stringify(wrong)).toBe(false);
  }
  expect(actionsSent()).toEqual([{ action: 'reject', notificationEventId: eventId }, { action: 'end' }]);
});
