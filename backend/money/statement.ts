import { ApiError } from '../http/router.ts';
import type { Service } from '../service.ts';
import type { Movement } from './wallets.ts';

const currencies = new Set(['all', 'diamonds', 'orvik', 'usd']);
const kinds = new Set(['all', 'recharge', 'chargeback', 'movement', 'earnings', 'conversion', 'withdrawal', 'refund']);
const maxPageSize = 100;

/** The user's statement. Pagination uses the line number as the cursor, so new lines don't shift the pages. */
export function setUpStatement(service: Service): void {
  service.router.on('GET', '/wallet/statement', ({ person, query }) => {
    // The statement may include a payment that isn't saved yet.
    service.persistedState.requireSaved();
    const currency = query.get('currency') ?? 'all';
    const kind = query.get('kind') ?? 'all';
    const limit = Number(query.get('limit') ?? 30);
    const before = Number(query.get('cursor') ?? Number.POSITIVE_INFINITY);
    const from = query.has('from') ? Date.parse(query.get('from')!) : Number.NEGATIVE_INFINITY;
    const readable = currencies.has(currency) && kinds.has(kind) && Number.isInteger(limit) && limit > 0;
    if (!readable || Number.isNaN(before) || Number.isNaN(from)) {
      throw new ApiError(422, 'INVALID_FILTER', 'Não foi possível aplicar este filtro.');
    }
    const matching = service.wallets
      .movements(person.id)
      .filter(
        (movement) =>
          movement.number < before &&
          (currency === 'all' || movement.currency === currency) &&
          (kind === 'all' || movement.kind === kind) &&
          Date.parse(movement.at) >= from,
      )
      .reverse();
    const page = matching.slice(0, Math.min(limit, maxPageSize));
    return { entries: page.map(entryView), next: matching.length > page.length ? `${page.at(-1)!.number}` : null };
  });
}

function entryView({ number, turn: _turn, changedAt: _changedAt, bonus: _bonus, relatedId, ...shown }: Movement) {
  return { key: `mov-${number}`, ...shown, ...(relatedId && { related_id: relatedId }) };
}
