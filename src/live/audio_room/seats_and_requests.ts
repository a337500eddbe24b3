import { isJsonMap, type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';

export const seatCount = 4;

/** A seat on which somebody sits. */
export class AudioRoomSeat {
  readonly index: number;
  readonly user: LivePerson;
  readonly isHost: boolean;
  readonly microphoneEnabled: boolean;
  /** The host has lost the connection, and may come back. */
  readonly away: boolean;

  constructor(json: JsonMap) {
    this.index = jsonInt(json.index);
    this.user = new LivePerson(jsonMap(json.user));
    this.isHost = json.isHost === true;
    this.microphoneEnabled = json.microphoneEnabled === true;
    this.away = json.away === true;
  }
}

/** Somebody's wish to speak. */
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
 * Who sits where in an audio room, and who wants to. It is all that listeners are told: what music plays knows only the
 * host's own device, in music/music_player.ts.
 */
export class AudioRoomState {
  /** By their place. */
  readonly seats: readonly AudioRoomSeat[];
  /** For the host to answer. */
  readonly requests: readonly AudioSeatRequest[];
  readonly myRequest: AudioSeatRequest | undefined;
  readonly mySeat: number | undefined;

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

  /** For whoever has just left their seat, until the back-end says so too. */
  without(userId: string): AudioRoomState {
    const seats = this.seats.filter(({ user }) => user.id !== userId);
    return Object.assign(new AudioRoomState({}), this, { seats, mySeat: undefined });
  }
}

/** Nobody sits on two seats. */
function readSeats(value: unknown): AudioRoomSeat[] {
  const seated = new Map<string, AudioRoomSeat>();
  for (const entry of jsonList(value).filter(isJsonMap)) {
    const seat = new AudioRoomSeat(entry);
    const exists = seat.index >= 0 && seat.index < seatCount && seat.user.id !== '';
    if (exists && !seated.has(seat.user.id)) seated.set(seat.user.id, seat);
  }
  return [...seated.values()].sort((one, other) => one.index - other.index).slice(0, seatCount);
}
