import { isIPv6 } from 'node:net';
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
import { ignoreStrangers } from './known_senders.ts';
import { Layer } from './layer.ts';
import type { MediaKind } from './media_packet.ts';

export interface RelayAddresses {
  /** The address under which other devices reach this machine, if it isn't one of its own (container, router). */
  announced?: string;
  /** The range of UDP ports, such as [50000, 50100]. Any free port by default. */
  ports?: [number, number];
}

interface OfferedTrack {
  kind: MediaKind;
  /** Directions from the browser's point of view. */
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

/**
 * Whether an offer is nothing that a browser sends to the relay. werift would open a data channel for it, or take minutes,
 * because it combines formats of the same number with each other.
 */
export function isForged(offer: string): boolean {
  const sections = offer.split(/^m=/m).slice(1);
  const repeatsFormat = (section: string) => {
    const formats = Array.from(section.matchAll(/^a=rtpmap:([^ ]*)/gm), ([, format]) => Number.parseInt(format!, 10));
    return new Set(formats).size < formats.length;
  };
  return sections.length > offeredTracks(offer).length || sections.some(repeatsFormat);
}

const codec = (mimeType: string, clockRate: number, channels?: number) =>
  new RTCRtpCodecParameters({ mimeType, clockRate, channels });
const layerExtensions: string[] = [RTP_EXTENSION_URI.sdesRTPStreamID, RTP_EXTENSION_URI.repairedRtpStreamId];
const extension = (uri: string) => new RTCRtpHeaderExtensionParameters({ uri });

/** At the end of the range, so many ports can always be tried. */
const minPortsTried = 500;

/**
 * Begins at a random port, because werift tries one after another until it finds a free one. With thousands in use, that
 * would take longer for each new viewer.
 */
function portsToTry([first, last]: [number, number]): [number, number] {
  return [first + Math.floor(Math.random() * Math.max(0, last - first - minPortsTried)), last];
}

export function createPeer({ ports }: RelayAddresses, publishes: boolean): RTCPeerConnection {
  // Only publishers need feedback about their packets. For viewers it would waste processing time.
  const reported = publishes
    ? [RTP_EXTENSION_URI.sdesMid, RTP_EXTENSION_URI.transportWideCC, ...layerExtensions].map(extension)
    : [];
  return new RTCPeerConnection({
    iceServers: [],
    // Some mobile networks have only IPv6.
    iceUseIpv6: true,
    iceAdditionalHostAddresses: ['127.0.0.1'],
    icePortRange: ports && portsToTry(ports),
    bundlePolicy: 'max-bundle',
    codecs: {
      audio: [codec('audio/opus', 48_000, 2)],
      video: [codec('video/VP8', 90_000), codec('video/rtx', 90_000)],
    },
    headerExtensions: { audio: reported, video: reported },
  });
}

/** Adds the transceiver that answers an offered track. `label` is the id of the stream that the browser receives. */
export function addSection(peer: RTCPeerConnection, { kind }: OfferedTrack, direction: MediaDirection, label: string) {
  return peer.addTransceiver(kind, { direction, streams: [new MediaStream({ id: label })] });
}

const maxLayers = 3;
/** The initial bitrate, so that a host's video is sharp from the first seconds. */
const firstBitrate = 'x-google-start-bitrate=1500';

/** Reads the format of the publisher's packets, and turns off werift's own feedback, which `Intake` replaces. */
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
  const video = sections.find(({ kind }) => kind === 'video')?.receiver;
  const rids = Object.keys(video?.trackByRID ?? {}).slice(0, maxLayers);
  return {
    kinds,
    repeatedVideo,
    arrivalExtension,
    ssrc: sections[0]!.receiver.rtcpSsrc,
    layerExtensions: extensions.filter(({ uri }) => layerExtensions.includes(uri)).map(({ id }) => id),
    layers: rids.length > 0 ? rids.map((rid) => new Layer(rid)) : [new Layer()],
  };
}

/** Applies the offer and returns the answer with all ICE candidates. */
export async function negotiate(
  peer: RTCPeerConnection,
  offer: string,
  { announced }: RelayAddresses,
): Promise<string> {
  disableStun(peer);
  await peer.setRemoteDescription({ type: 'offer', sdp: simplified(offer) });
  for (const section of peer.getTransceivers()) {
    // The browser starts the DTLS handshake, because it can do so at once, while werift would wait.
    section.dtlsTransport.role = 'server';
    if (section.kind === 'video' && section.direction === 'recvonly') section.codecs[0]!.parameters = firstBitrate;
  }
  await peer.setLocalDescription(await peer.createAnswer());
  ignoreStrangers(peer);
  const answer = peer.localDescription!.sdp;
  // Otherwise the browser would wait for a connection in vain.
  if (!/^a=candidate:/m.test(answer)) throw new Error('No UDP port is free for audio and video. Widen RELAY_PORTS.');
  return announced ? withAnnouncedAddress(answer, announced) : answer;
}

/** Prevents werift from asking a public STUN server for its address, which would delay the answer. */
export function disableStun(peer: RTCPeerConnection): void {
  for (const { connection } of peer.iceTransports) connection.stunServer = undefined;
}

/**
 * Removes the browser's ICE candidates. Browsers connect to the relay, so they aren't needed. Trying them would send
 * packets to any address that the offer names, and mDNS queries to the network. Also removes feedback for all formats at
 * once, which browsers don't offer: with many formats, werift would take minutes.
 */
function simplified(sdp: string): string {
  // Everything up to the next \n, because werift ends a line there, and not at the other characters that `.` excludes.
  return sdp.replace(/^a=(candidate|end-of-candidates|rtcp-fb:\*)[^\n]*\n?/gm, '');
}

function withAnnouncedAddress(sdp: string, address: string): string {
  return sdp.replace(/^(a=candidate:\S+ \d+ udp \d+ )(\S+)( \d+ typ host.*)$/gim, (line, start, own, end) =>
    own === '127.0.0.1' || isIPv6(own) !== isIPv6(address) ? line : `${line}\r\n${start}${address}${end}`,
  );
}
