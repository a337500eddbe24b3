import { ChatPerson } from '../chat/conversation_types.ts';
import { readInstant } from '../data/instant.ts';
import { type JsonMap, jsonInt, jsonMap, jsonText } from '../data/json.ts';

/** A call between two users, as the back-end describes it. */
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
  /** When the back-end ends the call. Answering it and heartbeats extend this. */
  readonly expiresAt: number | undefined;
  /** When the back-end sent this, for `ServerClock`. */
  readonly serverTime: unknown;
  /** Increases with every change. */
  readonly revision: number;
  readonly endedReason: string;
  /** The user has the call on another device. */
  readonly isElsewhere: boolean;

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
    this.serverTime = json.serverTime;
    this.revision = jsonInt(json.revision);
    this.endedReason = jsonText(json.endedReason) ?? '';
    this.isElsewhere = json.isElsewhere === true;
  }

  get isEnded(): boolean {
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

  /** An optimistic update: a copy that is marked as ended before the back-end has confirmed it. */
  endedHere(endedReason: string, now: number): ChatCall {
    const { expiresAt: _, serverTime: __, ...json } = this.json;
    return new ChatCall({ ...json, status: 'ended', endedAt: new Date(now).toISOString(), endedReason });
  }
}
