import { type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';

export const planIds: readonly string[] = ['daily', 'weekly', 'monthly'];

/** A plan as it was offered in one response. */
export class SvipPlanOffer {
  constructor(
    readonly json: JsonMap,
    /** The revision of the list of plans. It grows with every change. */
    readonly revision: number,
  ) {}

  get id(): string {
    return jsonText(this.json.id) ?? '';
  }

  /** In diamonds. */
  get price(): string {
    return jsonText(this.json.priceDiamonds) ?? '';
  }

  /** Whether it can be bought now. */
  get enabled(): boolean {
    return this.json.enabled === true;
  }

  get initialLevel(): number {
    return jsonInt(this.json.initialLevel);
  }

  get seconds(): number {
    return jsonInt(this.json.durationSeconds);
  }

  /** "instant" plans stay at their initial level. Others rise with missions. */
  get progression(): string {
    return jsonText(this.json.progression) ?? '';
  }

  get valid(): boolean {
    const { id, revision, price, seconds, initialLevel } = this;
    const isPriced = revision >= 0 && /^\d+$/.test(price);
    return planIds.includes(id) && isPriced && seconds > 0 && initialLevel >= 1 && initialLevel <= 10;
  }

  /** Whether another offer has the same terms as this one. */
  sameQuote(other: SvipPlanOffer): boolean {
    const terms = ['id', 'revision', 'price', 'seconds', 'initialLevel', 'progression', 'enabled'] as const;
    return terms.every((term) => this[term] === other[term]);
  }
}

/** Reads the plans from a response of GET /svip. */
export function svipWebPlans(svip: JsonMap): SvipPlanOffer[] {
  const { revision, items } = jsonMap(svip.plans);
  return jsonList(items)
    .map((plan) => new SvipPlanOffer(jsonMap(plan), jsonInt(revision)))
    .filter(({ valid }) => valid);
}
