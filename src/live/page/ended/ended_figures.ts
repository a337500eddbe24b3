import { type JsonMap, jsonAmount, jsonInt, jsonText } from '../../../data/json.ts';
import { tr } from '../../../i18n/locale.ts';
import { diamondLabel, orvikCoinLabel } from '../../../widgets/money.ts';
import type { LiveRoom } from '../../room/live_room.ts';

interface EndedLive {
  readonly room: LiveRoom | undefined;
  readonly summary: JsonMap | undefined;
}

/**
 * The formatted figures of an ended live. The final summary takes precedence; the last state of the room fills what is
 * missing in it.
 */
export function endedFigures({ room, summary }: EndedLive) {
  const figure = (name: keyof LiveRoom) => summary?.[name] ?? room?.[name];
  const count = (name: keyof LiveRoom) => jsonText(figure(name)) ?? '0';
  const inDiamonds = room?.diamondRewards ?? false;
  return {
    duration: durationText(jsonInt((summary ?? room)?.durationSeconds)),
    uniqueViewers: count('uniqueViewers'),
    peakViewers: count('peakViewers'),
    giftCount: count('giftCount'),
    /** Audio rooms that pay in diamonds show diamonds, all other lives OrvikCoins. */
    inDiamonds,
    earned: inDiamonds ? diamondLabel(jsonAmount(figure('earnedDiamonds'))) : orvikCoinLabel(figure('earnedCoins')),
    receivedDiamonds: diamondLabel(jsonAmount(figure('receivedDiamonds'))),
  };
}

function durationText(seconds: number): string {
  return tr('{0} min {1} s', [Math.trunc(seconds / 60), seconds % 60]);
}
