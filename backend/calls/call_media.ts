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
const continuedElsewhere = new ApiError(409, 'CALL_ELSEWHERE', 'Esta chamada não está mais ativa.');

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
  private readonly devices = new Map<string, { session: Session; connection: string }[]>();
  private readonly streamChecks = new Set<() => void>();

  constructor(private readonly calls: Calls) {
    calls.changed.subscribe((call) => {
      if (call.status === 'ended') this.close(call);
    });
  }

  async connect(call: ChatCall, { person, session, body }: Pick<Call, 'person' | 'session' | 'body'>): Promise<string> {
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
      this.devices.set(own, [...devices, { session, connection }]);
    }
    // The former device closes its microphone and camera. Without a socket, it learns this from its next heartbeat.
    if (former && former.session !== session) {
      const news = { type: 'call', call: { ...this.calls.view(call), isElsewhere: true } };
      this.calls.chats.service.sockets.send({ kind: 'chat', person: person.id }, news, former.session);
    }
    if (role === 'publisher') {
      const answer = await this.negotiate(call, `${own}/out`, { offer: sdp, publish: own, minBitrate });
      this.markSending(own);
      return answer;
    }
    await this.waitForStream(others, call);
    // Otherwise, this answer could close the connection of the device where the user has continued the call meanwhile.
    if (this.isElsewhere(call, { person, session })) throw continuedElsewhere;
    return this.negotiate(call, `${own}/in`, { offer: sdp, watch: [{ stream: others }] });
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
