import { connectionFailure } from '../../data/api_failure.ts';
import type { LiveMediaProvider } from '../media_config.ts';
import type { LiveMediaTransport } from '../media_transport.ts';

/** Creates a vendor's transport for a live. Its code is loaded when it is first needed. */
export async function createLiveMediaTransport(provider: LiveMediaProvider): Promise<LiveMediaTransport> {
  switch (provider) {
    case 'livekit':
      return new (await import('./livekit/livekit_media_transport.ts')).LiveKitMediaTransport();
    case 'agora':
      return new (await import('./agora/agora_media_transport.ts')).AgoraMediaTransport();
    case 'zego':
      return new (await import('./zego/zego_media_transport.ts')).ZegoMediaTransport();
    default:
      throw connectionFailure('Esta transmissão está indisponível no momento.');
  }
}
