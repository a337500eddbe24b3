import type { JsonMap } from '../../data/json.ts';
import type { LiveRoom } from '../room/live_models.ts';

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
