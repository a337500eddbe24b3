import type { AudioRoomCapture } from '../../audio_room/audio_room_capture.ts';
import { VendorAudioRoomTransport } from '../vendor_audio_room_transport.ts';
import { LiveKitRoom } from './livekit_room.ts';

/** An audio room over a LiveKit server. Sends the capture's mix of voice and music. */
export class LiveKitAudioRoomTransport extends VendorAudioRoomTransport<string> {
  protected readonly client: LiveKitRoom;

  constructor(capture?: AudioRoomCapture, room?: unknown) {
    super('identity', capture);
    this.client = new LiveKitRoom(this.events, room);
  }

  protected async sendVoice(on: boolean): Promise<void> {
    const { capture } = this;
    await capture?.setMicrophone(on);
    if (!capture?.stream) throw new Error('audio mixer unavailable');
    await this.client.send(capture.stream);
  }
}
