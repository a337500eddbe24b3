import { afterEach, expect, test, vi } from 'vitest';
import { PageRelay } from '../../testing/page_relay.ts';
import { VoiceMixer } from '../capture/voice_mixer.ts';
import { RelayPeer } from './relay_peer.ts';

const unheard = { state: () => {}, stream: () => {} };
const peers: RelayPeer[] = [];

function make(outgoing?: MediaStream, hasManyViewers?: boolean): RelayPeer {
  const peer = new RelayPeer(unheard, outgoing, undefined, hasManyViewers);
  peers.push(peer);
  return peer;
}

const sections = (sdp: string) =>
  sdp
    .split(/\r\n(?=m=)/)
    .slice(1)
    .map((section) => `${/^m=(\w+)/.exec(section)![1]} ${/a=(sendonly|recvonly)/.exec(section)![1]}`);

afterEach(() => {
  vi.restoreAllMocks();
  for (const peer of peers.splice(0)) peer.close();
});

test('a viewer’s offer asks for sound and picture and has all candidates', async () => {
  const viewer = make();
  const sdp = await viewer.offer([]);
  expect(sections(sdp)).toEqual(['audio recvonly', 'video recvonly']);
  expect(sdp).toContain('a=candidate:');
  // Without servers from the back-end, the browser must not contact any others.
  expect(viewer.connection.getConfiguration().iceServers).toEqual([]);
});

test('a host’s offer has the tracks in order, with limits that a phone can encode', async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
  const codecs = RTCRtpSender.getCapabilities('video')!.codecs;
  // Some browsers can send a variant that they can't receive, and refuse to prefer it.
  const onlySent = { mimeType: 'video/H264', clockRate: 90_000, sdpFmtpLine: 'profile-level-id=640c34' };
  const sendable = { codecs: [...codecs, onlySent], headerExtensions: [] };
  vi.spyOn(RTCRtpSender, 'getCapabilities').mockReturnValue(sendable);
  const host = make(stream);
  const sdp = await host.offer([]);
  expect(sections(sdp)).toEqual(stream.getTracks().map((track) => `${track.kind} sendonly`));
  expect(sdp).toMatch(/VP8/);
  expect(sdp).not.toMatch(/AV1|VP9/);
  const video = host.connection.getSenders().find((sender) => sender.track?.kind === 'video')!;
  expect(video.getParameters().encodings).toMatchObject([
    { maxBitrate: 3_000_000, maxFramerate: 30, scaleResolutionDownBy: 1 },
  ]);
  for (const track of stream.getTracks()) track.stop();
});

test('a live is sent in two sizes, so that a viewer with a slow connection doesn’t lower the quality for others', async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ video: true });
  const host = make(stream, true);
  expect(await host.offer([])).toContain('a=simulcast:send low;high');
  expect(host.connection.getSenders()[0]!.getParameters().encodings).toMatchObject([
    { rid: 'low', maxBitrate: 350_000, scaleResolutionDownBy: 2 },
    { rid: 'high', maxBitrate: 3_000_000, scaleResolutionDownBy: 1 },
  ]);
  for (const track of stream.getTracks()) track.stop();
});

test('a browser or relay that supports only one size gets the large one', async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ video: true });
  const relay = new PageRelay();
  const host = make(stream, true);
  const answer = await relay.answer(await host.offer([]));
  await host.accept(answer.replaceAll(/^a=(rid|simulcast):.*\r\n/gm, ''));
  expect(host.connection.getSenders()[0]!.getParameters().encodings).toMatchObject([
    { maxBitrate: 3_000_000, scaleResolutionDownBy: 1 },
  ]);
  relay.close();
  for (const track of stream.getTracks()) track.stop();
});

test('an audio room’s mix gets a bitrate for music, a plain microphone one for speech', async () => {
  const microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
  const mixer = new VoiceMixer(microphone);
  const limitOf = async (stream: MediaStream) => {
    const peer = make(stream);
    await peer.offer([]);
    return peer.connection.getSenders()[0]!.getParameters().encodings[0]?.maxBitrate;
  };
  expect([await limitOf(mixer.stream), await limitOf(microphone)]).toEqual([128_000, undefined]);
  mixer.close();
  for (const track of microphone.getTracks()) track.stop();
});

test('waits only briefly for a STUN server that doesn’t respond', async () => {
  const began = performance.now();
  const sdp = await make().offer([{ urls: 'stun:198.51.100.1:3478' }]);
  expect(sdp).toContain('a=candidate:');
  expect(performance.now() - began).toBeLessThan(3_000);
});

test('the picture counts as missing when no frame comes for a while', async () => {
  const viewer = make();
  const stats = vi.spyOn(viewer.connection, 'getStats');
  const [sound, video] = ['audio', 'video'].map((kind) => ({
    ...{ type: 'inbound-rtp', kind },
    ...{ packetsReceived: 0, framesDecoded: 0 },
  }));
  let now = performance.now();
  vi.spyOn(performance, 'now').mockImplementation(() => now);
  /** Whether the picture is missing after each of 6 seconds. */
  const after = async (packets: { sound: number; video: number; frames: number }) => {
    const missing: boolean[] = [];
    for (let second = 0; second < 6; second++) {
      now += 1_000;
      sound!.packetsReceived += packets.sound;
      video!.packetsReceived += packets.video;
      video!.framesDecoded += packets.frames;
      stats.mockResolvedValue(new Map([sound, video].entries()) as unknown as RTCStatsReport);
      missing.push(await viewer.lacksPicture());
    }
    return missing;
  };
  const never = Array(6).fill(false);
  const later = [false, false, false, true, true, true];
  expect(await after({ sound: 50, video: 0, frames: 0 }), 'no video yet').toEqual(never);
  expect(await after({ sound: 50, video: 300, frames: 30 })).toEqual(never);
  expect(await after({ sound: 50, video: 1, frames: 0 }), 'held back by the relay').toEqual(later);
  expect(await after({ sound: 50, video: 3, frames: 1 }), 'still screen or camera off').toEqual(never);
  expect(await after({ sound: 50, video: 0, frames: 0 }), 'not sent any more').toEqual(later);
  expect(await after({ sound: 50, video: 300, frames: 30 }), 'back').toEqual(never);
  expect(await after({ sound: 0, video: 0, frames: 0 }), 'interrupted').toEqual(later);
  expect(await after({ sound: 50, video: 300, frames: 30 }), 'back again').toEqual(never);
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  expect(await after({ sound: 50, video: 300, frames: 0 }), 'hidden page').toEqual(never);
});

test('closing during the offer doesn’t leave the caller waiting', async () => {
  const peer = make();
  const offer = peer.offer([]).catch((error: Error) => error.message);
  peer.close();
  expect(await offer).toBe('Não foi possível preparar o vídeo.');
});
