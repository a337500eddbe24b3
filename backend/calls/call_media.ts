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

/** Browsers receive this as the stream's name in the SDP, where it must not contain a space. */
export function callStream(call: ChatCall, personId: string): string {
  return `${call.id}/${personId}`;
}

/** The media of a call: each side sends one stream and receives the other's. */
export class CallMedia {
  /** Names of the streams that are being sent or are about to start. */
  private readonly sending = new Set<string>();
  private readonly links = new Map<string, Map<string, MediaLink>>();
  /** The devices that each stream has come from, the current one last. */
  private readonly devices = new Map<string, CallDevice[]>();
  private readonly streamChecks = new Set<() => void>();

  constructor(private readonly calls: Calls) {
    calls.changed.subscribe((call) => {
      if (call.status === 'ended') this.close(call);
    });
    // Without this, a device that was signed out could still be heard until its missing heartbeats end the call.
    calls.chats.service.sessions.closed.subscribe((session) => {
      const { personId } = session;
      const call = calls.runningOf(personId);
      const device = call && this.devices.get(callStream(call, personId))?.at(-1);
      if (device?.session === session) calls.hangUp(call!, personId);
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
    const own = callStream(call, person.id);
    const others = callStream(call, person.id === call.caller ? call.callee : call.caller);
    requireActive(call);
    const devices = this.devices.get(own) ?? [];
    const former = devices.at(-1);
    if (former?.connection !== connection) {
      // A connection that the user has replaced on another device doesn't take the call back.
      if (devices.some((device) => device.connection === connection)) throw continuedElsewhere;
      const switches = former && former.session !== session ? this.takeFrom(former, call) : undefined;
      this.devices.set(own, [...devices, { session, connection, switches }]);
    }
    if (role === 'publisher') {
      const { switches } = this.devices.get(own)!.at(-1)!;
      const answer = await this.negotiate(call, `${own}/out`, { offer: sdp, publish: own, minBitrate });
      this.markSending(own);
      // Browsers send nothing before they have the answer.
      return { sdp: answer, switches: await switches };
    }
    await this.waitForStream(others, call);
    // Otherwise, this answer could close the connection of the device where the user has continued the call meanwhile.
    if (this.isElsewhere(call, { person, session })) throw continuedElsewhere;
    return { sdp: await this.negotiate(call, `${own}/in`, { offer: sdp, watch: [{ stream: others }] }) };
  }

  /**
   * Tells a device that the user has continued the call on another one. It closes its microphone and camera, and says
   * which of them were on. Without a response it may be offline, and the user may have switched them off there, so they
   * stay off. It then learns from its next heartbeat that the call is elsewhere.
   */
  private takeFrom(former: CallDevice, call: ChatCall): Promise<Switches> {
    const { sockets, clock } = this.calls.chats.service;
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
    const device = this.devices.get(callStream(call, person.id))?.findLast((each) => each.session === session);
    device?.handOver?.({ microphoneOn: body.microphoneOn === true, cameraOn: body.cameraOn === true });
  }

  /** Whether the user has continued the call on another device than this one. */
  isElsewhere(call: ChatCall, { person, session }: Pick<Call, 'person' | 'session'>): boolean {
    return (this.devices.get(callStream(call, person.id))?.at(-1)?.session ?? session) !== session;
  }

  markSending(stream: string): void {
    this.sending.add(stream);
    for (const look of this.streamChecks) look();
  }

  /**
   * Waits until the other side sends. Its browser may still be asking for the microphone; waiting here connects sooner
   * than repeated requests.
   */
  private async waitForStream(stream: string, call: ChatCall): Promise<void> {
    if (this.sending.has(stream)) return;
    await new Promise<void>((resolve) => {
      const look = () => {
        if (!this.sending.has(stream) && call.status === 'active') return;
        finish();
      };
      const finish = () => {
        callOff();
        this.streamChecks.delete(look);
        resolve();
      };
      const callOff = this.calls.chats.service.clock.after(maxWait, finish);
      this.streamChecks.add(look);
    });
    requireActive(call);
    if (!this.sending.has(stream)) {
      // Too early: clients that reconnect after a restart of the back-end retry after this status.
      throw new ApiError(425, 'MEDIA_WAITING', 'A outra pessoa ainda está conectando o áudio.');
    }
  }

  private async negotiate(call: ChatCall, name: string, request: RelayRequest): Promise<string> {
    const { service } = this.calls.chats;
    const links = this.links.get(call.id) ?? new Map<string, MediaLink>();
    this.links.set(call.id, links);
    const link = links.get(name) ?? new MediaLink(service.get(Lives).relay);
    links.set(name, link);
    const answer = await link.connect(request).catch((error) => {
      service.log('A media offer could not be answered:', error);
      throw new ApiError(422, 'INVALID_MEDIA_OFFER', 'Não foi possível preparar a chamada.');
    });
    requireActive(call);
    return answer;
  }

  private close(call: ChatCall): void {
    for (const link of this.links.get(call.id)?.values() ?? []) link.close();
    this.links.delete(call.id);
    for (const personId of [call.caller, call.callee]) {
      this.sending.delete(callStream(call, personId));
      this.devices.delete(callStream(call, personId));
    }
    for (const look of this.streamChecks) look();
  }
}

function requireActive({ status }: ChatCall): void {
  if (status !== 'active') throw new ApiError(410, 'CALL_NOT_ACTIVE', 'Esta chamada não está mais ativa.');
}
