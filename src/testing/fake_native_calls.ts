import { CallPushContextStore } from '../calls/native/call_push_context.ts';
import { NativeCallNotifications } from '../calls/native/native_call_notifications.ts';
import { OrvikConfig } from '../config.ts';
import type { JsonMap } from '../data/json.ts';
import type { PushRegistration } from '../push/push_calls.ts';
import type { FakeBackend } from './fake_backend.ts';
import { memoryStore } from './memory_store.ts';

const uuid = (digit: number) => `00000000-0000-4000-8000-${String(digit).padStart(12, '0')}`;

export const bindingId = uuid(1);
export const callId = uuid(2);
export const eventId = uuid(3);

/** The push message for an incoming call. */
export const callPush = (more: JsonMap = {}): JsonMap => ({
  schema: 'orvik.call.v1',
  eventId,
  callId,
  bindingId,
  bindingGeneration: '1',
  state: 'ringing',
  revision: '1',
  expiresAt: '2026-12-30T12:00:30.000Z',
  ...more,
});

/** The back-end's response when the device asks whether to ring. `call` overrides fields of the call. */
export const callInvitation = (call: JsonMap = {}, more: JsonMap = {}): JsonMap => ({
  ringingAllowed: true,
  eventId,
  bindingId,
  bindingGeneration: 1,
  revision: 1,
  serverTime: '2026-12-30T12:00:00.000Z',
  call: {
    id: callId,
    conversationId: 'c1',
    kind: 'audio',
    status: 'ringing',
    caller: { id: 'bia', displayName: 'Bia' },
    callee: { id: 'me', displayName: 'Ana Lima' },
    revision: 1,
    expiresAt: '2026-12-30T12:00:30.000Z',
    ...call,
  },
  ...more,
});

/** A fake of a native app's calls, which stores one binding at a time, with the controller that talks to it. */
export class FakeNativeCalls {
  /** All calls of the native app's methods, except for those that read its binding. */
  readonly asked: { method: string; args: JsonMap }[] = [];
  binding: JsonMap | undefined;
  actions: JsonMap[] = [];
  /** The results of other methods: a value, or a function of the arguments. */
  responses: Record<string, unknown> = { observe: true, startActive: true };
  /** The access token on the device. */
  token = 'segredo';
  readonly kept = memoryStore();
  private readonly listeners = new Set<(event: unknown) => void>();

  constructor(private readonly backend: FakeBackend) {
    window.orvikHost = {
      invoke: async (channel, method, args) => {
        if (channel !== 'orvik/calls') throw Object.assign(new Error(), { code: 'unimplemented' });
        return this.respond(method, args);
      },
      listen: (channel, listener) => {
        if (channel === 'orvik/calls') this.listeners.add(listener);
        return () => this.listeners.delete(listener);
      },
    };
  }

  /** Creates the controller as the app does at its start. */
  notifications(): NativeCallNotifications {
    return new NativeCallNotifications({
      store: new CallPushContextStore(this.kept),
      tokens: { read: async () => this.token },
      request: (_context, _token, method, path, body) => this.backend.api().request(method, path, { body }),
    });
  }

  /** The device as `PushController` registers it. */
  registration(more: Partial<PushRegistration> = {}): PushRegistration {
    const api = Object.assign(this.backend.api(), {
      base: OrvikConfig.apiBase,
      deviceIdentity: `android:${'a'.repeat(64)}`,
    });
    return {
      api,
      options: { enabled: true },
      isCurrent: () => true,
      installationId: 'installation',
      platform: 'android',
      registration: { bindingId, bindingGeneration: 1 },
      ...more,
    };
  }

  say(event: JsonMap): void {
    for (const listener of this.listeners) listener({ method: 'event', args: event });
  }

  argumentsOf(method: string): JsonMap[] {
    return this.asked.filter((question) => question.method === method).map(({ args }) => args);
  }

  private respond(method: string, args: JsonMap): unknown {
    const holds = this.binding?.bindingId === args.bindingId && this.binding?.generation === args.generation;
    if (method === 'isCurrentBinding') return holds;
    this.asked.push({ method, args });
    if (method === 'setBinding') this.binding = args;
    else if (method === 'clearBinding' && holds) this.binding = undefined;
    else if (method === 'takeActions') return this.actions.splice(0);
    const respond = this.responses[method];
    return typeof respond === 'function' ? respond(args) : respond;
  }
}
