import {
  type GenericNack,
  PictureLossIndication,
  ReceiverEstimatedMaxBitrate,
  RTCDtlsFingerprint,
  RTCDtlsParameters,
  RTCDtlsTransport,
  RTCIceGatherer,
  RTCIceParameters,
  RTCIceTransport,
  RTCSctpTransport,
  type RtcpPacket,
  RtcpPayloadSpecificFeedback,
  type RtpHeader,
  type RtpPacket,
} from 'werift';
import type { Feed, Kind, Outlet } from './feed.ts';
import {
  answerSection,
  type Extension,
  extensionId,
  find,
  hasSizes,
  isRepetition,
  readSections,
  type Section,
} from './offer.ts';

/** AES-GCM and AES-CM, which browsers offer. */
const encryptions = [7, 1] as const;
/** Browsers limit their bitrate to the estimate that they receive. */
const bitrate = 4_000_000;

interface Sender {
  /** Returns the track for a section of the offer, or undefined if none was announced. */
  feedOf(section: Section): Feed | undefined;
  /** Reports the sections in which the browser sends. */
  sendsIn(mids: ReadonlySet<string>): void;
}

/**
 * The media connection with a browser, which makes all the offers. werift handles ICE, encryption and packet parsing.
 * The SDP answers are written here, because the browser sends a new offer with every change of tracks, and a full peer
 * connection would track more state than forwarding needs.
 */
export class MediaPeer {
  readonly outlets = new Set<Outlet>();
  /** Simulates a lost network. */
  deaf = false;
  private readonly ice: RTCIceTransport;
  private readonly dtls: RTCDtlsTransport;
  private readonly data = new RTCSctpTransport();
  private readonly timer = setInterval(() => this.allowBitrate(), 500);
  private remoteUser = '';
  private sections: Section[] = [];
  /** Sections whose track has stopped. Browsers never play in them again, so they aren't reused. */
  private readonly spent = new Set<string>();
  private feeds = new Map<string, Feed>();
  private readonly routes = new Map<number, { feed: Feed; rid: string }>();
  private readonly extensionIds = new Map<Extension, number>();

  constructor(private readonly sender: Sender) {
    const gatherer = new RTCIceGatherer({
      iceLite: true,
      useIpv6: false,
      additionalHostAddresses: ['127.0.0.1'],
      filterStunResponse: () => !this.deaf,
    });
    // Prevents werift from asking a public STUN server.
    gatherer.connection.stunServer = undefined;
    this.ice = new RTCIceTransport(gatherer);
    this.dtls = new RTCDtlsTransport({}, this.ice, undefined, [...encryptions]);
    this.dtls.role = 'server';
    this.dtls.onRtp.subscribe((packet) => this.deaf || this.receive(packet));
    this.dtls.onRtcp.subscribe((packet) => this.deaf || this.heed(packet));
    this.dtls.onStateChange.subscribe((state) => {
      if (state === 'connected') void this.data.start(5000).catch(() => {});
    });
    this.data.setDtlsTransport(this.dtls);
  }

  async answer(offer: string): Promise<{ sdp: string; midToTrackId: Record<string, string> }> {
    this.sections = readSections(offer);
    await this.findWay(offer);
    const open = this.sections.filter(({ stopped }) => !stopped);
    this.takeFeeds(open.filter(({ sends, kind }) => sends && kind !== 'application'));
    for (const outlet of this.outlets) {
      if (outlet.mid) continue;
      const section = open.find((each) => each.kind === outlet.feed.kind && this.isFree(each));
      if (!section) continue;
      outlet.mid = section.mid;
      this.spent.add(section.mid);
      outlet.feed.askKeyFrame();
    }
    const transport = this.describeTransport();
    const outletOf = ({ mid }: Section) => [...this.outlets].find((outlet) => outlet.mid === mid);
    const lines = [
      ...['v=0', `o=- ${Date.now()} 2 IN IP4 127.0.0.1`, 's=-', 't=0 0', 'a=ice-lite', 'a=msid-semantic: WMS *'],
      `a=group:BUNDLE ${open.map(({ mid }) => mid).join(' ')}`,
      ...this.sections.flatMap((section) => answerSection(section, transport, outletOf(section))),
    ];
    const placed = [...this.outlets].flatMap(({ mid, trackSid }) => (mid ? [[mid, trackSid]] : []));
    return { sdp: `${lines.join('\r\n')}\r\n`, midToTrackId: Object.fromEntries(placed) };
  }

  private takeFeeds(sending: Section[]): void {
    this.routes.clear();
    this.feeds = new Map();
    for (const section of sending) {
      const feed = this.sender.feedOf(section);
      if (feed) this.feeds.set(section.mid, feed);
      for (const name of ['mid', 'rid', 'level'] as const) {
        const id = extensionId(section, name);
        if (id) this.extensionIds.set(name, id);
      }
    }
    this.sender.sendsIn(new Set(sending.map(({ mid }) => mid)));
  }

  /** How many more sections the next offer needs for the tracks to send. Undefined if there are enough. */
  get missingSections(): { numAudios: number; numVideos: number } | undefined {
    const waiting = [...this.outlets].filter(({ mid }) => !mid);
    if (waiting.length === 0) return undefined;
    const missing = (kind: Kind) => {
      const free = this.sections.filter((section) => section.kind === kind && this.isFree(section)).length;
      return Math.max(0, waiting.filter(({ feed }) => feed.kind === kind).length - free);
    };
    return { numAudios: missing('audio'), numVideos: missing('video') };
  }

  private isFree({ receives, stopped, mid }: Section): boolean {
    return receives && !stopped && !this.spent.has(mid);
  }

  /**
   * Sets up ICE. After a lost connection the browser restarts it with a new user name, and the DTLS connection
   * continues over the new path.
   */
  private async findWay(offer: string): Promise<void> {
    const user = find(offer, /^a=ice-ufrag:(\S+)/m);
    if (user === this.remoteUser) return;
    const isFirst = this.remoteUser === '';
    this.remoteUser = user;
    this.dtls.localCertificate ??= await RTCDtlsTransport.SetupCertificate();
    this.ice.setRemoteParams(
      new RTCIceParameters({ usernameFragment: user, password: find(offer, /^a=ice-pwd:(\S+)/m) }),
    );
    await this.ice.gather();
    void this.ice.start().catch(() => {});
    if (!isFirst) return;
    const [, algorithm = '', value = ''] = /^a=fingerprint:(\S+) (\S+)/m.exec(offer) ?? [];
    this.dtls.setRemoteParams(new RTCDtlsParameters([new RTCDtlsFingerprint(algorithm, value)], 'client'));
    // Started before ICE is connected, so that the browser's first handshake message isn't missed.
    void this.dtls.start().catch(() => {});
  }

  private describeTransport(): string[] {
    const { usernameFragment, password } = this.ice.localParameters;
    const [fingerprint] = this.dtls.localParameters.fingerprints;
    return [
      `a=ice-ufrag:${usernameFragment}`,
      `a=ice-pwd:${password}`,
      `a=fingerprint:${fingerprint!.algorithm} ${fingerprint!.value}`,
      'a=setup:passive',
      ...this.ice.localCandidates.map(
        ({ foundation, priority, ip, port }) => `a=candidate:${foundation} 1 udp ${priority} ${ip} ${port} typ host`,
      ),
      'a=end-of-candidates',
    ];
  }

  private receive(packet: RtpPacket): void {
    const { ssrc, payloadType, extensions } = packet.header;
    const read = (name: Extension) => extensions.find(({ id }) => id === this.extensionIds.get(name))?.payload;
    let route = this.routes.get(ssrc);
    if (!route) {
      const mid = String(read('mid') ?? '');
      const feed = this.feeds.get(mid);
      const section = this.sections.find((each) => each.mid === mid);
      const rid = String(read('rid') ?? '');
      if (!feed || !section || (hasSizes(section) && rid === '') || isRepetition(section, payloadType)) return;
      route = { feed, rid };
      this.routes.set(ssrc, route);
    }
    const level = read('level');
    if (level) route.feed.level = level[0]! & 0x7f;
    if (packet.payload.length > 0) route.feed.take(route.rid, packet);
  }

  private heed(packet: RtcpPacket): void {
    const { feedback } = packet as { feedback?: PictureLossIndication | GenericNack };
    if (!feedback) return;
    const ssrc = 'lost' in feedback ? feedback.mediaSourceSsrc : feedback.mediaSsrc;
    const outlet = [...this.outlets].find((each) => each.ssrc === ssrc);
    if (feedback instanceof PictureLossIndication) outlet?.feed.askKeyFrame();
    else if ('lost' in feedback) for (const sequence of feedback.lost) outlet?.repeat(sequence);
  }

  sendPacket(payload: Buffer, header: RtpHeader): void {
    if (!this.deaf && this.dtls.state === 'connected') void this.dtls.sendRtp(payload, header);
  }

  askKeyFrame(mediaSsrc: number): void {
    this.sendFeedback(new PictureLossIndication({ senderSsrc: 1, mediaSsrc }));
  }

  private allowBitrate(): void {
    const ssrcFeedbacks = [...this.routes.keys()];
    if (ssrcFeedbacks.length === 0) return;
    const bits = { brExp: 5, brMantissa: bitrate >> 5, ssrcNum: ssrcFeedbacks.length, ssrcFeedbacks };
    this.sendFeedback(new ReceiverEstimatedMaxBitrate({ senderSsrc: 1, mediaSsrc: 0, ...bits }));
  }

  private sendFeedback(feedback: PictureLossIndication | ReceiverEstimatedMaxBitrate): void {
    if (this.deaf || this.dtls.state !== 'connected') return;
    void this.dtls.sendRtcp([new RtcpPayloadSpecificFeedback({ feedback })]).catch(() => {});
  }

  close(): void {
    clearInterval(this.timer);
    for (const outlet of this.outlets) outlet.close();
    void this.dtls.stop().catch(() => {});
    void this.ice.stop().catch(() => {});
  }
}
