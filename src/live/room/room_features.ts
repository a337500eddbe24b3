import type { ApiFailure } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import type { LiveMediaTransport } from '../../media/media_transport.ts';
import type { JoinedRoom, StillCurrent } from './live_core.ts';
import type { LiveRoom } from './live_models.ts';

/** What later features add to a room. One that isn't there yet is absent, and its controls aren't shown. */
export interface RoomFeatures {
  seats?: RoomSeats;
  battles?: RoomBattles;
  presence?: RoomPresence;
  effects?: RoomEffects;
}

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

/** PK battles and duos. */
export interface RoomBattles {
  /** Another room is on the screen beside this one. */
  readonly inDuo: boolean;
  readonly duoPartner: LiveRoom | undefined;
  /** An object with "pk", "duo" and "serverTime", from whatever source. */
  apply(events: JsonMap): void;
  setSound(enabled: boolean): Promise<void>;
  /** The peer is gone or the media failed: the partner's media end too. */
  stop(): void;
}

/** Answers the back-end's question whether a host is still there. */
export interface RoomPresence {
  /** `safety` has changed. */
  sync(): void;
  stop(): void;
}

/** What the host's camera shows over the face. */
export interface RoomEffects {
  /** An effect is being put on or taken off: the camera has to stay as it is. */
  readonly changing: boolean;
  /** The camera has opened: puts the chosen effect on and gives the stream to show and to send. Never fails. */
  attach(camera: MediaStream, current: StillCurrent): Promise<MediaStream>;
  /** Takes at most two seconds; never fails. */
  release(stream: MediaStream): Promise<void>;
  /** A vendor's transport that captures the camera itself puts the effects on itself. */
  configure(transport: LiveMediaTransport): void;
}
