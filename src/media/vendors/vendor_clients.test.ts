import { afterEach, expect, test, vi } from 'vitest';
import { AudioRoomCapture } from '../audio_room/audio_room_capture.ts';
import { createAudioRoomTransport } from '../audio_room/choose_transport.ts';
import { LiveMediaConfig } from '../media_config.ts';
import type { LiveMediaTransport } from '../media_transport.ts';
import { createLiveMediaTransport } from './create_media_transport.ts';

// Runs the vendors' real SDKs up to their first attempt to reach a server. None of these requests leaves this machine.

const asked: string[] = [];
const { open } = XMLHttpRequest.prototype;
const RealSocket = WebSocket;
const nowhere = '127.0.0.1:9';

function divert() {
  vi.spyOn(XMLHttpRequest.prototype, 'open').mockImplementation(function (this: XMLHttpRequest, method, url) {
    asked.push(String(url));
    open.call(this, method, `http://${nowhere}/`, true);
  });
  vi.stubGlobal(
    'WebSocket',
    class extends RealSocket {
      constructor(url: string | URL) {
        super(`ws://${nowhere}`);
        asked.push(String(url));
      }
    },
  );
}

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  asked.length = 0;
});

test.each([
  ['livekit', { url: `wss://media.test` }, /^wss:\/\/media.test\/rtc/],
  ['zego', { appId: '123456', streamId: 'mine', hostStreamId: 'mine' }, /accesshub/],
  ['agora', { appId: '0123456789abcdef0123456789abcdef', uid: 7 }, /agora\.io/],
] as const)('the client of %s runs, and looks for its server', async (provider, changes, address) => {
  divert();
  const capture = new AudioRoomCapture('');
  await capture.prepare();
  const road = { iceServers: [], exchange: async () => '' };
  for (const [transport, source] of [
    [await createLiveMediaTransport(provider), 'camera'],
    [await createAudioRoomTransport(provider, capture, road), 'audio'],
  ] as Array<[LiveMediaTransport, string]>) {
    asked.length = 0;
    const config = new LiveMediaConfig({
      ...{ provider, role: 'publisher', roomId: 'sala', identity: '7', hostIdentity: '7', token: 'secret' },
      ...{ captureSource: source, audio: { seatIndex: 0 }, expiresAt: '2099-01-01T00:00:00Z' },
      ...changes,
    });
    const switches = { camera: true, microphone: true, sound: true };
    const failed = expect(transport.connect(config, switches)).rejects.toThrow();
    await vi.waitFor(() => expect(asked).toContainEqual(expect.stringMatching(address)), 10_000);
    await transport.close();
    await failed;
  }
  expect(capture.isClosed).toBe(true);
});
