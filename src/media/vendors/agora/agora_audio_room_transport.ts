import type { AudioRoomCapture } from '../../audio_room/audio_room_capture.ts';
import { VendorMicrophoneTransport } from '../vendor_microphone_transport.ts';
import { AgoraChannel } from './agora_channel.ts';

export class AgoraAudioRoomTransport extends VendorMicrophoneTransport<number> {
  protected readonly client: AgoraChannel;

  constructor(capture?: AudioRoomCapture, sdk?: unknown) {
    super('uid', capture);
    this.client = new AgoraChannel(this.events, sdk);
  }
}
