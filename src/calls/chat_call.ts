import { ChatPerson } from '../chat/conversation_types.ts';
import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonMap, jsonText } from '../data/json.ts';

/** A call between two people, as the back-end keeps it. */
export class ChatCall {
  readonly id: string;
  readonly conversationId: string;
  readonly kind: string;
  /** "ringing", "active" or "ended". */
  readonly status: string;
  readonly caller: ChatPerson;
  readonly callee: ChatPerson;
  readonly createdAt: number | undefined;
  readonly acceptedAt: number | undefined;
  readonly endedAt: number | undefined;
  /** When the back-end gives the call up, unless somebody answers or a heartbeat comes. */
  readonly expiresAt: number | undefined;
  readonly serverTime: number | undefined;
  /** Grows with every change. */
  readonly revision: number;
  readonly endedReason: string;

  constructor(private readonly json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.conversationId = jsonText(json.conversationId) ?? '';
    this.kind = jsonText(json.kind) ?? 'audio';
    this.status = jsonText(json.status) ?? 'ended';
    this.caller = new ChatPerson(jsonMap(json.caller));
    this.callee = new ChatPerson(jsonMap(json.callee));
    this.createdAt = readInstant(json.createdAt);
    this.acceptedAt = readInstant(json.acceptedAt);
    this.endedAt = readInstant(json.endedAt);
    this.expiresAt = readInstant(json.expiresAt);
    this.serverTime = readInstant(json.serverTime);
    this.revision = jsonInt(json.revision);
    this.endedReason = jsonText(json.endedReason) ?? '';
  }

  get ended(): boolean {
    return this.status === 'ended';
  }

  get video(): boolean {
    return this.kind === 'video';
  }

  involves(userId: string): boolean {
    return this.caller.id === userId || this.callee.id === userId;
  }

  other(userId: string | undefined): ChatPerson {
    return this.caller.id === userId ? this.callee : this.caller;
  }

  /** The same call, ended on this device before the back-end says so. */
  endedHere(endedReason: string, now: number): ChatCall {
    const { expiresAt: _, serverTime: __, ...json } = this.json;
    return new ChatCall({ ...json, status: 'ended', endedAt: new Date(now).toISOString(), endedReason });
  }
}
