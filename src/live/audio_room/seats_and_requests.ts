import { seatCount } from '../../../contract/request_limits.ts';
import { isJsonMap, type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';

/** A taken seat. */
export class AudioRoomSeat {
  readonly index: number;
  readonly user: LivePerson;
  readonly isHost: boolean;
  readonly microphoneEnabled: boolean;
  /** The host has lost the connection and may return. */
  readonly away: boolean;

  constructor(json: JsonMap) {
    this.index = jsonInt(json.index);
    this.user = new LivePerson(jsonMap(json.user));
    this.isHost = json.isHost === true;
    this.microphoneEnabled = json.microphoneEnabled === true;
    this.away = json.away === true;
  }
}

/** A user's request for a seat. */
export class AudioSeatRequest {
  readonly id: string;
  readonly status: string;
  readonly user: LivePerson;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.status = jsonText(json.status) ?? 'pending';
    this.user = new LivePerson(jsonMap(json.user));
  }
}

/**
 * The seats of an audio room and the requests for them. Listeners aren't told which music is playing: only the host's
 * own device knows that (`music/music_player.ts`).
 */
export class AudioRoomState {
  /** Sorted by `index`. */
  readonly seats: readonly AudioRoomSeat[];
  /** The pending requests, which the host can accept or reject. */
  readonly requests: readonly AudioSeatRequest[];
  readonly myRequest: AudioSeatRequest | undefined;
  mySeat: number | undefined;

  constructor(json: JsonMap) {
    const { requests = [], myRequest, mySeat } = json;
    if (requests !== null && !Array.isArray(requests)) throw new TypeError('requests must be a list');
    this.seats = readSeats(json.seats);
    this.requests = jsonList(requests)
      .filter(isJsonMap)
      .map((request) => new AudioSeatRequest(request))
      .filter(({ id, status }) => id !== '' && status === 'pending');
    this.myRequest = isJsonMap(myRequest) ? new AudioSeatRequest(myRequest) : undefined;
    this.mySeat = mySeat === undefined || mySeat === null ? undefined : jsonInt(mySeat);
  }

  get requestPending(): boolean {
    return this.myRequest?.status === 'pending';
  }

  /** A copy without this user's seat, shown after they left it until the back-end confirms that. */
  without(userId: string): AudioRoomState {
    const seats = this.seats.filter(({ user }) => user.id !== userId);
    return Object.assign(new AudioRoomState({}), this, { seats, mySeat: undefined });
  }
}

/** Keeps one seat per user. */
function readSeats(value: unknown): AudioRoomSeat[] {
  const seated = new Map<string, AudioRoomSeat>();
  for (const entry of jsonList(value).filter(isJsonMap)) {
    const seat = new AudioRoomSeat(entry);
    const exists = seat.index >= 0 && seat.index < seatCount && seat.user.id !== '';
    if (exists && !seated.has(seat.user.id)) seated.set(seat.user.id, seat);
  }
  return [...seated.values()].sort((one, other) => one.index - other.index).slice(0, seatCount);
}
