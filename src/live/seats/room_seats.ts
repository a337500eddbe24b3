import type { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import type { JoinedRoom } from '../room/live_core.ts';

/** Seats and media of an audio room. */
export interface RoomSeats {
  /** The user's seat, if any. */
  readonly mySeat: number | undefined;
  /** The session sends audio: host or seated guest. */
  readonly publishing: boolean;
  /** Opens the host's microphone, before the room is created. `drop` gives it back. */
  prepareHost(): Promise<void>;
  /** The media half of a join, with the join answer's media map; ends with `LiveCore.startRoomSync`. */
  open(joined: JoinedRoom, media: JsonMap): Promise<void>;
  rejoin(): Promise<void>;
  /** Whether a refused refresh means a lost membership that a new join brings back. */
  canRecover(failure: ApiFailure): boolean;
  toggleMicrophone(): void;
  /** The peer is gone: timers stop, the music lets go of its output. */
  drop(): Promise<void>;
  /** The room is closed: the music ends for good. */
  close(): Promise<void>;
}
