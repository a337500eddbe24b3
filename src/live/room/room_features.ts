import { RoomSeats } from '../audio_room/room_seats.ts';
import { RoomBattles } from '../battles/room_battles.ts';
import { RoomEffects } from '../effects/room_effects.ts';
import { HostPhotoChecks } from './host_photo_checks.ts';
import type { LiveController } from './live_controller.ts';

/** What only some lives have. */
export interface RoomFeatures {
  /** PK battles and duos. */
  readonly battles: RoomBattles;
  /** Those of an audio room. */
  readonly seats: RoomSeats;
  /** Those on the host's camera. */
  readonly effects: RoomEffects;
  /** Answers whether the host is still there. */
  readonly hostPhotoChecks: HostPhotoChecks;
}

/** Makes them, once the other members of the live are there. */
export function roomFeatures(live: LiveController): RoomFeatures {
  return {
    battles: new RoomBattles(live, () => live.media.sound.enabled),
    seats: new RoomSeats(live, live.media),
    hostPhotoChecks: new HostPhotoChecks(live, live.media, live.facts),
    effects: new RoomEffects(live, live.media.local),
  };
}
