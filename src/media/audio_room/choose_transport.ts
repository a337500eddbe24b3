import { connectionFailure } from '../../data/api_failure.ts';
import type { LiveMediaProvider } from '../media_config.ts';
import { OrvikAudioRoomTransport } from '../relay/orvik_audio_room_transport.ts';
import type { ExchangeOffer } from '../relay/relay_link.ts';
import type { AudioRoomCapture } from './audio_room_capture.ts';
import type { AudioRoomTransport } from './audio_room_transport.ts';

/** What a connection to our own relay needs. */
interface RelayAccess {
  readonly iceServers: RTCIceServer[];
  readonly exchange: ExchangeOffer;
}

/** Creates the transport of an audio room. A vendor's code is loaded when it is first needed. */
export async function createAudioRoomTransport(
  provider: LiveMediaProvider,
  capture: AudioRoomCapture | undefined,
  { iceServers, exchange }: RelayAccess,
): Promise<AudioRoomTransport> {
  switch (provider) {
    case 'orvik':
      return new OrvikAudioRoomTransport(capture, iceServers, exchange);
    case 'livekit':
      return new (await import('../vendors/livekit/livekit_audio_room_transport.ts')).LiveKitAudioRoomTransport(
        capture,
      );
    case 'agora':
      return new (await import('../vendors/agora/agora_audio_room_transport.ts')).AgoraAudioRoomTransport(capture);
    case 'zego':
      return new (await import('../vendors/zego/zego_audio_room_transport.ts')).ZegoAudioRoomTransport(capture);
    default:
      throw connectionFailure('Esta transmissão está indisponível no momento.');
  }
}
