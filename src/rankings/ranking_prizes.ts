import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { type JsonMap, jsonAmount, jsonBigInt, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { ServerState } from '../data/server_state.ts';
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
  /** The number of diamonds that a user must have given or received to win diamonds. 0 if no prize has any. */
  minimum: bigint;
}

/** The prizes of one ranking in one period. */
export class RankingPrizes extends ServerState<PrizeOffer> {
  constructor(
    api: OrvikApi,
    private readonly kind: RankingKind,
    private readonly period: RankingPeriod,
  ) {
    super(api, connectionFailure('Não foi possível carregar os prêmios.'));
  }

  protected async read(): Promise<PrizeOffer> {
    const { kind, period } = this;
    const response = await this.api.request('GET', `/rankings?kind=${kind}&period=${period}`);
    // A response for another ranking would promise the wrong prizes.
    if ((response.kind ?? kind) !== kind || (response.period ?? period) !== period) throw this.unknownFailure;
    return readOffer(response);
  }

  /** Every error has the same text. */
  protected override fail(): void {
    super.fail(this.unknownFailure);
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
