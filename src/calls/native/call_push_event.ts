import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { isUuid } from '../../data/uuid.ts';
import { isCallPush } from '../../push/push_message.ts';

/** The content of a push about a call. It contains no names: the back-end tells who is calling. */
export interface CallPushEvent {
  eventId: string;
  callId: string;
  /** The registration to which the push was sent. */
  bindingId: string;
  bindingGeneration: string;
  state: 'ringing' | 'active' | 'ended';
  /** The revision of the call that the push describes. */
  revision: number;
  expiresAt: number;
}

const maxTimeLength = 40;

/** Returns `undefined` unless every field is valid, so that the device never rings for a malformed push. */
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

/** The event as the native app expects it: all values are text, as in the push. */
export function callPushJson({ revision, expiresAt, ...event }: CallPushEvent): JsonMap {
  return {
    schema: 'orvik.call.v1',
    ...event,
    revision: String(revision),
    expiresAt: new Date(expiresAt).toISOString(),
  };
}

/** Reads a number or its text. The limit of 15 digits keeps it exact on every platform. */
export function positiveInteger(value: unknown): number | undefined {
  const text = jsonText(value);
  return text !== undefined && /^[1-9]\d{0,14}$/.test(text) ? Number(text) : undefined;
}

function readUtc(value: unknown): number | undefined {
  const isUtc = typeof value === 'string' && value.length <= maxTimeLength && value.endsWith('Z');
  return isUtc ? readInstant(value) : undefined;
}
