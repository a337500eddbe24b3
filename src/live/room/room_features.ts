import { RoomSeats } from '../audio_room/room_seats.ts';
import { RoomBattles } from '../battles/room_battles.ts';
import { RoomEffects } from '../effects/room_effects.ts';
import { HostPhotoChecks } from './host_photo_checks.ts';
import type { LiveController } from './live_controller.ts';

/** Features that only some kinds of lives use. */
export interface RoomFeatures {
  /** PK battles and duos. */
  readonly battles: RoomBattles;
  /** The seats of an audio room. */
  readonly seats: RoomSeats;
  /** Effects on the host's camera. */
  readonly effects: RoomEffects;
  readonly hostPhotoChecks: HostPhotoChecks;
}

/** Call it last in the constructor: the features use `media`. */
export function roomFeatures(live: LiveController): RoomFeatures {
  return {
    battles: new RoomBattles(live),
    seats: new RoomSeats(live, live.media),
    hostPhotoChecks: new HostPhotoChecks(live),
    effects: new RoomEffects(live),
  };
}
