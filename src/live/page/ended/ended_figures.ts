import { type JsonMap, jsonAmount, jsonInt, jsonText } from '../../../data/json.ts';
import { tr } from '../../../i18n/locale.ts';
import { diamondLabel, orvikCoinLabel } from '../../../widgets/money.ts';
import type { LiveRoom } from '../../room/live_room.ts';

interface EndedLive {
  readonly room: LiveRoom | undefined;
  readonly summary: JsonMap | undefined;
}

/** How a live went, ready to be read. The final summary knows best; what it doesn't tell, the room does. */
export function endedFigures({ room, summary }: EndedLive) {
  const figure = (name: keyof LiveRoom) => summary?.[name] ?? room?.[name];
  const count = (name: keyof LiveRoom) => jsonText(figure(name)) ?? '0';
  const inDiamonds = room?.diamondRewards ?? false;
  return {
    duration: durationText(summary ? jsonInt(summary.durationSeconds) : (room?.durationSeconds ?? 0)),
    uniqueViewers: count('uniqueViewers'),
    peakViewers: count('peakViewers'),
    giftCount: count('giftCount'),
    /** What the host has earned: diamonds in an audio room that pays with them, OrvikCoins everywhere else. */
    inDiamonds,
    earned: inDiamonds ? diamondLabel(jsonAmount(figure('earnedDiamonds'))) : orvikCoinLabel(figure('earnedCoins')),
    receivedDiamonds: diamondLabel(jsonAmount(figure('receivedDiamonds'))),
  };
}

function durationText(seconds: number): string {
  return tr('{0} min {1} s', [Math.trunc(seconds / 60), seconds % 60]);
}
