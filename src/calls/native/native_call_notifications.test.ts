import { afterEach, beforeEach, expect, test } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { bindingId, callId, callInvitation, callPush, eventId, FakeCallShell } from '../../testing/fake_call_shell.ts';
import { readCallPush } from './call_push_event.ts';
import type { NativeCallNotifications } from './native_call_notifications.ts';

const push = readCallPush(callPush())!;
const android = { bindingId, generation: '1', voipEnabled: false };

let backend: FakeBackend;
let shell: FakeCallShell;
let notifications: NativeCallNotifications;
let invitation: () => JsonMap | Promise<JsonMap>;

beforeEach(() => {
  invitation = callInvitation;
  backend = new FakeBackend()
    .on('GET', '/chat/calls/:id/invitation', () => invitation())
    .on('POST', '/chat/calls/:id/action', () => ({}));
  shell = new FakeCallShell(backend);
  notifications = shell.notifications();
});
afterEach(() => {
  window.orvikHost = undefined;
});

const keptRecords = () => Object.keys(shell.kept.entries).length;
const actionsSent = () => backend.sent('POST', '/chat/calls/:id/action').map(({ body }) => body);

test('the device rings for whoever registered it, also after a restart, until they leave or somebody else signs in', async () => {
  await notifications.registered(shell.registration());
  expect([shell.binding, await notifications.owns(push)]).toEqual([android, true]);
  expect(JSON.stringify(shell.kept.entries)).not.toContain(shell.token);

  const restarted = shell.notifications();
  expect(await restarted.owns(push)).toBe(true);
  shell.token = 'of somebody else';
  expect(await restarted.owns(push)).toBe(false);
  expect(await shell.notifications().owns(push)).toBe(false);
  await restarted.registered(shell.registration());
  expect(await restarted.owns(push)).toBe(true);

  await restarted.clear();
  expect([shell.binding, keptRecords(), await restarted.owns(push)]).toEqual([undefined, 0, false]);
});

test('a registration that is repeated clears nothing; a newer one replaces it', async () => {
  for (const _ of [1, 2]) await notifications.registered(shell.registration());
  expect(shell.argumentsOf('clearBinding')).toEqual([]);
  await notifications.registered(shell.registration({ registration: { bindingId, bindingGeneration: 2 } }));
  expect(shell.argumentsOf('clearBinding')[0]).toEqual(android);
  expect([shell.binding?.generation, await notifications.owns(push)]).toEqual(['2', false]);
});

test.each<[string, () => Promise<unknown>]>([
  ['calls are switched off', () => notifications.registered(shell.registration({ options: {} }))],
  [
    'the shell refuses the next registration',
    () => {
      shell.answers.setBinding = () => Promise.reject(new Error());
      return notifications.registered(shell.registration());
    },
  ],
  [
    'the person leaves while the device registers',
    () => Promise.all([notifications.registered(shell.registration()), notifications.clear()]),
  ],
])('nothing rings and nothing is kept when %s', async (_, happen) => {
  await notifications.registered(shell.registration());
  await happen();
  expect([shell.binding, keptRecords()]).toEqual([undefined, 0]);
});

test('a device with a token of its own for calls is registered with it too', async () => {
  shell.answers.voipToken = 'voip token';
  backend.on('POST', '/push/devices', () => ({ bindingId, bindingGeneration: 5 }));
  await notifications.registered(shell.registration({ platform: 'ios' }));
  expect(backend.sent('POST', '/push/devices').map(({ body }) => body)).toEqual([
    {
      installationId: 'installation',
      platform: 'ios',
      provider: 'apns_voip',
      token: 'voip token',
      environment: '',
    },
  ]);
  expect(shell.binding).toEqual({ bindingId, generation: '5', voipEnabled: true });
});

test('it rings for a push when the back-end confirms the call, and says who is calling', async () => {
  await notifications.registered(shell.registration());
  const events: unknown[] = [];
  notifications.listen(({ type }) => events.push(type));
  const caller = { displayName: `\u0007${'B'.repeat(200)}` };
  invitation = () => callInvitation({ kind: 'video', caller });
  shell.say({ type: 'push', event: callPush() });
  await expect.poll(() => events).toEqual(['push', 'refresh']);
  expect(shell.argumentsOf('presentIncoming')).toEqual([
    { event: callPush(), displayName: 'B'.repeat(120), video: true, serverTime: '2026-12-30T12:00:00.000Z' },
  ]);
  expect(backend.requests.at(-1)?.query.get('eventId')).toBe(eventId);
});

test.each<[string, () => void]>([
  ['the shell knows the call already', () => Object.assign(shell.answers, { observe: false })],
  ['it was sent for an earlier registration', () => Object.assign(shell.binding!, { generation: '2' })],
  ['the back-end refuses', () => backend.on('GET', '/chat/calls/:id/invitation', () => Promise.reject(new Error()))],
  [
    'another person signs in meanwhile',
    () => {
      invitation = () => {
        shell.token = 'of somebody else';
        return callInvitation();
      };
    },
  ],
])('it stays silent for a push when %s', async (_, prepare) => {
  await notifications.registered(shell.registration());
  prepare();
  await notifications.receive(callPush());
  expect(shell.argumentsOf('presentIncoming')).toEqual([]);
});

test('the end of a call stops the ringing whoever is signed in', async () => {
  await notifications.receive(callPush({ state: 'ended' }));
  expect(shell.argumentsOf('applyState')).toEqual([{ event: callPush({ state: 'ended' }) }]);
});

test('the back-end learns what was chosen on the device, if it was chosen for this registration', async () => {
  await notifications.registered(shell.registration());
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
