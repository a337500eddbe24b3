import { connectionFailure } from '../../data/api_failure.ts';
import type { LiveMediaProvider } from '../media_config.ts';
import { OrvikAudioRoomTransport } from '../relay/orvik_audio_room_transport.ts';
import type { ExchangeOffer } from '../relay/relay_link.ts';
import type { AudioRoomCapture } from './audio_room_capture.ts';
import type { AudioRoomTransport } from './audio_room_transport.ts';

/** What the own relay needs to be reached. */
interface RelayRoad {
  readonly iceServers: RTCIceServer[];
  readonly exchange: ExchangeOffer;
}

/** The transport of an audio room. A vendor's code is loaded with the first room that names it. */
export async function createAudioRoomTransport(
  provider: LiveMediaProvider,
  capture: AudioRoomCapture | undefined,
  { iceServers, exchange }: RelayRoad,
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
