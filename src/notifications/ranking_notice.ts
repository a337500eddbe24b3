import { isJsonMap, jsonText } from '../data/json.ts';
import { localizedInteger } from '../i18n/format.ts';
import { tr } from '../i18n/locale.ts';

/** Describes the reward in one line, or points to the collection if the data is malformed. */
export function rankingNoticeBody(data: unknown): string {
  const reward = readReward(data);
  if (!reward) return tr('Consulte as recompensas do ranking na sua coleção.');
  return tr('Posição {0} · Diamantes: {1} · Molduras: {2}', [
    localizedInteger(reward.rank),
    localizedInteger(reward.diamonds),
    localizedInteger(String(reward.frames)),
  ]);
}

function readReward(data: unknown): { rank: string; diamonds: string; frames: number } | undefined {
  if (!isJsonMap(data)) return undefined;
  const { rank: rawRank, diamonds: rawDiamonds, frameIds } = data;
  const rank = integerDigits(rawRank);
  const diamonds = integerDigits(rawDiamonds);
  if (rank === undefined || diamonds === undefined || !Array.isArray(frameIds)) return undefined;
  if (BigInt(rank) < 1n || BigInt(rank) > 30n || frameIds.length > 100) return undefined;
  if (!frameIds.every((id) => typeof id === 'string' && /^[-a-z]{1,40}$/.test(id))) return undefined;
  return { rank, diamonds, frames: new Set(frameIds).size };
}

function integerDigits(value: unknown): string | undefined {
  if (typeof value === 'number' && !Number.isSafeInteger(value)) return undefined;
  const digits = jsonText(value) ?? '';
  return digits.length <= 128 && /^(0|[1-9][0-9]*)$/.test(digits) ? digits : undefined;
}
