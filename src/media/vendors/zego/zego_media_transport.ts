/*
 * Joins a live through one `ZegoRoom` and turns what goes wrong on the way into messages for the
 * user. The room reports back through the `events` handed to it in the constructor, and stream ids
 * identify the senders.
 */
import { connectionFailure } from '../../../data/api_failure.ts';
import type { LiveMediaConfig } from '../../media_config.ts';
import { VendorLiveTransport } from '../vendor_live_transport.ts';
import type { ZegoEngineLease } from './zego_engine.ts';
import { ZegoRoom } from './zego_room.ts';

/** ZEGO's error code when the account doesn't allow two rooms at a time. */
const severalRoomsRefused = 1002036;

export class ZegoMediaTransport extends VendorLiveTransport<string> {
  protected readonly client: ZegoRoom;

  constructor(lease?: ZegoEngineLease) {
    super();
    // Without a `lease`, the room falls back to `ZegoEngineLease.shared`.
    this.client = new ZegoRoom(this.events, lease);
  }

  protected get host(): string {
    return this.config.hostStreamId;
  }

  protected override async join(config: LiveMediaConfig): Promise<void> {
    if (config.hostStreamId === '' || (config.publisher && config.streamId === '')) {
      throw connectionFailure('Esta transmissão está indisponível no momento.');
    }
    // Errors with a `status` pass unchanged. A refused login is a plain `Error` without `status`
    // or code, so it gets the general message.
    await super.join(config).catch((error) => {
      if (error.status !== undefined) throw error;
      throw error.code === severalRoomsRefused
        ? connectionFailure('O PK está indisponível nesta transmissão.')
        : connectionFailure('Não foi possível conectar à live. Tente novamente.');
    });
  }
}
