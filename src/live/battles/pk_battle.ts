import { type PkDuration, pkDurations } from '../../../contract/request_limits.ts';
import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonAmount, jsonInt, jsonMap, jsonText, textOrNothing } from '../../data/json.ts';
import { LiveRoom } from '../room/live_room.ts';

const maxRemainingSeconds = 86_400;

/** Two lives that are shown together. */
class RoomPair {
  readonly id: string;
  readonly status: string;
  readonly challenger: LiveRoom;
  readonly opponent: LiveRoom;

  constructor(json: JsonMap) {
    this.id = jsonText(json.id) ?? '';
    this.status = jsonText(json.status) ?? '';
    this.challenger = new LiveRoom(jsonMap(json.challenger));
    this.opponent = new LiveRoom(jsonMap(json.opponent));
  }

  containsRoom(roomId: string): boolean {
    return this.challenger.id === roomId || this.opponent.id === roomId;
  }

  otherRoom(roomId: string): LiveRoom {
    return this.challenger.id === roomId ? this.opponent : this.challenger;
  }
}

/** Two lives that stay side by side, with or without a battle. */
export class LiveDuo extends RoomPair {
  get active(): boolean {
    return this.status === 'active' && this.id !== '';
  }
}

/** A timed battle of two lives. Each diamond that a live receives is a point for it. */
export class PkBattle extends RoomPair {
  readonly revision: bigint;
  readonly durationSeconds: PkDuration;
  readonly challengerScore: bigint;
  readonly opponentScore: bigint;
  /** Timestamps are milliseconds since 1970 on the server's clock. */
  readonly invitedAt: number | undefined;
  /** When the invitation expires. */
  readonly expiresAt: number | undefined;
  /** When the round ends. */
  readonly endsAt: number | undefined;
  readonly winnerRoomId: string | undefined;
  readonly isTie: boolean;

  constructor(json: JsonMap) {
    super(json);
    const duration = jsonInt(json.durationSeconds);
    this.revision = jsonAmount(json.revision);
    this.durationSeconds = pkDurations.find((seconds) => seconds === duration) ?? 180;
    this.challengerScore = jsonAmount(json.challengerScore);
    this.opponentScore = jsonAmount(json.opponentScore);
    this.invitedAt = readInstant(json.invitedAt);
    this.expiresAt = readInstant(json.expiresAt);
    this.endsAt = readInstant(json.endsAt);
    this.winnerRoomId = textOrNothing(json.winnerRoomId, 'winnerRoomId');
    this.isTie = json.isTie === true;
    // The reason isn't shown, but a malformed one rejects the whole response.
    textOrNothing(json.reason, 'reason');
  }

  get minutes(): number {
    return this.durationSeconds / 60;
  }

  get pending(): boolean {
    return this.status === 'pending';
  }

  get active(): boolean {
    return this.status === 'active';
  }

  /** Whether the battle has ended in any way. */
  get terminal(): boolean {
    return !this.pending && !this.active;
  }

  /** Whole seconds until the invitation or the round ends, by the server's clock. */
  remainingSeconds(now: number): number {
    const deadline = this.pending ? this.expiresAt : this.endsAt;
    if (this.terminal || deadline === undefined) return 0;
    return Math.min(Math.max(Math.ceil((deadline - now) / 1000), 0), maxRemainingSeconds);
  }

  scoreFor(roomId: string): bigint {
    return this.challenger.id === roomId ? this.challengerScore : this.opponentScore;
  }

  /** The room's share of all points, 0 to 1. */
  fractionFor(roomId: string): number {
    const total = this.challengerScore + this.opponentScore;
    return total === 0n ? 0.5 : Number(this.scoreFor(roomId)) / Number(total);
  }
}
