import { connectionFailure } from '../data/api_failure.ts';
import { jsonMap } from '../data/json.ts';
import { RoomMedia } from '../live/room/room_media.ts';
import { FakeLive, person } from './fake_live.ts';
import { PageRelay } from './page_relay.ts';

/** A live with real cameras, connections and tracks, over a relay in the page. */
export class MediaLive extends FakeLive {
  readonly relay = new PageRelay();

  constructor() {
    super('me', { createMedia: (controller) => new RoomMedia(controller) });
    this.backend.on('POST', '/lives/:id/media', async ({ body }) => {
      const { type, sdp } = jsonMap(body?.description);
      if (type !== 'offer') throw connectionFailure('Nenhuma oferta.');
      return { description: { type: 'answer', sdp: await this.relay.answer(String(sdp)) } };
    });
  }

  /** Makes the signed-in user the host of the following lives. */
  host(source = 'camera'): void {
    this.live = { source, host: person('me') };
    this.join = { role: 'publisher' };
    const created = () => ({ live: { id: 'minha', status: 'preparing', ...this.live } });
    for (const path of ['/lives', '/lives/mobile-screen']) this.backend.on('POST', path, created);
  }

  /** Sends a host's camera to the relay, for tests of viewers. */
  async sendCamera(): Promise<void> {
    const camera = await navigator.mediaDevices.getUserMedia({ audio: true, video: true });
    for (const track of camera.getTracks()) this.relay.incoming.addTrack(track);
  }

  close(): void {
    this.controller.dispose();
    this.relay.close();
  }
}
