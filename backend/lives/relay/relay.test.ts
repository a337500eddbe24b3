import { createSocket, Socket } from 'node:dgram';
import { promises as names } from 'node:dns';
import { isIPv6 } from 'node:net';
import { afterEach, expect, test, vi } from 'vitest';
import {
  classes,
  GenericNack,
  MediaStreamTrack,
  Message,
  methods,
  PictureLossIndication,
  RTCPeerConnection,
  type RTCRtpSender,
  type RtcpPayloadSpecificFeedback,
  RtcpReceiverInfo,
  RtcpRrPacket,
  RtpHeader,
  RtpPacket,
  type StunProtocol,
  UdpTransport,
} from 'werift';
import { offerOf } from '../../testing/test_peer.ts';
import { readClip } from './clip.ts';
import { ClipPlayer } from './clip_player.ts';
import { MediaLink } from './media_link.ts';
import type { MediaKind } from './media_packet.ts';
import { Relay } from './relay.ts';

const keyFrame = 0;
const laterFrame = 1;
const endings: (() => void)[] = [];

afterEach(() => {
  for (const end of endings.splice(0)) end();
});

async function connect(peer: RTCPeerConnection, exchange: (offer: string) => Promise<{ answer: string }>) {
  endings.push(() => void peer.close());
  const { sdp } = await offerOf(peer);
  const { answer } = await exchange(sdp);
  await peer.setRemoteDescription({ type: 'answer', sdp: answer });
}

/** Sends a video frame and a sound packet every 10 ms. Key frames are only sent on request. */
async function publisher(relay: Relay, stream: string, mark: number) {
  const peer = new RTCPeerConnection({ iceServers: [] });
  const tracks = { audio: new MediaStreamTrack({ kind: 'audio' }), video: new MediaStreamTrack({ kind: 'video' }) };
  let asked = false;
  const senders: RTCRtpSender[] = [];
  for (const track of [tracks.audio, tracks.video]) {
    const { sender } = peer.addTransceiver(track, { direction: 'sendonly' });
    senders.push(sender);
    sender.onPictureLossIndication.subscribe(() => {
      asked = true;
    });
  }
  let sequence = mark * 1000;
  const timer = setInterval(() => {
    sequence += 1;
    const header = () => new RtpHeader({ sequenceNumber: sequence, timestamp: sequence * 900, marker: true });
    tracks.video.writeRtp(new RtpPacket(header(), Buffer.from([0x10, asked ? keyFrame : laterFrame, mark])));
    tracks.audio.writeRtp(new RtpPacket(header(), Buffer.from([mark])));
    asked = false;
  }, 10);
  endings.push(() => clearInterval(timer));
  await connect(peer, (offer) => relay.connect({ offer, publish: stream }));
  return senders;
}

async function viewer(relay: Relay, stream: string) {
  const peer = new RTCPeerConnection({ iceServers: [] });
  const received: Record<MediaKind, RtpPacket[]> = { audio: [], video: [] };
  for (const kind of ['audio', 'video'] as const) peer.addTransceiver(kind, { direction: 'recvonly' });
  peer.onTrack.subscribe((track) =>
    track.onReceiveRtp.subscribe((packet) => received[track.kind as MediaKind].push(packet)),
  );
  let answer = '';
  await connect(peer, async (offer) => {
    const connection = await relay.connect({ offer, watch: [{ stream }] });
    answer = connection.answer;
    return connection;
  });
  return { received, answer, peer };
}

/** Reports to the relay that this viewer has lost all video. */
function complain({ peer, received }: Awaited<ReturnType<typeof viewer>>) {
  const report = { fractionLost: 255, packetsLost: 1e6, highestSequence: 1e6, jitter: 0, lsr: 0, dlsr: 0 };
  // Its true reports come in between.
  const timer = setInterval(() => {
    const reports = [new RtcpReceiverInfo({ ...report, ssrc: received.video[0]!.header.ssrc })];
    void peer.dtlsTransports[0]!.sendRtcp([new RtcpRrPacket({ ssrc: 1, reports })]);
  }, 100);
  endings.push(() => clearInterval(timer));
}

const newRelay = () => {
  const relay = new Relay();
  endings.push(() => relay.close());
  return relay;
};

test('viewers receive media from a key frame on, and keep receiving when another publisher takes over', async () => {
  const relay = newRelay();
  const early = await viewer(relay, 'show');
  await publisher(relay, 'show', 1);
  const late = await viewer(relay, 'show');
  await vi.waitFor(() => {
    for (const { received } of [early, late]) {
      expect(received.video.length).toBeGreaterThan(10);
      expect(received.audio.length).toBeGreaterThan(10);
    }
  }, 8000);
  for (const { received } of [early, late]) expect(received.video[0]!.payload[1]).toBe(keyFrame);
  expect(late.answer.match(/a=msid:\S+/g)).toEqual(['a=msid:show', 'a=msid:show']);

  await publisher(relay, 'show', 7);
  const { video } = early.received;
  await vi.waitFor(() => expect(video.filter(({ payload }) => payload[2] === 7).length).toBeGreaterThan(10), 8000);
  const change = video.findIndex(({ payload }) => payload[2] === 7);
  expect(video[change]!.payload[1]).toBe(keyFrame);
  expect(video.slice(change).every(({ payload }) => payload[2] === 7)).toBe(true);
  const numbers = video.map(({ header }) => header.sequenceNumber);
  expect(numbers).toEqual(numbers.map((_, index) => (numbers[0]! + index) & 0xffff));
  expect(video[change]!.header.timestamp).toBeGreaterThan(video[change - 1]!.header.timestamp);
}, 20_000);

test('a viewer who reports that nothing arrives gets only the sound, and the others keep their picture', async () => {
  const relay = newRelay();
  const [slow, fast] = [await viewer(relay, 'show'), await viewer(relay, 'show')];
  const senders = await publisher(relay, 'show', 1);
  await vi.waitFor(() => expect(slow.received.video.length).toBeGreaterThan(10), 8000);
  complain(slow);
  const isEmpty = ({ payload }: RtpPacket) => payload.length === 0;
  // The empty packets tell the browser that there is a picture.
  await vi.waitFor(() => expect(isEmpty(slow.received.video.at(-1)!)).toBe(true), 8000);
  const [heard, seen] = [slow.received.audio.length, fast.received.video.length];
  await vi.waitFor(() => {
    expect(slow.received.audio.length).toBeGreaterThan(heard + 50);
    expect(fast.received.video.length).toBeGreaterThan(seen + 50);
  }, 8000);
  expect(fast.received.video.some(isEmpty)).toBe(false);
  for (const { receiverEstimatedMaxBitrate } of senders) expect(receiverEstimatedMaxBitrate).toBe(0n);
}, 30_000);

/** Sends a video in two layers. While it is static, frames are only sent on request. */
async function simulcastPublisher(relay: Relay, stream: string) {
  const ridExtension = 10;
  const peer = new RTCPeerConnection({ iceServers: [] });
  const { sender } = peer.addTransceiver('video', { direction: 'sendonly' });
  const isAsked = [false, false];
  const state = { content: 0, isStatic: false, isAsked };
  const transport = () => peer.dtlsTransports[0]!;
  await connect(peer, (offer) => {
    const simulcast = `a=extmap:${ridExtension} urn:ietf:params:rtp-hdrext:sdes:rtp-stream-id\r\na=rid:low send\r\na=rid:high send\r\na=simulcast:send low;high\r\n`;
    return relay.connect({ offer: offer.replace(/$/, simulcast), publish: stream });
  });
  transport().onRtcp.subscribe((message) => {
    const { feedback } = message as RtcpPayloadSpecificFeedback;
    if (feedback instanceof PictureLossIndication) isAsked[feedback.mediaSsrc - 1] = true;
  });
  let frame = 0;
  const send = (layer: number) => {
    if ((state.isStatic && !isAsked[layer]) || transport().state !== 'connected') return;
    const { payloadType } = sender.codec!;
    const extensions = [{ id: ridExtension, payload: Buffer.from(['low', 'high'][layer]!) }];
    const common = { payloadType, ssrc: layer + 1, timestamp: frame * 900, extensions, extension: true, marker: true };
    // As large as a moving picture.
    const payload = Buffer.alloc(500);
    payload.set([0x10, isAsked[layer] ? keyFrame : laterFrame, layer, state.content]);
    void transport().sendRtp(payload, new RtpHeader({ ...common, sequenceNumber: frame & 0xffff }));
    isAsked[layer] = false;
  };
  const timer = setInterval(() => {
    frame += 1;
    send(0);
    send(1);
  }, 10);
  endings.push(() => clearInterval(timer));
  return state;
}

test('no viewer keeps a camera frame when the large layer stops as the host closes the camera', async () => {
  const relay = newRelay();
  const [camera, black] = [0, 1];
  const host = await simulcastPublisher(relay, 'show');
  const { received } = await viewer(relay, 'show');
  const latest = () => [...(received.video.at(-1)?.payload.subarray(2, 4) ?? [])];
  await vi.waitFor(() => expect(latest()).toEqual([1, camera]), 15_000);
  Object.assign(host, { content: black, isStatic: true });
  // The small layer gets a single black frame.
  host.isAsked[0] = true;
  await vi.waitFor(() => expect(latest()).toEqual([0, black]), 4_000);
  // The large layer returns with the camera.
  Object.assign(host, { content: camera, isStatic: false });
  await vi.waitFor(() => expect(latest()).toEqual([1, camera]), 1_000);
}, 30_000);

test('a clip starts with a key frame for every viewer, and loops without a gap', async () => {
  const relay = newRelay();
  const pictures = [keyFrame, laterFrame, laterFrame].map((first, place) => Buffer.from([first, place]));
  const clip = readClip(ivf('VP80', 50, pictures), ivf('OPUS', 50, [Buffer.from([9])]));
  endings.push(relay.play('film', new ClipPlayer(() => clip)));
  for (const { received } of [await viewer(relay, 'film'), await viewer(relay, 'film')]) {
    await vi.waitFor(() => expect(received.video.length).toBeGreaterThan(7), 8000);
    const [first] = received.video;
    expect(received.video.map(({ payload }) => payload[2])).toEqual(received.video.map((_, index) => index % 3));
    for (const [index, { header }] of received.video.entries()) {
      expect(header.sequenceNumber).toBe((first!.header.sequenceNumber + index) & 0xffff);
      expect(header.timestamp - first!.header.timestamp).toBe(index * 1800);
    }
    expect(received.audio.length).toBeGreaterThan(5);
  }
}, 20_000);

test('the relay resolves no names, and sends nothing to addresses from an offer', async () => {
  const peer = new RTCPeerConnection({ iceServers: [] });
  endings.push(() => void peer.close());
  peer.addTransceiver('video', { direction: 'recvonly' });
  const { sdp } = await offerOf(peer);
  const offer = sdp.replace(/^a=candidate.*\r\n/m, (line) => `${line}${line.replace(/\d+(\.\d+){3}/, 'hidden.local')}`);
  expect(offer).toContain('hidden.local');

  const [send, lookup] = [vi.spyOn(Socket.prototype, 'send'), vi.spyOn(names, 'lookup')];
  endings.push(() => vi.restoreAllMocks());
  const candidate = 'a=candidate:1 1 udp 1 127.0.0.9 9 typ host';
  for (const end of ['', `${candidate} \u2028\r\n`, candidate]) {
    await newRelay().connect({ offer: offer + end, watch: [{ stream: 'show' }] });
  }
  await new Promise((later) => setTimeout(later, 100));
  expect(send).not.toHaveBeenCalled();
  expect(lookup).not.toHaveBeenCalled();
});

test('a viewer connects without a second ClientHello, even if somebody else sends packets to the same port', async () => {
  const helloVerifyRequest = 3;
  const peer = new RTCPeerConnection({ iceServers: [] });
  peer.addTransceiver('video', { direction: 'recvonly' });
  const responses: number[] = [];
  peer.iceTransports[0]!.connection.onData.subscribe((packet) => responses.push(packet[13]!));
  const relay = newRelay();
  const stranger = createSocket('udp4');
  endings.push(() => stranger.close());
  await connect(peer, async (offer) => {
    const connection = await relay.connect({ offer, watch: [{ stream: 'show' }] });
    const port = Number(/ 127\.0\.0\.1 (\d+) typ host/.exec(connection.answer)![1]);
    const brokenGreeting = Buffer.from([22, 254, 253, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 1, 0, 7]);
    await new Promise((sent) => stranger.send(brokenGreeting, port, '127.0.0.1', sent));
    return connection;
  });
  await vi.waitFor(() => expect(peer.connectionState).toBe('connected'), 8000);
  expect(responses).not.toContain(helloVerifyRequest);
});

test('packets of strangers change nothing', async () => {
  const relay = newRelay();
  await publisher(relay, 'show', 1);
  const { received, answer } = await viewer(relay, 'show');
  await vi.waitFor(() => expect(received.video.length).toBeGreaterThan(10), 8000);
  const stranger = createSocket('udp4');
  endings.push(() => stranger.close());
  const responses: Buffer[] = [];
  stranger.on('message', (response) => responses.push(response));
  const alert = Buffer.from([21, 254, 253, 0, 0, 0, 0, 0, 0, 0, 9, 0, 2, 1, 0]);
  const unsignedCheck = new Message(methods.BINDING, classes.REQUEST).setAttribute('USERNAME', 'a:b') as Message;
  for (const [, port] of answer.matchAll(/ (\d+) typ host/g)) {
    for (const packet of [unsignedCheck.bytes, alert]) stranger.send(packet, Number(port), '127.0.0.1');
  }
  await new Promise((later) => setTimeout(later, 200));
  const seen = received.video.length;
  await vi.waitFor(() => expect(received.video.length).toBeGreaterThan(seen + 10));
  expect(responses).toEqual([]);
}, 20_000);

test.each([
  ['Chromium', true],
  ['Firefox', false],
])(
  'a viewer keeps receiving when a router gives %s another port',
  async (_, nominatesAgain) => {
    const relay = newRelay();
    await publisher(relay, 'show', 1);
    const { received, peer } = await viewer(relay, 'show');
    await vi.waitFor(() => expect(received.video.length).toBeGreaterThan(10), 8000);
    const { nominated, remoteUsername, localUsername, remotePassword } = peer.iceTransports[0]!.connection;
    const protocol = nominated!.protocol as StunProtocol;
    const before = protocol.transport;
    protocol.transport = await UdpTransport.init(isIPv6(nominated!.remoteAddr[0]) ? 'udp6' : 'udp4');
    protocol.transport.onData = before.onData;
    await before.close();
    const seen = received.video.length;
    await vi.waitFor(async () => {
      // Browsers repeat this every few seconds.
      const check = new Message(methods.BINDING, classes.REQUEST)
        .setAttribute('USERNAME', `${remoteUsername}:${localUsername}`)
        .setAttribute('PRIORITY', 1)
        .setAttribute('ICE-CONTROLLING', 1n) as Message;
      if (nominatesAgain) check.setAttribute('USE-CANDIDATE', null);
      await protocol.request(check, nominated!.remoteAddr, Buffer.from(remotePassword));
      expect(received.video.length).toBeGreaterThan(seen + 10);
    }, 8000);
  },
  20_000,
);

test('a viewer cannot keep the relay busy with a few packets', async () => {
  const relay = newRelay();
  await publisher(relay, 'show', 1);
  const { received, peer } = await viewer(relay, 'show');
  await vi.waitFor(() => expect(received.video.length).toBeGreaterThan(10), 8000);
  const { ssrc, sequenceNumber } = received.video.at(-1)!.header;
  const send = (message: Buffer) => peer.dtlsTransports[0]!.sendRtcp([{ serialize: () => message } as RtcpRrPacket]);
  const lost = Array(300).fill(sequenceNumber);
  const before = received.video.length;
  await send(new GenericNack({ senderSsrc: 0, mediaSourceSsrc: ssrc, lost }).serialize());
  await new Promise((later) => setTimeout(later, 200));
  expect(received.video.length - before).toBeLessThan(100);
}, 20_000);

function ivf(codec: string, perSecond: number, frames: Buffer[]): Buffer {
  const header = Buffer.alloc(32);
  header.write(`DKIF\0\0\x20\0${codec}`, 'latin1');
  header.writeUInt32LE(perSecond, 16);
  header.writeUInt32LE(1, 20);
  const sized = (frame: Buffer) => {
    const size = Buffer.alloc(12);
    size.writeUInt32LE(frame.length);
    return Buffer.concat([size, frame]);
  };
  return Buffer.concat([header, ...frames.map(sized)]);
}

test('repeated offers of a browser keep only one connection to the relay', async () => {
  const link = new MediaLink(newRelay());
  endings.push(() => link.close());
  const browser = new RTCPeerConnection({ iceServers: [] });
  browser.addTransceiver('video', { direction: 'recvonly' });
  const held = () => process.getActiveResourcesInfo().filter((kind) => kind === 'UDPWrap').length;
  const offer = () => connect(browser, async (sdp) => ({ answer: await link.connect({ offer: sdp, watch: [] }) }));
  await offer();
  const once = held();
  const sdp = browser.localDescription!.sdp;
  for (let count = 0; count < 10; count++) await link.connect({ offer: sdp, watch: [] });
  await vi.waitFor(() => expect(held()).toBeLessThanOrEqual(once));
});

test('an offer is refused if no port is left', async () => {
  const relay = new Relay({ ports: [49_998, 49_999] });
  const connect = async () => {
    for (let count = 0; count < 3; count++) await viewer(relay, 'live');
  };
  await expect(connect()).rejects.toThrow('No UDP port is free');
});

test('an offer is refused if too many files are open', async () => {
  const relay = newRelay();
  const browser = new RTCPeerConnection({ iceServers: [] });
  browser.addTransceiver('audio', { direction: 'recvonly' });
  const sockets = new Set<Socket>();
  const refused = connect(browser, (offer) => {
    const bind = vi.spyOn(Socket.prototype, 'bind').mockImplementation(function (this: Socket) {
      sockets.add(this.once('close', () => sockets.delete(this)));
      this.emit('error', new Error('bind EMFILE 0.0.0.0'));
      return this;
    });
    endings.push(() => bind.mockRestore());
    return relay.connect({ offer });
  });
  await expect(refused).rejects.toThrow('No UDP port is free');
  // Each one left open would keep the whole connection in memory.
  await vi.waitFor(() => expect(sockets.size).toBe(0));
});

test('a free port is found quickly if many others are in use', async () => {
  const first = 20_000;
  for (let port = first; port < first + 200; port++) {
    const socket = createSocket('udp6').on('error', () => {});
    socket.bind(port);
    endings.push(() => socket.close());
  }
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  endings.push(() => vi.restoreAllMocks());
  const relay = new Relay({ ports: [first, first + 9_999] });
  endings.push(() => relay.close());
  const bind = vi.spyOn(Socket.prototype, 'bind');
  const browser = new RTCPeerConnection({ iceServers: [] });
  browser.addTransceiver('audio', { direction: 'recvonly' });
  await connect(browser, (offer) => relay.connect({ offer }));
  expect(bind.mock.calls.length).toBeLessThan(100);
});

test('an offer that would take long to parse is refused', async () => {
  const relay = newRelay();
  const browser = new RTCPeerConnection({ iceServers: [] });
  browser.addTransceiver('audio', { direction: 'recvonly' });
  await connect(browser, (offer) => relay.connect({ offer }));
  const [start = '', section = ''] = browser.localDescription!.sdp.split(/^(?=m=)/m);
  await expect(relay.connect({ offer: start + section.repeat(30) })).rejects.toThrow();
  await expect(relay.connect({ offer: start + section + 'a=x\r\n'.repeat(30_000) })).rejects.toThrow();
  const repeated = `${section}${'a=rtpmap:96 opus/48000/2\r\n'.repeat(200)}${'a=rtcp-fb:96 nack\r\n'.repeat(200)}`;
  await expect(relay.connect({ offer: start + repeated })).rejects.toThrow();
});
