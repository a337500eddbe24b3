/*
 * Sells SVIP plans for diamonds and remembers each purchase by user and request key. An order
 * first looks for an earlier purchase with its key, then passes the checks, and only then is
 * charged and raises the member's level. The steps run in one go, so parallel requests can't mix.
 * Offers live in memory and change in place, and their common revision tells whether a client has
 * seen the latest conditions. Callers must remove expired memberships before they buy, because a
 * plan counts as active as long as it's present.
 */
import { reusedKey } from '../http/idempotency_keys.ts';
import { ApiError, isInteger } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import type { Acquisition } from './acquisition.ts';
import { raiseLevel } from './membership.ts';

interface Plan {
  id: 'daily' | 'weekly' | 'monthly';
  /**
   * Whole diamonds as decimal text. It's compared as text with the price that the client expects,
   * and becomes a `BigInt` only for the charge.
   */
  priceDiamonds: string;
  durationSeconds: number;
  initialLevel: number;
  /** "instant" plans keep their level. With "missions", the member's activity raises it. */
  progression: 'instant' | 'missions';
  enabled: boolean;
}

/**
 * What a repeated request gets back. It holds the price that was paid, so later changes of the
 * offer don't affect it.
 */
interface PlanPurchase {
  planId: string;
  priceDiamonds: string;
  purchasedAt: string;
  expiresAt: string;
}

const labels = {
  daily: phrase('SVIP: plano Diário'),
  weekly: phrase('SVIP: plano Semanal'),
  monthly: phrase('SVIP: plano Mensal'),
};
/**
 * A UUID of version 4 in lower case. The same key in capitals is refused.
 */
const requestKey = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;

/** The plans on offer, and purchases of them. */
export class Plans {
  /**
   * Shared by all offers: changing one plan also makes orders for the others fail until the client
   * loads the new revision.
   */
  revision = 1;
  readonly items: Plan[] = [
    plan('daily', { priceDiamonds: '390', durationSeconds: 86_400, initialLevel: 3, progression: 'instant' }),
    plan('weekly', { priceDiamonds: '1990', durationSeconds: 7 * 86_400, initialLevel: 4, progression: 'missions' }),
    plan('monthly', { priceDiamonds: '5990', durationSeconds: 30 * 86_400, initialLevel: 6, progression: 'missions' }),
  ];
  /**
   * By user and idempotency key. Kept as long as the account, because an app that was closed for a week still asks for
   * the result of its request.
   */
  private readonly purchases = new Records<PlanPurchase>();

  constructor(
    private readonly service: Service,
    private readonly acquisition: Acquisition,
  ) {
    service.persistRecords('svip plan purchases', this.purchases);
    service.onAccountDeletion((personId) => this.purchases.deleteAllOf(personId));
  }

  /** Changes an offer. The new revision makes prices that clients have loaded invalid. */
  change(id: unknown, { priceDiamonds, enabled }: Record<string, unknown>): void {
    const changed = this.items.find((item) => item.id === id);
    // Going through `BigInt` gives the price one spelling, so "0390" is stored as "390" and can be
    // compared as text. Text that isn't a whole number throws before the offer or the revision
    // changes.
    if (changed && priceDiamonds !== undefined) changed.priceDiamonds = `${BigInt(String(priceDiamonds))}`;
    if (changed && typeof enabled === 'boolean') changed.enabled = enabled;
    this.revision++;
  }

  /** Buys a plan. The same idempotency key is charged only once. */
  buy(person: Person, body: Record<string, unknown>): PlanPurchase {
    const { clock, wallets, persistedState } = this.service;
    persistedState.requireSaved();
    const name = `${person.id} ${body.requestKey}`;
    // Has to come before `requireBuyable`. Otherwise, a repeated request would be refused because
    // of the very plan that it bought. A key belongs to one plan: with another `planId` it's an
    // error rather than a second purchase.
    const known = this.purchases.get(name);
    if (known && known.planId !== body.planId) throw reusedKey;
    if (known) return known;

    const offer = this.requireBuyable(person, body);
    // Charged before anything is granted. If this throws, the user has no new level and the key
    // isn't stored, so the same request can be tried again.
    wallets.diamonds.change(person.id, -BigInt(offer.priceDiamonds), labels[offer.id]);
    const purchasedAt = clock.iso();
    const expiresAt = clock.iso(offer.durationSeconds * 1000);
    // Earlier styles that are higher or last longer remain, so the membership's level can be above
    // the plan's. The plan therefore keeps a level of its own, which starts at the initial level
    // of the offer.
    const member = raiseLevel(person, { level: offer.initialLevel, expiresAt, now: purchasedAt });
    member.plan = {
      id: offer.id,
      startedAt: purchasedAt,
      expiresAt,
      level: offer.initialLevel,
      rises: offer.progression === 'missions',
    };
    const purchase = { planId: offer.id, priceDiamonds: offer.priceDiamonds, purchasedAt, expiresAt };
    this.purchases.set(name, purchase);
    persistedState.saveNow();
    return purchase;
  }

  /** Returns the requested plan, or throws the reason why the user can't buy it. */
  private requireBuyable(person: Person, body: Record<string, unknown>): Plan {
    const { planId, revision, expectedPriceDiamonds } = body;
    const offer = this.items.find(({ id }) => id === planId);
    // An order has exactly these four keys: `planId`, `revision`, `expectedPriceDiamonds` and
    // `requestKey`. A fifth one makes it invalid, even if the rest is right.
    const isOrder =
      offer &&
      Object.keys(body).length === 4 &&
      isInteger(revision) &&
      revision >= 0 &&
      /^\d+$/.test(textOf(expectedPriceDiamonds)) &&
      requestKey.test(textOf(body.requestKey));
    if (!isOrder) throw new ApiError(400, 'SVIP_PLAN_INVALID', 'Não foi possível identificar este plano.');
    if (this.service.trialSeconds !== undefined || person.demo) {
      throw new ApiError(403, 'SVIP_PLAN_ACCOUNT_REQUIRED', 'Contas de demonstração não podem comprar planos SVIP.');
    }
    // Both conditions are needed. `canAcquire` is false for members who still keep what they had
    // before a change of mode, even if the new mode is "plan".
    const { canAcquire, globalMode } = this.acquisition.of(person);
    if (!offer.enabled || !canAcquire || globalMode !== 'plan') {
      throw new ApiError(409, 'SVIP_PLAN_UNAVAILABLE', 'Este plano não está disponível no momento.');
    }
    // Looks only at whether there is a plan, not at its date.
    if (person.svip?.plan) throw new ApiError(409, 'SVIP_PLAN_ACTIVE', 'Você já tem um plano SVIP ativo.');
    // Protects the user from paying a price that they haven't seen. Both the revision and the
    // price have to match.
    if (revision !== this.revision || expectedPriceDiamonds !== offer.priceDiamonds) {
      throw new ApiError(409, 'SVIP_PLAN_CHANGED', 'As condições do plano mudaram. Confira os valores atualizados.');
    }
    if (person.walletFrozen) {
      throw new ApiError(403, 'WALLET_FROZEN', 'Sua carteira está congelada. Fale com o suporte.');
    }
    return offer;
  }
}

function plan(id: Plan['id'], details: Omit<Plan, 'id' | 'enabled'>): Plan {
  return { id, ...details, enabled: true };
}

/**
 * Doesn't convert other types: a price sent as the number 5990 isn't accepted in place of the text
 * "5990".
 */
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');
