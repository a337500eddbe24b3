import {
  type AddTrackRequest,
  type DisconnectReason,
  LeaveRequest,
  LeaveRequest_Action,
  MediaSectionsRequirement,
  ParticipantInfo,
  ParticipantInfo_State,
  RequestResponse,
  RequestResponse_Reason,
  type SessionDescription,
  SignalRequest,
  SignalResponse,
  TrackInfo,
  TrackPublishedResponse,
  type TrackSource,
  TrackType,
} from '@livekit/protocol';
import type { WebSocket } from 'ws';
import { Feed, Outlet } from './feed.ts';
import { MediaPeer } from './media_peer.ts';
import type { Section } from './offer.ts';
import type { Ticket, Tickets } from './tickets.ts';

/**
 * How long a participant can reconnect after losing the signalling connection, before others are told that they left.
 */
const keptFor = 3_000;

export type Room = Map<string, Participant>;

interface Published {
  /** The track's id in the browser. */
  cid: string;
  info: TrackInfo;
  feed?: Feed;
  /** Whether others were told about the track. That happens when its first packet arrives. */
  announced: boolean;
}

let ids = 0;
export const newId = (kind: string): string => `${kind}_${(++ids).toString(36).padStart(12, '0')}`;

/** A participant in a room, with their signalling, published tracks and subscriptions. */
export class Participant {
  readonly sid = newId('PA');
  readonly tracks = new Map<string, Published>();
  readonly peer: MediaPeer;
  private readonly joinedAt = BigInt(Math.floor(Date.now() / 1_000));
  private socket: WebSocket | undefined;
  private leaving: NodeJS.Timeout | undefined;
  private version = 0;
  /** A queue, so that a browser's messages are handled in order. */
  private work = Promise.resolve();
  private gone = false;

  constructor(
    readonly ticket: Ticket,
    private readonly room: Room,
    private readonly tickets: Tickets,
  ) {
    this.peer = new MediaPeer({
      feedOf: (section) => this.feedOf(section),
      sendsIn: (mids) => {
        for (const track of this.tracks.values()) if (track.feed && !mids.has(track.info.mid)) this.unpublish(track);
      },
    });
  }

  get identity(): string {
    return this.ticket.sub;
  }

  get hidden(): boolean {
    return this.ticket.video.hidden === true;
  }

  get info(): ParticipantInfo {
    const { canPublish = true, canSubscribe = true, canPublishData = true } = this.ticket.video;
    const tracks = [...this.tracks.values()].filter(({ announced }) => announced).map(({ info }) => info);
    return new ParticipantInfo({
      ...{ sid: this.sid, identity: this.identity, tracks, joinedAt: this.joinedAt, version: ++this.version },
      state: this.gone ? ParticipantInfo_State.DISCONNECTED : ParticipantInfo_State.ACTIVE,
      isPublisher: tracks.length > 0,
      permission: { canPublish, canSubscribe, canPublishData, hidden: this.hidden, canPublishSources: this.sources },
    });
  }

  private get sources(): TrackSource[] {
    return this.ticket.video.canPublishSources ?? [];
  }

  say(message: SignalResponse['message']): void {
    this.socket?.send(new SignalResponse({ message }).toBinary());
  }

  /** Sends the participant's state to everybody in the room. Hidden participants are only told about themselves. */
  tellRoom(): void {
    const { info } = this;
    const audience = this.hidden ? [this] : [this, ...this.room.values()];
    for (const other of new Set(audience)) other.say({ case: 'update', value: { participants: [info] } as never });
  }

  /** Uses a new signalling connection, at the start or after a reconnect. */
  attach(socket: WebSocket): void {
    clearTimeout(this.leaving);
    const before = this.socket;
    this.socket = socket;
    before?.terminate();
    socket.on('message', (data: Buffer) => {
      const { message } = SignalRequest.fromBinary(new Uint8Array(data));
      this.work = this.work.then(() => this.heed(message)).catch((error) => console.error(message.case, error));
    });
    socket.on('close', () => {
      if (this.socket !== socket || this.gone) return;
      this.socket = undefined;
      this.leaving = setTimeout(() => this.leave(), keptFor);
    });
    void this.tickets.renew(this.ticket).then((value) => this.say({ case: 'refreshToken', value }));
  }

  private async heed(message: SignalRequest['message']): Promise<void> {
    switch (message.case) {
      case 'offer':
        return this.answer(message.value);
      case 'addTrack':
        return this.addTrack(message.value);
      case 'mute': {
        const track = this.tracks.get(message.value.sid);
        if (!track) return;
        track.info.muted = message.value.muted;
        track.feed?.mute(track.info.muted);
        return this.tellRoom();
      }
      case 'subscription': {
        const { trackSids, participantTracks, subscribe } = message.value;
        const sids = new Set([...trackSids, ...participantTracks.flatMap((each) => each.trackSids)]);
        for (const sid of sids) this.subscribe(sid, subscribe);
        return this.askForSections({ numAudios: 0, numVideos: 0 });
      }
      case 'ping':
        return this.say({ case: 'pong', value: BigInt(Date.now()) });
      case 'pingReq': {
        const times = { lastPingTimestamp: message.value.timestamp, timestamp: BigInt(Date.now()) };
        return this.say({ case: 'pongResp', value: times as never });
      }
      case 'leave':
        return this.leave();
    }
  }

  async answer({ sdp: offer, id }: SessionDescription): Promise<void> {
    const { sdp, midToTrackId } = await this.peer.answer(offer);
    this.say({ case: 'answer', value: { type: 'answer', sdp, id, midToTrackId } as never });
    this.askForSections();
  }

  /** Only the browser makes offers, so it is asked for one when there are new tracks for it. */
  private askForSections(atLeast?: { numAudios: number; numVideos: number }): void {
    const missing = this.peer.missingSections ?? atLeast;
    if (missing) this.say({ case: 'mediaSectionsRequirement', value: new MediaSectionsRequirement(missing) });
  }

  private addTrack(request: AddTrackRequest): void {
    const { cid, name, type, muted, width, height, layers, source, stream, simulcastCodecs } = request;
    const { canPublish = true } = this.ticket.video;
    const { sources } = this;
    if (!canPublish || (sources.length > 0 && !sources.includes(source))) {
      const value = new RequestResponse({
        reason: RequestResponse_Reason.NOT_ALLOWED,
        message: 'does not have permission to publish',
        request: { case: 'addTrack', value: request },
      });
      this.say({ case: 'requestResponse', value });
      return;
    }
    const mimeType = type === TrackType.VIDEO ? 'video/VP8' : 'audio/opus';
    const info = new TrackInfo({
      ...{ sid: newId('TR'), name, type, muted, width, height, layers, source, stream, mimeType },
      simulcast: layers.length > 1,
      disableRed: true,
      codecs: [{ mimeType, cid: simulcastCodecs[0]?.cid ?? cid, layers }],
    });
    this.tracks.set(info.sid, { cid, info, announced: false });
    this.say({ case: 'trackPublished', value: new TrackPublishedResponse({ cid, track: info }) });
  }

  private feedOf({ mid, kind, trackId }: Section): Feed | undefined {
    const tracks = [...this.tracks.values()];
    const isNew = ({ info, feed }: Published) => !feed && (info.type === TrackType.VIDEO) === (kind === 'video');
    const track =
      tracks.find(({ info }) => info.mid === mid) ?? tracks.find(({ cid }) => cid === trackId) ?? tracks.find(isNew);
    if (!track || kind === 'application') return undefined;
    track.info.mid = mid;
    if (!track.feed) {
      track.feed = new Feed(kind, this.peer, () => {
        if (track.announced) return;
        track.announced = true;
        this.tellRoom();
      });
      track.feed.muted = track.info.muted;
    }
    return track.feed;
  }

  private unpublish({ info, feed }: Published): void {
    this.tracks.delete(info.sid);
    for (const other of this.room.values()) other.subscribe(info.sid, false);
    feed?.outlets.clear();
    this.tellRoom();
  }

  subscribe(sid: string, on: boolean): void {
    const { outlets } = this.peer;
    const old = [...outlets].find(({ trackSid }) => trackSid === sid);
    if (!on && old) {
      old.close();
      outlets.delete(old);
    }
    if (!on || old || this.ticket.video.canSubscribe === false) return;
    for (const sender of this.room.values()) {
      const { feed, info } = sender.tracks.get(sid) ?? {};
      if (feed) outlets.add(new Outlet(feed, sid, `${sender.sid}|${info!.stream || 'camera'}`, this.peer));
    }
  }

  /** `reason` is set if the server removes the participant. */
  leave(reason?: DisconnectReason): void {
    if (this.gone) return;
    if (reason !== undefined) {
      this.say({ case: 'leave', value: new LeaveRequest({ reason, action: LeaveRequest_Action.DISCONNECT }) });
    }
    this.gone = true;
    clearTimeout(this.leaving);
    if (this.room.get(this.identity) === this) this.room.delete(this.identity);
    for (const sid of this.tracks.keys()) for (const other of this.room.values()) other.subscribe(sid, false);
    this.tellRoom();
    this.peer.close();
    // Gives the browser time to read the last message.
    setTimeout(() => this.socket?.close(), 500).unref();
  }

  /** Simulates a lost network. */
  loseLine(): void {
    this.peer.deaf = true;
    this.socket?.terminate();
  }
}
