import {
  type MediaDirection,
  MediaStream,
  RTCPeerConnection,
  RTCRtpCodecParameters,
  RTCRtpHeaderExtensionParameters,
  type RTCRtpTransceiver,
  RTP_EXTENSION_URI,
} from 'werift';
import type { IntakeFormat } from './intake.ts';
import type { MediaKind } from './media_packet.ts';

export interface RelayAddresses {
  /** The address at which phones reach this machine, when it isn't one of its own (container, router). */
  announced?: string;
  /** UDP ports to use, such as [50000, 50100]; any free one when absent. */
  ports?: [number, number];
}

interface OfferedTrack {
  kind: MediaKind;
  /** What the browser does with it. */
  sends: boolean;
  receives: boolean;
}

/** The audio and video sections of an offer, in order. */
export function offeredTracks(sdp: string): OfferedTrack[] {
  return sdp
    .split(/\r?\n(?=m=)/)
    .slice(1)
    .flatMap((section) => {
      const kind = /^m=(audio|video) /.exec(section)?.[1] as MediaKind | undefined;
      const direction = /^a=(sendrecv|sendonly|recvonly|inactive)\s*$/m.exec(section)?.[1] ?? 'sendrecv';
      return kind ? [{ kind, sends: direction.startsWith('send'), receives: direction.includes('recv') }] : [];
    });
}

const codec = (mimeType: string, clockRate: number, channels?: number) =>
  new RTCRtpCodecParameters({ mimeType, clockRate, channels });
const extension = (uri: string) => new RTCRtpHeaderExtensionParameters({ uri });

export function createPeer({ ports }: RelayAddresses, publishes: boolean): RTCPeerConnection {
  // Only a publisher has use for a report on its packets; from viewers it would be work for nothing.
  const reported = publishes
    ? [extension(RTP_EXTENSION_URI.sdesMid), extension(RTP_EXTENSION_URI.transportWideCC)]
    : [];
  return new RTCPeerConnection({
    iceServers: [],
    iceUseIpv6: false,
    iceAdditionalHostAddresses: ['127.0.0.1'],
    icePortRange: ports,
    bundlePolicy: 'max-bundle',
    codecs: {
      audio: [codec('audio/opus', 48_000, 2)],
      video: [codec('video/VP8', 90_000), codec('video/rtx', 90_000)],
    },
    headerExtensions: { audio: reported, video: reported },
  });
}

/** Prepares the section that answers an offered track; what goes to the browser is named after its stream. */
export function addSection(peer: RTCPeerConnection, { kind }: OfferedTrack, direction: MediaDirection, label: string) {
  return peer.addTransceiver(kind, { direction, streams: [new MediaStream({ id: label })] });
}

/** With a bitrate to begin at, a host's first seconds are as sharp as the later ones. */
const firstBitrate = 'x-google-start-bitrate=1500';

/** Reads how the publisher's packets look, and takes over from the library what it would send back about them. */
export function takeOverFeedback(sections: RTCRtpTransceiver[]): IntakeFormat {
  const kinds = new Map<number, MediaKind>();
  let repeatedVideo: number | undefined;
  for (const { codecs, kind, receiver } of sections) {
    for (const codec of codecs) {
      if (codec.name.toLowerCase() === 'rtx') repeatedVideo = codec.payloadType;
      else kinds.set(codec.payloadType, kind === 'audio' ? 'audio' : 'video');
      codec.rtcpFeedback = [];
    }
    if (receiver.receiverTWCC) receiver.receiverTWCC.twccRunning = false;
    receiver.receiverTWCC = undefined;
  }
  const extensions = sections.flatMap(({ headerExtensions }) => headerExtensions);
  const arrivalExtension = extensions.find(({ uri }) => uri === RTP_EXTENSION_URI.transportWideCC)?.id;
  return { kinds, repeatedVideo, arrivalExtension, ssrc: sections[0]!.receiver.rtcpSsrc };
}

/** Sets the offer and gives the answer with all candidates. */
export async function negotiate(
  peer: RTCPeerConnection,
  offer: string,
  { announced }: RelayAddresses,
): Promise<string> {
  stayHome(peer);
  await peer.setRemoteDescription({ type: 'offer', sdp: withoutCandidates(offer) });
  for (const section of peer.getTransceivers()) {
    // The browser opens the encrypted channel: it can do so at once, the library only after a pause.
    section.dtlsTransport.role = 'server';
    if (section.kind === 'video' && section.direction === 'recvonly') section.codecs[0]!.parameters = firstBitrate;
  }
  await peer.setLocalDescription(await peer.createAnswer());
  const answer = peer.localDescription!.sdp;
  return announced ? withAnnouncedAddress(answer, announced) : answer;
}

/** Without a server for it, the library asks a public one for its address, and the answer waits for that. */
export function stayHome(peer: RTCPeerConnection): void {
  for (const { connection } of peer.iceTransports) connection.stunServer = undefined;
}

/**
 * Browsers find the way here, and are answered where they come from. To try the addresses that an offer names would
 * send packets wherever its author likes, and ask the whole network for the hidden ones.
 */
function withoutCandidates(sdp: string): string {
  return sdp.replace(/^a=(candidate:|end-of-candidates).*\r?\n/gm, '');
}

function withAnnouncedAddress(sdp: string, address: string): string {
  return sdp.replace(/^(a=candidate:\S+ \d+ udp \d+ )(\S+)( \d+ typ host.*)$/gim, (line, start, own, end) =>
    own === '127.0.0.1' ? line : `${line}\r\n${start}${address}${end}`,
  );
}
