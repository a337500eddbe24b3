import { AccessToken, type ClaimGrants, TokenVerifier, TrackSource, type VideoGrant } from 'livekit-server-sdk';

export interface Ticket extends ClaimGrants {
  sub: string;
  nbf: number;
  video: VideoGrant & { room: string };
}

/** In seconds. */
const renewedLife = 600;

/** Names of track sources in tickets. */
const sourceOf: Record<string, TrackSource> = {
  microphone: TrackSource.MICROPHONE,
  camera: TrackSource.CAMERA,
  screen_share: TrackSource.SCREEN_SHARE,
};

/** Verifies access tokens, which are signed with the API secret. */
export class Tickets {
  private readonly verifier: TokenVerifier;
  private readonly revoked = new Map<string, number>();

  constructor(private readonly access: [key: string, secret: string]) {
    this.verifier = new TokenVerifier(...access);
  }

  async read(text: string): Promise<Ticket> {
    const ticket = (await this.verifier.verify(text)) as unknown as Ticket;
    const { sub, nbf, video } = ticket;
    const sources = (video?.canPublishSources ?? []) as unknown as string[];
    if (sources.length > 0) video.canPublishSources = sources.map((name) => sourceOf[name]!);
    if (!video?.roomJoin || !video.room) throw new Error('no permission to join');
    if (nbf < (this.revoked.get(`${video.room} ${sub}`) ?? 0)) throw new Error('revoked');
    return ticket;
  }

  /** Issues a new token for reconnecting. */
  renew({ sub: identity, video }: Ticket): Promise<string> {
    const ticket = new AccessToken(...this.access, { identity, ttl: renewedLife });
    ticket.addGrant(video);
    return ticket.toJwt();
  }

  /** Whether the token allows managing this room. */
  async mayOrder(authorization: string | undefined, room: string): Promise<boolean> {
    const { video } = await this.verifier.verify(authorization?.replace('Bearer ', '') ?? '');
    return video?.roomAdmin === true && video.room === room;
  }

  /** Rejects tokens that were issued before a timestamp in seconds. */
  revoke(room: string, identity: string, before: number): void {
    this.revoked.set(`${room} ${identity}`, before);
  }
}
