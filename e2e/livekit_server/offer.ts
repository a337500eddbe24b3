import type { Kind, Outlet } from './feed.ts';

/** A media section of a browser's SDP offer: one direction of a track, or the data channel. */
export interface Section {
  text: string;
  mid: string;
  kind: Kind | 'application';
  sends: boolean;
  receives: boolean;
  stopped: boolean;
  /** The id of the sending track in the browser. */
  trackId: string;
}

/** RTP header extensions, with their names in the SDP. */
const extensions = {
  mid: 'urn:ietf:params:rtp-hdrext:sdes:mid',
  rid: 'urn:ietf:params:rtp-hdrext:sdes:rtp-stream-id',
  level: 'urn:ietf:params:rtp-hdrext:ssrc-audio-level',
};
export type Extension = keyof typeof extensions;

const codecs = { audio: 'opus/48000/2', video: 'VP8/90000' };

export function readSections(offer: string): Section[] {
  return offer
    .split(/\r?\n(?=m=)/)
    .slice(1)
    .map((text) => {
      const [, kind, port] = /^m=(\w+) (\d+)/.exec(text)!;
      const direction = /^a=(sendrecv|sendonly|recvonly|inactive)\s*$/m.exec(text)?.[1] ?? 'sendrecv';
      return {
        text,
        kind: kind as Section['kind'],
        mid: find(text, /^a=mid:(\S+)/m),
        sends: direction.startsWith('send'),
        receives: direction === 'recvonly',
        stopped: port === '0' && !text.includes('a=bundle-only'),
        trackId: find(text, /^a=msid:\S+ (\S+)/m),
      };
    });
}

export const find = (text: string, pattern: RegExp): string => pattern.exec(text)?.[1] ?? '';

export function extensionId({ text }: Section, name: Extension): number {
  return Number(find(text, new RegExp(`^a=extmap:(\\d+)(?:/\\S+)? ${extensions[name]}\\s*$`, 'm')));
}

/** Whether a payload type is used for retransmissions. */
export const isRepetition = ({ text }: Section, payloadType: number): boolean =>
  new RegExp(`^a=rtpmap:${payloadType} rtx`, 'm').test(text);

export const hasSizes = ({ text }: Section): boolean => /^a=simulcast/m.test(text);

/** The SDP answer to one section. `transport` holds the connection details, which are the same for all. */
export function answerSection(section: Section, transport: string[], outlet: Outlet | undefined): string[] {
  const { text, mid, kind, sends, stopped } = section;
  const protocol = find(text, /^m=\S+ \d+ (\S+)/);
  const nowhere = 'c=IN IP4 0.0.0.0';
  if (stopped) return [`m=${kind} 0 ${protocol} 0`, nowhere, 'a=inactive', `a=mid:${mid}`];
  const way = [nowhere, `a=mid:${mid}`, ...transport];
  if (kind === 'application') {
    return [`m=${kind} 9 ${protocol} webrtc-datachannel`, ...way, 'a=sctp-port:5000', 'a=max-message-size:65536'];
  }
  const type = Number(find(text, new RegExp(`^a=rtpmap:(\\d+) ${codecs[kind]}`, 'im')));
  const repetition = find(text, new RegExp(`^a=fmtp:(\\d+) apt=${type}\\s*$`, 'm'));
  const lines = [...way, 'a=rtcp-mux', `a=rtpmap:${type} ${codecs[kind]}`];
  if (kind === 'audio') lines.push(`a=fmtp:${type} minptime=10;useinbandfec=1`);
  else lines.push(...['goog-remb', 'ccm fir', 'nack', 'nack pli'].map((feedback) => `a=rtcp-fb:${type} ${feedback}`));
  if (repetition) lines.push(`a=rtpmap:${repetition} rtx/90000`, `a=fmtp:${repetition} apt=${type}`);
  for (const name of Object.keys(extensions) as Extension[]) {
    const id = extensionId(section, name);
    if (id) lines.push(`a=extmap:${id} ${extensions[name]}`);
  }
  if (outlet) {
    const { ssrc, stream, trackSid } = outlet;
    outlet.payloadType = type;
    lines.push('a=sendonly', `a=msid:${stream} ${trackSid}`, `a=ssrc:${ssrc} cname:${stream}`);
  } else lines.push(sends ? 'a=recvonly' : 'a=inactive');
  const rids = [...text.matchAll(/^a=rid:(\S+) send/gm)].map(([, rid]) => rid);
  if (rids.length > 0) lines.push(...rids.map((rid) => `a=rid:${rid} recv`), `a=simulcast:recv ${rids.join(';')}`);
  return [`m=${kind} 9 ${protocol} ${[type, repetition].filter(Boolean).join(' ')}`, ...lines];
}
