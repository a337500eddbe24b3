import type { RTCDtlsTransport, RTCPeerConnection, RTCRtpTransceiver } from 'werift';
import { answerFirstClientHello } from './dtls_handshake.ts';
import type { IntakeFormat } from './intake.ts';
import type { MediaKind } from './media_packet.ts';
import { Outlet } from './outlet.ts';
import { addSection, createPeer, isForged, negotiate, offeredTracks, takeOverFeedback } from './peer.ts';
import { Publisher } from './publisher.ts';
import type { Relay, RelayRequest } from './relay.ts';
import type { Viewer } from './stream.ts';
import './werift_fixes.ts';

/** More than browsers need. Parsing a thousand sections would block all other requests. */
const maxMediaSections = 20;
const maxOfferLength = 60_000;
/** Muted microphones and static pictures still send packets more often than this. */
const maxPacketGap = 3_000;

/** The connection that one offer of a browser opens. It can publish a stream, watch others, or both. */
export class BrowserConnection {
  /** The answer to the browser's offer. */
  answer = '';
  private readonly peer: RTCPeerConnection;
  private readonly watched: { stream: string; label: string; viewer: Viewer }[];
  private publisher?: Publisher;
  private receivedAt = Number.NEGATIVE_INFINITY;
  private isSilenced = false;
  private isClosed = false;

  constructor(
    private readonly relay: Relay,
    private readonly request: RelayRequest,
  ) {
    const { offer, publish, watch = [] } = request;
    if (offer.length > maxOfferLength || offer.split(/^m=/m).length > 1 + maxMediaSections || isForged(offer)) {
      throw new Error('No browser offers so much');
    }
    this.watched = watch.map(({ stream, label = stream }) => ({ stream, label, viewer: {} }));
    this.peer = createPeer(relay.addresses, publish !== undefined);
    this.peer.connectionStateChange.subscribe((state) => {
      if (state === 'failed' || state === 'closed') this.close();
    });
    relay.connections.add(this);
  }

  /** Answers the offer. Media is forwarded as soon as the browser has connected. */
  async open(): Promise<void> {
    const published = this.addSections();
    this.answer = await negotiate(this.peer, this.request.offer, this.relay.addresses);
    const transport = this.peer.dtlsTransports[0]!;
    answerFirstClientHello(transport);
    const format = published.length > 0 ? takeOverFeedback(published) : undefined;
    if (format) {
      transport.onRtp.subscribe(() => {
        this.receivedAt = performance.now();
      });
    }
    if (transport.state === 'connected') this.start(transport, format);
    else transport.onStateChange.subscribe((state) => state === 'connected' && this.start(transport, format));
  }

  /** Whether media has arrived recently. */
  isReceiving(): boolean {
    return !this.isClosed && performance.now() - this.receivedAt < maxPacketGap;
  }

  /** Stops forwarding the browser's media. It still receives. */
  silence(): void {
    this.isSilenced = true;
    this.publisher?.close();
  }

  close(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.silence();
    for (const { stream, viewer } of this.watched) this.relay.stream(stream).leave(viewer);
    this.relay.connections.delete(this);
    void this.peer.close().catch(() => {});
  }

  /** Adds a section for each offered track, and returns those in which the browser publishes. */
  private addSections(): RTCRtpTransceiver[] {
    const { offer, publish } = this.request;
    const next: Record<MediaKind, number> = { audio: 0, video: 0 };
    return offeredTracks(offer).flatMap((track) => {
      const watched = track.receives ? this.watched[next[track.kind]++] : undefined;
      const takes = track.sends && publish !== undefined;
      const direction = watched ? (takes ? 'sendrecv' : 'sendonly') : takes ? 'recvonly' : 'inactive';
      const section = addSection(this.peer, track, direction, watched?.label ?? 'none');
      if (watched) {
        const { stream, viewer } = watched;
        const outlet = new Outlet(track.kind, section.sender);
        viewer[track.kind] = outlet;
        section.sender.onPictureLossIndication.subscribe(() => {
          if (!outlet.isPaused) this.relay.stream(stream).source?.requestKeyFrame(viewer);
        });
      }
      return takes ? [section] : [];
    });
  }

  private start(transport: RTCDtlsTransport, format: IntakeFormat | undefined): void {
    if (this.isClosed) return;
    const { request, relay } = this;
    if (format && !this.isSilenced) {
      this.publisher = new Publisher(relay.stream(request.publish!), transport, format, request);
    }
    for (const { stream, viewer } of this.watched) relay.stream(stream).join(viewer);
    request.onConnected?.();
  }
}
