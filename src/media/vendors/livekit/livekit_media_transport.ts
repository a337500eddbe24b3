import { connectionFailure } from '../../../data/api_failure.ts';
import type { LiveMediaConfig } from '../../media_config.ts';
import { VendorLiveTransport } from '../vendor_live_transport.ts';
import { LiveKitRoom } from './livekit_room.ts';

export class LiveKitMediaTransport extends VendorLiveTransport<string> {
  protected readonly client: LiveKitRoom;

  constructor(room?: unknown) {
    super();
    this.client = new LiveKitRoom(this.events, room);
  }

  protected get host(): string {
    return this.config.hostIdentity;
  }

  protected override async join(config: LiveMediaConfig): Promise<void> {
    if (config.url === '') throw connectionFailure('Esta transmissão está indisponível no momento.');
    await super.join(config);
  }
}
