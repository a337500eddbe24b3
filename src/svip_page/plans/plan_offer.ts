import { type JsonMap, jsonInt, jsonList, jsonMap, jsonText } from '../../data/json.ts';

export const planIds: readonly string[] = ['daily', 'weekly', 'monthly'];

/** A plan as it was offered in one response. */
export interface SvipPlanOffer {
  readonly id: string;
  /** The revision of the list of plans. It grows with every change. */
  readonly revision: number;
  /** In diamonds. */
  readonly price: string;
  readonly seconds: number;
  readonly initialLevel: number;
  /** "instant" plans stay at their initial level. Others rise with missions. */
  readonly progression: string;
  /** Whether it can be bought now. */
  readonly enabled: boolean;
}

/** Reads the plans from a response of GET /svip. Leaves out malformed ones. */
export function svipWebPlans(svip: JsonMap): SvipPlanOffer[] {
  const { revision, items } = jsonMap(svip.plans);
  return jsonList(items)
    .map((item) => {
      const plan = jsonMap(item);
      return {
        id: jsonText(plan.id) ?? '',
        revision: jsonInt(revision),
        price: jsonText(plan.priceDiamonds) ?? '',
        seconds: jsonInt(plan.durationSeconds),
        initialLevel: jsonInt(plan.initialLevel),
        progression: jsonText(plan.progression) ?? '',
        enabled: plan.enabled === true,
      };
    })
    .filter(isValid);
}

function isValid({ id, revision, price, seconds, initialLevel }: SvipPlanOffer): boolean {
  const isPriced = revision >= 0 && /^\d+$/.test(price);
  return planIds.includes(id) && isPriced && seconds > 0 && initialLevel >= 1 && initialLevel <= 10;
}

/** Whether two offers have the same terms. */
export function isSameOffer(one: SvipPlanOffer, other: SvipPlanOffer): boolean {
  return (Object.keys(one) as Array<keyof SvipPlanOffer>).every((term) => one[term] === other[term]);
}
