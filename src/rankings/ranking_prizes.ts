import type { OrvikApi } from '../data/api.ts';
import { type JsonMap, jsonAmount, jsonBigInt, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import type { RankingKind, RankingPeriod } from './rankings.ts';

export interface Prize {
  rank: number;
  diamonds: bigint;
  /** Without duplicates. */
  frameIds: readonly string[];
}

export interface PrizeOffer {
  /** If false, this ranking has no prizes. */
  enabled: boolean;
  prizes: readonly Prize[];
  /** The number of diamonds that a user must have given or received to win a prize. */
  minimum: bigint;
}

/** The prizes of one ranking in one period. */
export class RankingPrizes extends Notifier {
  offer: PrizeOffer | undefined;
  failed = false;
  private readonly loads = new StaleGuard();

  constructor(
    private readonly api: OrvikApi,
    readonly kind: RankingKind,
    readonly period: RankingPeriod,
  ) {
    super();
  }

  async load(): Promise<void> {
    const current = this.loads.begin();
    const { kind, period } = this;
    this.offer = undefined;
    this.failed = false;
    this.notify();
    try {
      const answer = await this.api.request('GET', `/rankings?kind=${kind}&period=${period}`);
      // A response for another ranking would promise the wrong prizes.
      const isOther = (answer.kind ?? kind) !== kind || (answer.period ?? period) !== period;
      if (!current()) return;
      if (isOther) this.failed = true;
      else this.offer = readOffer(answer);
    } catch {
      if (!current()) return;
      this.failed = true;
    }
    this.notify();
  }

  dispose(): void {
    this.loads.end();
    this.clearListeners();
  }
}

function readOffer({ rewardsEnabled, rewards, minimumDiamonds }: JsonMap): PrizeOffer {
  const prizes = jsonList(rewards)
    .map(jsonMap)
    .map(({ rank, diamonds, frameIds }) => ({
      rank: jsonInt(rank),
      diamonds: jsonAmount(diamonds),
      frameIds: [...new Set(jsonList(frameIds).filter((id) => typeof id === 'string' && id.trim() !== ''))] as string[],
    }))
    .filter(({ rank, diamonds, frameIds }) => rank >= 1 && (diamonds > 0n || frameIds.length > 0));
  const givesDiamonds = prizes.some(({ diamonds }) => diamonds > 0n);
  return {
    enabled: rewardsEnabled === true,
    prizes,
    minimum: givesDiamonds ? (jsonBigInt(minimumDiamonds) ?? 0n) : 0n,
  };
}
