import { afterEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { callInvitation, callPush } from '../../testing/fake_native_calls.ts';
import { invites } from './call_push_check.ts';
import { readCallPushContext } from './call_push_context.ts';
import { callPushJson, readCallPush } from './call_push_event.ts';
import { callPushRequest } from './call_push_request.ts';

afterEach(() => vi.unstubAllGlobals());

test('a push is passed to the device unchanged, whether its numbers are numbers or text', () => {
  expect(callPushJson(readCallPush(callPush({ revision: 1, bindingGeneration: 1 }))!)).toEqual(callPush());
});

test.each<JsonMap>([
  { schema: 'orvik.push.v1' },
  { eventId: 'x' },
  { callId: 7 },
  { state: 'busy' },
  { revision: '007' },
  { revision: 0 },
  { bindingGeneration: '1234567890123456' },
  { expiresAt: '2026-12-30T09:00:30-03:00' },
  { expiresAt: `2026-12-30T12:00:30.${'0'.repeat(20)}Z` },
  { expiresAt: 'soon, Z' },
])('a push with %o is ignored', (broken) => {
  expect(readCallPush(callPush(broken))).toBeUndefined();
});

test.each<[string, boolean, JsonMap, JsonMap?]>([
  ['for this call', true, {}],
  ['that refuses', false, {}, { ringingAllowed: 'true' }],
  ['for another push', false, {}, { eventId: callPush().callId }],
  ['for an earlier registration', false, {}, { bindingGeneration: 2 }],
  ['with a newer revision', false, {}, { revision: 2 }],
  ['for a call that was answered', false, { status: 'active' }],
  ['for a call that rings too long', false, {}, { serverTime: '2026-12-30T11:59:59Z' }],
  ['for a call that has just expired', false, {}, { serverTime: '2026-12-30T12:00:30Z' }],
  ['with a different expiry', false, { expiresAt: '2026-12-30T12:00:29Z' }],
  ['without a time zone', false, { expiresAt: '2026-12-30T12:00:30' }],
])('whether the device rings for an invitation %s: %s', (_, expected, call, more) => {
  expect(invites(callInvitation(call, more), readCallPush(callPush())!)).toBe(expected);
});

const context = {
  bindingId: String(callPush().bindingId),
  generation: '4',
  apiOrigin: 'https://api.orvik.test:8443',
  deviceIdentity: `ios:${'0'.repeat(64)}`,
  tokenDigest: 'f'.repeat(64),
};

test('a context with a malformed back-end, device, token or generation is refused', () => {
  const given = { ...context, generation: 4, apiOrigin: 'HTTPS://Api.Orvik.test:8443/' };
  expect(readCallPushContext(given)).toEqual(context);
  for (const broken of [
    { apiOrigin: 'https://api.orvik.test/v2' },
    { apiOrigin: 'https://ana@api.orvik.test' },
    { apiOrigin: 'https://api.orvik.test?' },
    { deviceIdentity: `ios:${'A'.repeat(64)}` },
    { tokenDigest: 'f'.repeat(63) },
    { generation: 0 },
  ]) {
    expect(readCallPushContext({ ...given, ...broken }), JSON.stringify(broken)).toBeUndefined();
  }
});

test('a push request uses the token of its registration, and accepts only a small object as response', async () => {
  const fetch = vi.fn(async () => Response.json({ done: 'até já' }));
  vi.stubGlobal('fetch', fetch);
  const ask = () => callPushRequest(context, 'segredo', 'POST', '/chat/calls/x/action', { action: 'end' });
  expect(await ask()).toEqual({ done: 'até já' });
  const [address, init] = fetch.mock.calls[0] as unknown as [string, RequestInit];
  expect(address).toBe('https://api.orvik.test:8443/api/v1/chat/calls/x/action');
  expect(init).toMatchObject({ redirect: 'error', body: '{"action":"end"}' });
  expect(init.headers).toMatchObject({ Authorization: 'Bearer segredo', 'X-Orvik-Device': context.deviceIdentity });

  fetch.mockResolvedValueOnce(Response.json({}, { status: 202 }));
  await expect(ask()).rejects.toThrow('Call unavailable');
  fetch.mockResolvedValueOnce(Response.json([]));
  await expect(ask()).rejects.toThrow('Call response');
  fetch.mockResolvedValueOnce(Response.json({ text: 'x'.repeat(64 * 1024) }));
  await expect(ask()).rejects.toThrow('Call response');
});
