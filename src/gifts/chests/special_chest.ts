import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonText, textOrNothing } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';

export type ChestPhase = 'scheduled' | 'waiting' | 'opening' | 'open' | 'expired';

/** The free chest that everybody in a live gets from a special gift. Times are milliseconds by the server's clock. */
export interface SpecialChest {
  readonly id: string;
  /** The winners have been drawn. */
  readonly isOpen: boolean;
  readonly startsAt: number;
  readonly opensAt: number;
  readonly expiresAt: number;
}

/** Returns undefined for invalid data. */
export function readChest(value: unknown): SpecialChest | undefined {
  if (!isJsonMap(value)) return undefined;
  const id = jsonText(value.id);
  const status = jsonText(value.status) ?? '';
  const [startsAt, opensAt, expiresAt] = [value.startsAt, value.opensAt, value.expiresAt].map(readInstant);
  if (!id || !['waiting', 'open'].includes(status)) return undefined;
  if (startsAt === undefined || opensAt === undefined || expiresAt === undefined) return undefined;
  if (opensAt < startsAt || expiresAt <= opensAt) return undefined;
  return { id, isOpen: status === 'open', startsAt, opensAt, expiresAt };
}

export function chestPhase(chest: SpecialChest, now: number): ChestPhase {
  if (now >= chest.expiresAt) return 'expired';
  if (now < chest.startsAt) return 'scheduled';
  if (now < chest.opensAt) return 'waiting';
  // The countdown is over, but the back-end hasn't drawn the winners yet.
  return chest.isOpen ? 'open' : 'opening';
}

const maxCountdownSeconds = 24 * 60 * 60;

/** The time until a closed chest opens or an open one expires, such as "1:05". */
export function chestCountdown(chest: SpecialChest, now: number): string {
  const target = chestPhase(chest, now) === 'open' ? chest.expiresAt : chest.opensAt;
  const seconds = Math.max(0, Math.min(maxCountdownSeconds, Math.ceil((target - now) / 1000)));
  return `${Math.trunc(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;
}

/** A live that has just received a special gift, promoted in other lives. */
export interface SpecialPromotion {
  readonly id: string;
  readonly liveId: string;
  readonly title: string;
  readonly thumbnailUrl: string | undefined;
  readonly startsAt: number;
  readonly expiresAt: number;
}

export function readPromotion(value: unknown): SpecialPromotion | undefined {
  if (!isJsonMap(value)) return undefined;
  const thumbnailUrl = textOrNothing(value.thumbnailUrl, 'thumbnailUrl');
  const [startsAt, expiresAt] = [value.startsAt, value.expiresAt].map(readInstant);
  const id = jsonText(value.id);
  const liveId = jsonText(value.liveId);
  if (!id || !liveId || startsAt === undefined || expiresAt === undefined) return undefined;
  return { id, liveId, title: jsonText(value.title) ?? '', thumbnailUrl, startsAt, expiresAt };
}

export interface ChestResult {
  readonly outcome: 'won' | 'not_selected' | 'expired';
  readonly diamonds: number;
}

const maxDiamonds = 100;

export function readResult({ outcome, diamonds }: JsonMap): ChestResult {
  if (outcome === 'not_selected' || outcome === 'expired') return { outcome, diamonds: 0 };
  const won = Number(jsonText(diamonds));
  if (outcome !== 'won' || !Number.isInteger(won) || won < 1 || won > maxDiamonds) {
    throw new TypeError('The outcome of a chest is unreadable');
  }
  return { outcome, diamonds: won };
}

export function chestResultText({ outcome, diamonds }: ChestResult): string {
  if (outcome === 'expired') return tr('Este baú já encerrou.');
  if (outcome === 'not_selected') return tr('Desta vez você não foi sorteado. Boa sorte no próximo baú!');
  return diamonds === 1 ? tr('Você recebeu 1 diamante!') : tr('Você recebeu {0} diamantes!', [diamonds]);
}
