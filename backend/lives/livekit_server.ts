import { setTimeout as sleep } from 'node:timers/promises';
import { day } from '../../contract/durations.ts';
import type { Clock } from '../clock.ts';
import type { Peer, Room } from './room.ts';

/** Only for connecting: the server renews the tickets of connected clients. */
const ticketSeconds = 60;
/**
 * Clients leave when this ends and they couldn't request a new authorisation. It is longer than lives are, so that a
 * host who happens to be offline at that moment doesn't lose the live. The ticket protects the room, not this.
 */
const authorisationLifetime = day;

type Visit = Pick<Peer, 'id' | 'person' | 'seat'> & { publishes?: boolean };

/**
 * Sends media over a LiveKit server instead of the relay. Sample lives still use the relay, because their clips are
 * played from here.
 */
export class LiveKitServer {
  /** By room and identity: resolves when new tickets are no longer affected by a revocation. */
  private readonly revocations = new Map<string, Promise<void>>();

  constructor(
    private readonly url: string,
    private readonly access: [key: string, secret: string],
    private readonly clock: Clock,
  ) {}

  /** Reads the server's address and keys from the environment. */
  static find(clock: Clock): LiveKitServer | undefined {
    const { LIVEKIT_URL: url, LIVEKIT_API_KEY: key, LIVEKIT_API_SECRET: secret } = process.env;
    if (!url) return undefined;
    if (!key || !secret) throw new Error('LIVEKIT_URL needs LIVEKIT_API_KEY and LIVEKIT_API_SECRET');
    return new LiveKitServer(url, [key, secret], clock);
  }

  /**
   * The connection details for a visit, with a ticket (LiveKit's access token) for this room only. `maySend` is called
   * right before the ticket is issued, because a guest may have lost their seat while the ticket was delayed. It throws
   * if the visit has ended.
   */
  async mediaMap(room: Room, visit: Visit, maySend: () => boolean): Promise<Record<string, unknown> | undefined> {
    if (room.crowd) return undefined;
    const { AccessToken, TrackSource } = await import('livekit-server-sdk');
    const { source } = room.details;
    const identity = identityOf(visit);
    await this.revocations.get(`${room.id} ${identity}`);
    const canPublish = maySend();
    const ticket = new AccessToken(...this.access, { identity, ttl: ticketSeconds });
    const { MICROPHONE, CAMERA, SCREEN_SHARE } = TrackSource;
    ticket.addGrant({
      roomJoin: true,
      room: room.id,
      canSubscribe: true,
      canPublish,
      ...(canPublish && { canPublishSources: source === 'audio' ? [MICROPHONE] : [MICROPHONE, CAMERA, SCREEN_SHARE] }),
      canPublishData: false,
      // Hidden, so that the server doesn't announce thousands of viewers to each other.
      hidden: !speaks(visit),
    });
    return {
      provider: 'livekit',
      url: this.url,
      role: speaks(visit) ? 'publisher' : 'viewer',
      captureSource: { audio: 'audio', mobile_screen: 'screen', camera: 'camera', studio: 'camera' }[source],
      roomId: room.id,
      revision: 1,
      identity,
      hostIdentity: room.host.id,
      token: await ticket.toJwt(),
      expiresAt: this.clock.iso(authorisationLifetime),
    };
  }

  /** Disconnects a user who has left or was removed, so that their browser receives nothing more. */
  remove(room: Room, visit: Visit): void {
    const identity = identityOf(visit);
    // The user has already rejoined with the same identity, so removing it would disconnect the new visit.
    if ([...room.peers.values()].some((peer) => identityOf(peer) === identity)) return;
    this.sendOut(room, identity);
  }

  /** Disconnects a guest who has lost their seat, and revokes their tickets. The app reconnects as a listener. */
  unseat(room: Room, visit: Visit): void {
    if (speaks(visit)) this.sendOut(room, identityOf(visit));
  }

  private sendOut(room: Room, identity: string): void {
    // Tickets have timestamps in whole seconds, so the rest of this second is revoked too. A user who returns
    // immediately waits for the next one.
    const revokedBefore = Math.floor(Date.now() / 1000) + 1;
    const key = `${room.id} ${identity}`;
    const isOver = sleep(revokedBefore * 1000 - Date.now() + 5, undefined, { ref: false }).then(() => {
      if (this.revocations.get(key) === isOver) this.revocations.delete(key);
    });
    this.revocations.set(key, isOver);
    const revokeTokenTs = BigInt(revokedBefore);
    this.sendCommand(room, (server) => server.removeParticipant(room.id, identity, { revokeTokenTs }));
  }

  private sendCommand(
    room: Room,
    order: (server: import('livekit-server-sdk').RoomServiceClient) => Promise<unknown>,
  ): void {
    if (room.crowd) return;
    import('livekit-server-sdk')
      .then(({ RoomServiceClient }) => order(new RoomServiceClient(this.url, ...this.access)))
      .catch(({ status, message }) => {
        // 404 means that the participant has already left.
        if (status !== 404) console.error(`LiveKit: ${message}`);
      });
  }
}

const speaks = ({ publishes, seat }: Visit) => publishes === true || seat !== undefined;

/**
 * Publishers are identified by user id, so that viewers can match them. Each viewer's window has an identity of its
 * own.
 */
const identityOf = (visit: Visit) => (speaks(visit) ? visit.person.id : visit.id);
