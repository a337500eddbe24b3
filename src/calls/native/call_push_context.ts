import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { sha256Hex } from '../../data/sha256.ts';
import { normalizeSessionApiBase, sessionApiScope } from '../../data/token_store.ts';
import { isUuid } from '../../data/uuid.ts';
import { type SecureStore, secureStore } from '../../device/secure_store.ts';
import { type CallPushEvent, positiveInteger } from './call_push_event.ts';

/** The push registration for which this device rings. It belongs to one session. */
export interface CallPushContext {
  bindingId: string;
  generation: string;
  /** Origin of the back-end that sends the calls. */
  apiOrigin: string;
  /** Sent as `X-Orvik-Device`. */
  deviceIdentity: string;
  /** Identifies the session without storing its token twice. */
  tokenDigest: string;
}

const plainOrigin = /^https?:\/\/[^/?#@\\]+\/?$/i;
const identity = /^(android|ios):[a-f0-9]{64}$/;
const digest = /^[a-f0-9]{64}$/;

export function readCallPushContext(value: unknown): CallPushContext | undefined {
  const { bindingId, generation, apiOrigin, deviceIdentity, tokenDigest } = jsonMap(value);
  const address = jsonText(apiOrigin) ?? '';
  const number = positiveInteger(generation);
  if (!isUuid(bindingId) || number === undefined || !plainOrigin.test(address) || !URL.canParse(address))
    return undefined;
  if (typeof deviceIdentity !== 'string' || !identity.test(deviceIdentity)) return undefined;
  if (typeof tokenDigest !== 'string' || !digest.test(tokenDigest)) return undefined;
  return { bindingId, generation: String(number), apiOrigin: new URL(address).origin, deviceIdentity, tokenDigest };
}

export function digestOf(token: string): string {
  return sha256Hex(token);
}

export function isSameContext(one: CallPushContext, other: CallPushContext): boolean {
  return (Object.keys(one) as (keyof CallPushContext)[]).every((key) => one[key] === other[key]);
}

export function ownsPush({ bindingId, generation }: CallPushContext, event: CallPushEvent): boolean {
  return bindingId === event.bindingId && generation === event.bindingGeneration;
}

const maxRecordLength = 4096;

/** Stores the context on the device, separately for each back-end. */
export class CallPushContextStore {
  constructor(private readonly store: SecureStore = secureStore) {}

  async read(): Promise<CallPushContext | undefined> {
    const text = await this.store.read(this.key);
    if (text === undefined || text.length > maxRecordLength) return undefined;
    const context = readCallPushContext(parsed(text));
    return context && isOurs(context) ? context : undefined;
  }

  async write(context: CallPushContext): Promise<void> {
    if (!isOurs(context)) throw new Error('Call context API mismatch');
    await this.store.write(this.key, JSON.stringify(context));
  }

  async delete(): Promise<void> {
    await this.store.delete(this.key);
  }

  private get key(): string {
    return `orvik.native.call.binding.v2.${sessionApiScope()}`;
  }
}

function isOurs({ apiOrigin }: CallPushContext): boolean {
  return normalizeSessionApiBase(apiOrigin) === normalizeSessionApiBase();
}

/** Returns `undefined` for a damaged record. The next registration replaces it. */
function parsed(text: string): JsonMap | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
