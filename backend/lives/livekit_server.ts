import { setTimeout as sleep } from 'node:timers/promises';
import type { Clock } from '../clock.ts';
import type { Peer, Room } from './room.ts';

/** In seconds. For the first connection only: the server itself gives new ones to whoever is connected. */
const ticketLife = 60;
/** A browser that asks for a new one in time goes on. */
const authorisationLife = 10 * 60_000;

type Visit = Pick<Peer, 'id' | 'person' | 'seat'> & { publishes?: boolean };

/**
 * A LiveKit server, which carries sound and picture in place of this machine's relay. Sample lives stay with the relay:
 * their films come from here.
 */
export class LiveKitServer {
  private readonly url: string;
  private readonly access: [key: string, secret: string];
  private readonly clock: Clock;
  /** Until when tickets of these people are void. */
  private readonly revocations = new Map<string, Promise<void>>();

  constructor(url: string, access: [key: string, secret: string], clock: Clock) {
    this.url = url;
    this.access = access;
    this.clock = clock;
  }

  /** The one that the environment names. */
  static find(clock: Clock): LiveKitServer | undefined {
    const { LIVEKIT_URL: url, LIVEKIT_API_KEY: key, LIVEKIT_API_SECRET: secret } = process.env;
    if (!url) return undefined;
    if (!key || !secret) throw new Error('LIVEKIT_URL needs LIVEKIT_API_KEY and LIVEKIT_API_SECRET');
    return new LiveKitServer(url, [key, secret], clock);
  }

  /**
   * Where a visit finds the media of a room, with a ticket that opens nothing else. `maySend` is asked anew with every
   * ticket: a visit that began on a seat may have lost it.
   */
  async mediaMap(room: Room, visit: Visit, maySend: boolean): Promise<Record<string, unknown> | undefined> {
    if (room.crowd) return undefined;
    const { AccessToken, TrackSource } = await import('livekit-server-sdk');
    const { source } = room.details;
    const identity = identityOf(visit);
    await this.revocations.get(`${room.id} ${identity}`);
    const ticket = new AccessToken(...this.access, { identity, ttl: ticketLife });
    const { MICROPHONE, CAMERA, SCREEN_SHARE } = TrackSource;
    ticket.addGrant({
      roomJoin: true,
      room: room.id,
      canSubscribe: true,
      canPublish: maySend,
      ...(maySend && { canPublishSources: source === 'audio' ? [MICROPHONE] : [MICROPHONE, CAMERA, SCREEN_SHARE] }),
      canPublishData: false,
      // Thousands who only watch are no news to one another.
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
      expiresAt: this.clock.iso(authorisationLife),
    };
  }

  /** Whoever has left or was sent out receives nothing more, whatever their browser does. */
  remove(room: Room, visit: Visit): void {
    const identity = identityOf(visit);
    // They have come back before the news of their leaving: it would send out the new visit.
    if ([...room.peers.values()].some((peer) => identityOf(peer) === identity)) return;
    this.sendOut(room, identity);
  }

  /** Whoever has lost their seat can speak no more, with this ticket or an old one. The app comes back to listen. */
  unseat(room: Room, visit: Visit): void {
    if (speaks(visit)) this.sendOut(room, identityOf(visit));
  }

  private sendOut(room: Room, identity: string): void {
    // Tickets know whole seconds only: those of this one are void too, and whoever comes back at once waits for the next.
    const revokedBefore = Math.floor(Date.now() / 1000) + 1;
    const key = `${room.id} ${identity}`;
    const isOver = sleep(revokedBefore * 1000 - Date.now() + 5, undefined, { ref: false }).then(() => {
      if (this.revocations.get(key) === isOver) this.revocations.delete(key);
    });
    this.revocations.set(key, isOver);
    const revokeTokenTs = BigInt(revokedBefore);
    this.tell(room, (server) => server.removeParticipant(room.id, identity, { revokeTokenTs }));
  }

  private tell(room: Room, order: (server: import('livekit-server-sdk').RoomServiceClient) => Promise<unknown>): void {
    if (room.crowd) return;
    import('livekit-server-sdk')
      .then(({ RoomServiceClient }) => order(new RoomServiceClient(this.url, ...this.access)))
      .catch(({ status, message }) => {
        // Most have gone by themselves.
        if (status !== 404) console.error(`LiveKit: ${message}`);
      });
  }
}

const speaks = ({ publishes, seat }: Visit) => publishes === true || seat !== undefined;

/** Viewers know a sender by their person; of those who watch, every window is somebody of its own. */
const identityOf = (visit: Visit) => (speaks(visit) ? visit.person.id : visit.id);
