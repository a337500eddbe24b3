import { randomUUID } from 'node:crypto';
import { minute } from '../../contract/durations.ts';
import type { Chats } from '../chat/chats.ts';
import { type CallKind, type Conversation, otherOf } from '../chat/conversation_types.ts';
import { timeText } from '../clock.ts';
import { Emitter } from '../emitter.ts';
import { ApiError } from '../http/router.ts';
import { type Person, publicProfile } from '../people/people.ts';
import type { Service } from '../service.ts';

type EndReason = 'rejected' | 'cancelled' | 'no_answer' | 'blocked' | 'disconnected' | 'ended';

export interface ChatCall {
  id: string;
  conversationId: string;
  kind: CallKind;
  caller: string;
  callee: string;
  status: 'ringing' | 'active' | 'ended';
  createdAt: number;
  acceptedAt?: number;
  endedAt?: number;
  endedReason?: EndReason;
  revision: number;
  /** The time of each user's last heartbeat. */
  seen: Record<string, number>;
  /** Both users when the call ended. Their accounts may be deleted before the call. */
  lastProfiles?: Record<string, ReturnType<typeof publicProfile>>;
}

/** Phones ignore call pushes that are older than this. */
const ringingTime = 30_000;
/** Clients send a heartbeat every ten seconds, so a short network failure or a reload doesn't end the call. */
const heartbeatTimeout = 35_000;
const endedCallLifetime = 10 * minute;

/** All calls. Both users are told about every change, and an ended call leaves a message in the conversation. */
export class Calls {
  readonly changed = new Emitter<[call: ChatCall]>();
  readonly service: Service;
  private readonly byId = new Map<string, ChatCall>();

  constructor(readonly chats: Chats) {
    const { service } = chats;
    this.service = service;
    service.clock.every(1_000, () => {
      for (const call of this.byId.values()) this.endIfExpired(call);
    });
    service.persist('calls', {
      read: () => [...this.byId.values()].filter(({ status }) => status !== 'ended'),
      restore: (calls: ChatCall[]) => {
        for (const call of calls) {
          // Clients couldn't send heartbeats while the back-end was down.
          for (const personId of Object.keys(call.seen)) call.seen[personId] = this.now();
          this.byId.set(call.id, call);
        }
      },
    });
    service.onAccountDeletion((personId) => {
      const call = this.runningOf(personId);
      if (call) this.end(call, 'disconnected');
    });
    chats.blocked.subscribe((one, other) => {
      const call = this.runningOf(one);
      if (call && [call.caller, call.callee].includes(other)) this.end(call, 'blocked');
    });
  }

  /** The user's ringing or active call. There is at most one. */
  runningOf(personId: string): ChatCall | undefined {
    return [...this.byId.values()].find(
      ({ status, caller, callee }) => status !== 'ended' && [caller, callee].includes(personId),
    );
  }

  /** The response doesn't reveal whether other users have this call. */
  get(person: Person, id: string): ChatCall {
    const call = this.byId.get(id);
    if (call && [call.caller, call.callee].includes(person.id)) {
      // It may have expired since the last regular check.
      this.endIfExpired(call);
      return call;
    }
    throw new ApiError(404, 'CALL_NOT_FOUND', 'Esta chamada não existe mais.');
  }

  start(conversation: Conversation, caller: string, kind: CallKind): ChatCall {
    const callee = otherOf(conversation, caller);
    const own = this.runningOf(caller);
    // The caller's page was closed while it rang, without cancelling the call.
    if (own?.status === 'ringing' && own.caller === caller) this.end(own, 'cancelled');
    else if (own) throw new ApiError(409, 'CALL_IN_PROGRESS', 'Finalize a chamada atual antes de iniciar outra.');
    if (this.runningOf(callee)) {
      throw new ApiError(409, 'CALL_BUSY', 'Esta pessoa está em outra chamada. Tente novamente mais tarde.');
    }
    const call: ChatCall = {
      id: randomUUID(),
      conversationId: conversation.id,
      kind,
      caller,
      callee,
      status: 'ringing',
      createdAt: this.now(),
      revision: 0,
      seen: {},
    };
    this.byId.set(call.id, call);
    this.announceChange(call);
    return call;
  }

  accept(call: ChatCall): void {
    if (call.status !== 'ringing') return;
    call.status = 'active';
    call.acceptedAt = this.now();
    call.seen = { [call.caller]: this.now(), [call.callee]: this.now() };
    this.announceChange(call);
  }

  /** `reject`, `cancel` and `end` all lead here. The result depends on the state of the call. */
  hangUp(call: ChatCall, personId: string): void {
    if (call.status === 'active') this.end(call, 'ended');
    else if (call.status === 'ringing') this.end(call, personId === call.caller ? 'cancelled' : 'rejected');
  }

  recordHeartbeat(call: ChatCall, personId: string): void {
    if (call.status === 'active') call.seen[personId] = this.now();
  }

  view(call: ChatCall) {
    const { id, conversationId, kind, status, createdAt, acceptedAt, endedAt, endedReason, revision } = call;
    const { people, clock } = this.service;
    const personView = (personId: string) => call.lastProfiles?.[personId] ?? publicProfile(people.get(personId));
    return {
      id,
      conversationId,
      kind,
      status,
      caller: personView(call.caller),
      callee: personView(call.callee),
      createdAt: timeText(createdAt),
      acceptedAt: timeText(acceptedAt),
      endedAt: timeText(endedAt),
      expiresAt: status === 'ended' ? null : timeText(expiryOf(call)),
      serverTime: clock.iso(),
      revision,
      endedReason: endedReason ?? null,
    };
  }

  private now(): number {
    return this.service.clock.now();
  }

  /** Ends a call that was not accepted in time, or whose heartbeats have stopped. Deletes old ended calls. */
  private endIfExpired(call: ChatCall): void {
    if (call.status === 'ended') {
      if (this.now() - call.endedAt! > endedCallLifetime) this.byId.delete(call.id);
    } else if (this.now() >= expiryOf(call)) {
      this.end(call, call.status === 'ringing' ? 'no_answer' : 'disconnected');
    }
  }

  private end(call: ChatCall, reason: EndReason): void {
    call.status = 'ended';
    call.endedAt = this.now();
    call.endedReason = reason;
    const { kind, caller, callee, acceptedAt, endedAt } = call;
    const profiles = [caller, callee].map((id) => [id, publicProfile(this.service.people.get(id))]);
    call.lastProfiles = Object.fromEntries(profiles);
    this.announceChange(call);
    const durationSeconds = acceptedAt === undefined ? 0 : Math.floor((endedAt - acceptedAt) / 1000);
    const conversation = this.chats.find(call.conversationId);
    if (!conversation) return;
    const record = { kind, endedReason: reason, durationSeconds };
    this.chats.write(conversation, { type: 'call', senderId: caller, call: record });
  }

  private announceChange(call: ChatCall): void {
    call.revision += 1;
    for (const personId of [call.caller, call.callee]) {
      this.chats.sendTo(personId, () => ({ type: 'call', call: this.view(call) }));
    }
    this.changed.emit(call);
  }
}

function expiryOf({ status, createdAt, seen }: ChatCall): number {
  return status === 'ringing' ? createdAt + ringingTime : Math.min(...Object.values(seen)) + heartbeatTimeout;
}
