import { expect, test } from 'vitest';
import { AudioRoomCapture } from './audio_room/audio_room_capture.ts';
import { createAudioRoomTransport } from './audio_room/transports.ts';
import { LiveMediaConfig, type LiveMediaProvider } from './media_config.ts';
import type { LiveMediaTransport } from './media_transport.ts';
import { createLiveMediaTransport } from './video_transports.ts';

// The vendors' own code, up to its first attempt to reach a server.

const road = { iceServers: [], exchange: async () => '' };

async function connect(transport: LiveMediaTransport, provider: LiveMediaProvider, changes: object): Promise<unknown> {
  const config = new LiveMediaConfig({
    provider,
    role: 'publisher',
    roomId: 'sala',
    identity: '7',
    hostIdentity: '7',
    token: 'secret',
    expiresAt: '2099-01-01T00:00:00Z',
    url: 'ws://127.0.0.1:9',
    ...changes,
  });
  const switches = { camera: true, frontCamera: true, microphone: true, sound: true };
  const failure = await transport.connect(config, switches).then(
    () => 'connected',
    (error) => error,
  );
  await transport.close();
  return failure;
}

test.each([['livekit', /could not establish signal connection/i]] as const)(
  'the client of %s runs, and tells that there is no server',
  async (provider, failure) => {
    expect(await connect(await createLiveMediaTransport(provider), provider, {})).toMatchObject({
      message: expect.stringMatching(failure),
    });
    const capture = new AudioRoomCapture('');
    await capture.prepare();
    const audio = { seatIndex: 0, speakers: [] };
    const room = await createAudioRoomTransport(provider, capture, road);
    expect(await connect(room, provider, { captureSource: 'audio', audio })).toMatchObject({
      message: expect.stringMatching(failure),
    });
    expect(capture.isClosed).toBe(true);
  },
);
