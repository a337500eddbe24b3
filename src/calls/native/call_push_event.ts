import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { isUuid } from '../../data/uuid.ts';
import { isCallPush } from '../../push/push_message.ts';

/** What a push says about a call. It names nobody: who is calling is asked of the back-end. */
export interface CallPushEvent {
  eventId: string;
  callId: string;
  /** The registration that the push was sent for. */
  bindingId: string;
  bindingGeneration: string;
  state: 'ringing' | 'active' | 'ended';
  /** The call's record that the push speaks of. */
  revision: number;
  expiresAt: number;
}

const longestTime = 40;

/** Nothing unless every part can be trusted: a device must not ring for half a message. */
export function readCallPush(value: unknown): CallPushEvent | undefined {
  const data = jsonMap(value);
  const { eventId, callId, bindingId, state } = data;
  const bindingGeneration = positiveInteger(data.bindingGeneration);
  const revision = positiveInteger(data.revision);
  const expiresAt = readUtc(data.expiresAt);
  if (!isCallPush(data) || !isUuid(eventId) || !isUuid(callId) || !isUuid(bindingId)) return undefined;
  if (state !== 'ringing' && state !== 'active' && state !== 'ended') return undefined;
  if (bindingGeneration === undefined || revision === undefined || expiresAt === undefined) return undefined;
  return { eventId, callId, bindingId, bindingGeneration: String(bindingGeneration), state, revision, expiresAt };
}

/** As the device gets it: every value is text, as in the push itself. */
export function callPushJson({ revision, expiresAt, ...event }: CallPushEvent): JsonMap {
  return {
    schema: 'orvik.call.v1',
    ...event,
    revision: String(revision),
    expiresAt: new Date(expiresAt).toISOString(),
  };
}

/** A number, or its text, of at most 15 digits: those are exact everywhere. */
export function positiveInteger(value: unknown): number | undefined {
  const text = jsonText(value);
  return text !== undefined && /^[1-9]\d{0,14}$/.test(text) ? Number(text) : undefined;
}

function readUtc(value: unknown): number | undefined {
  const isUtc = typeof value === 'string' && value.length <= longestTime && value.endsWith('Z');
  return isUtc ? readInstant(value) : undefined;
}
