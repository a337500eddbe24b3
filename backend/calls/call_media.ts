import { randomUUID } from 'node:crypto';
import type { Session } from '../accounts/sessions.ts';
import { ApiError, type Call } from '../http/router.ts';
import { Lives } from '../lives/lives.ts';
import { MediaLink } from '../lives/relay/media_link.ts';
import type { RelayRequest } from '../lives/relay/relay.ts';
import type { Calls, ChatCall } from './calls.ts';

/** Shorter than the clients' request timeout. */
const maxWait = 8_000;
/** In a call, the only viewer decides how much video the other side sends. */
const minBitrate = 150_000;
/** Connections are stored until the call ends, so their ids must be short. Browsers send a UUID. */
const maxConnectionIdLength = 100;
/** How long a device may take to say what was on there when the user continues the call on another one. */
const handOverTimeout = 3_000;
const continuedElsewhere = new ApiError(409, 'CALL_ELSEWHERE', 'Esta chamada não está mais ativa.');

/** Whether a user's microphone and camera are on. */
interface Switches {
  microphoneOn: boolean;
  cameraOn: boolean;
}

interface CallDevice {
  session: Session;
  connection: string;
  /** The switches of the device that had the call before, if that was another one. */
  switches?: Promise<Switches>;
  /** Gives this device's switches to the one where the user has continued the call. */
  handOver?: (switches: Switches) => void;
}

/** One of the two users of a call. */
interface Side {
  /** The devices with which the user has been in the call, the current one last. */
  devices: CallDevice[];
  /** Whether the user's stream is being sent or is about to start. */
  isSending: boolean;
  outgoing: MediaLink;
  incoming: MediaLink;
}

/** Browsers receive this as the stream's name in the SDP, where it must not contain a space. */
export function callStream(call: ChatCall, personId: string): string {
  return `${call.id}/${personId}`;
}

/** The media of a call: each side sends one stream and receives the other's. */
export class CallMedia {
  /** By user id. */
  private readonly sides = new WeakMap<ChatCall, Record<string, Side>>();
  private readonly streamChecks = new Set<() => void>();

  constructor(private readonly calls: Calls) {
    calls.changed.subscribe((call) => {
      if (call.status === 'ended') this.close(call);
    });
    // Without this, a device that was signed out could still be heard until its missing heartbeats end the call.
    calls.service.sessions.closed.subscribe((session) => {
      const { personId } = session;
      const call = calls.runningOf(personId);
      if (call && this.sideOf(call, personId).devices.at(-1)?.session === session) calls.hangUp(call, personId);
    });
  }

  /** Returns the answer to a browser's offer. `switches` is there if the call comes from another device of the user. */
  async connect(
    call: ChatCall,
    { person, session, body }: Pick<Call, 'person' | 'session' | 'body'>,
  ): Promise<{ sdp: string; switches?: Switches }> {
    const { type, sdp } = Object(body.description) as Record<string, unknown>;
    // Older clients send no `connection`.
    const { role, connection = randomUUID() } = body;
    const isNamed = typeof connection === 'string' && connection.length <= maxConnectionIdLength;
    if (!isNamed || type !== 'offer' || typeof sdp !== 'string' || (role !== 'publisher' && role !== 'viewer')) {
      throw new ApiError(422, 'INVALID_MEDIA_OFFER', 'Não foi possível preparar a chamada.');
    }
    requireActive(call);
    const { devices, outgoing, incoming } = this.sideOf(call, person.id);
    const former = devices.at(-1);
    if (former?.connection !== connection) {
      // A connection that the user has replaced on another device doesn't take the call back.
      if (devices.some((device) => device.connection === connection)) throw continuedElsewhere;
      const switches = former && former.session !== session ? this.takeFrom(former, call) : undefined;
      devices.push({ session, connection, switches });
    }
    if (role === 'publisher') {
      const { switches } = devices.at(-1)!;
      const publish = callStream(call, person.id);
      const answer = await this.negotiate(call, outgoing, { offer: sdp, publish, minBitrate });
      this.markSending(call, person.id);
      // Browsers send nothing before they have the answer.
      return { sdp: answer, switches: await switches };
    }
    const other = person.id === call.caller ? call.callee : call.caller;
    await this.waitForStream(call, other);
    // Otherwise, this answer could close the connection of the device where the user has continued the call meanwhile.
    if (this.isElsewhere(call, { person, session })) throw continuedElsewhere;
    const watch = [{ stream: callStream(call, other) }];
    return { sdp: await this.negotiate(call, incoming, { offer: sdp, watch }) };
  }

  /**
   * Tells a device that the user has continued the call on another one. It closes its microphone and camera, and says
   * which of them were on. Without a response it may be offline, and the user may have switched them off there, so they
   * stay off. It then learns from its next heartbeat that the call is elsewhere.
   */
  private takeFrom(former: CallDevice, call: ChatCall): Promise<Switches> {
    const { sockets, clock } = this.calls.service;
    const { session } = former;
    const news = { type: 'call', call: { ...this.calls.view(call), isElsewhere: true } };
    sockets.send({ kind: 'chat', person: session.personId }, news, session);
    return new Promise((resolve) => {
      former.handOver = resolve;
      clock.after(handOverTimeout, () => resolve({ microphoneOn: false, cameraOn: false }));
    });
  }

  /** The response of a device that has lost the call to another one of the same user. */
  handOver(call: ChatCall, { person, session, body }: Pick<Call, 'person' | 'session' | 'body'>): void {
    const device = this.sideOf(call, person.id).devices.findLast((each) => each.session === session);
    device?.handOver?.({ microphoneOn: body.microphoneOn === true, cameraOn: body.cameraOn === true });
  }

  /** Whether the user has continued the call on another device than this one. */
  isElsewhere(call: ChatCall, { person, session }: Pick<Call, 'person' | 'session'>): boolean {
    return (this.sideOf(call, person.id).devices.at(-1)?.session ?? session) !== session;
  }

  markSending(call: ChatCall, personId: string): void {
    this.sideOf(call, personId).isSending = true;
    for (const look of this.streamChecks) look();
  }

  private sideOf(call: ChatCall, personId: string): Side {
    const { relay } = this.calls.service.get(Lives);
    const side = (): Side => ({
      devices: [],
      isSending: false,
      outgoing: new MediaLink(relay),
      incoming: new MediaLink(relay),
    });
    const sides = this.sides.get(call) ?? { [call.caller]: side(), [call.callee]: side() };
    this.sides.set(call, sides);
    return sides[personId]!;
  }

  /**
   * Waits until the other side sends. Its browser may still be asking for the microphone; waiting here connects sooner
   * than repeated requests.
   */
  private async waitForStream(call: ChatCall, personId: string): Promise<void> {
    const side = this.sideOf(call, personId);
    if (side.isSending) return;
    await new Promise<void>((resolve) => {
      const look = () => {
        if (!side.isSending && call.status === 'active') return;
        finish();
      };
      const finish = () => {
        cancel();
        this.streamChecks.delete(look);
        resolve();
      };
      const cancel = this.calls.service.clock.after(maxWait, finish);
      this.streamChecks.add(look);
    });
    requireActive(call);
    if (!side.isSending) {
      // Too early: clients that reconnect after a restart of the back-end retry after this status.
      throw new ApiError(425, 'MEDIA_WAITING', 'A outra pessoa ainda está conectando o áudio.');
    }
  }

  private async negotiate(call: ChatCall, link: MediaLink, request: RelayRequest): Promise<string> {
    const answer = await link.connect(request).catch((error) => {
      this.calls.service.log('A media offer could not be answered:', error);
      throw new ApiError(422, 'INVALID_MEDIA_OFFER', 'Não foi possível preparar a chamada.');
    });
    requireActive(call);
    return answer;
  }

  private close(call: ChatCall): void {
    for (const personId of [call.caller, call.callee]) {
      const { outgoing, incoming } = this.sideOf(call, personId);
      outgoing.close();
      incoming.close();
    }
    this.sides.delete(call);
    for (const look of this.streamChecks) look();
  }
}

function requireActive({ status }: ChatCall): void {
  if (status !== 'active') throw new ApiError(410, 'CALL_NOT_ACTIVE', 'Esta chamada não está mais ativa.');
}
