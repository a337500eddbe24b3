import type { AudioRoomCapture } from '../../audio_room/audio_room_capture.ts';
import { VendorMicrophoneTransport } from '../vendor_microphone_transport.ts';
import type { ZegoEngineLease } from './zego_engine.ts';
import { ZegoRoom } from './zego_room.ts';

export class ZegoAudioRoomTransport extends VendorMicrophoneTransport<string> {
  protected readonly client: ZegoRoom;

  constructor(capture?: AudioRoomCapture, lease?: ZegoEngineLease) {
    super('streamId', capture);
    this.client = new ZegoRoom(this.events, lease);
  }
}
