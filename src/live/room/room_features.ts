import { RoomBattles } from '../battles/room_battles.ts';
import type { RoomEffects } from '../effects/room_effects.ts';
import { RoomSeats } from '../seats/room_seats.ts';
import type { LiveController } from './live_controller.ts';
import { RoomPresence } from './room_presence.ts';

/** What only some lives have. A feature that isn't there is absent, and its controls aren't shown. */
export interface RoomFeatures {
  /** PK battles and duos. */
  readonly battles: RoomBattles;
  /** Those of an audio room. */
  readonly seats: RoomSeats;
  readonly presence: RoomPresence;
  effects?: RoomEffects;
}

/** Makes them, once the other members of the live are there; a feature that comes later adds its line. */
export function roomFeatures(live: LiveController): RoomFeatures {
  return {
    battles: new RoomBattles(live, () => live.media.sound.enabled),
    seats: new RoomSeats(live, live.media),
    presence: new RoomPresence(live, live.media, live.events),
  };
}
