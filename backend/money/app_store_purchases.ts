import { randomUUID } from 'node:crypto';
import { hour } from '../../contract/durations.ts';
import { createdBefore, requestKeyOf } from '../http/idempotency_keys.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { PersonalRecords } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { packages } from './recharge_prices.ts';
import { readToken } from './simulated_app_store.ts';
import { requireRoomFor } from './wallets.ts';

/** An intended purchase in the app store. The store's receipt refers to it, which tells whom to credit. */
interface Intent {
  id: string;
  personId: string;
  requestKey: string;
  productId: string;
  diamonds: string;
  /** The token of the credited purchase. */
  credited?: string;
}

interface StorePurchase {
  /** The buyer. Not saved, so that nothing refers to deleted accounts. */
  personId: string;
  token: string;
  status: 'pending' | 'credited' | 'revoked';
  /** Whether the store has been told that the diamonds were delivered. */
  finalized: boolean;
  firstSeen: number;
}

const revision = 1;
const maxPackages = 6;
const timeToArrive = 10_000;
const maxIntentsPerHour = 100;
/** The receipts of one buyer that brought no diamonds. Deleted ones are examined again, so no purchase is lost. */
const maxUncredited = 100;

const products = packages.slice(0, maxPackages).map(({ base, bonus }) => ({
  productId: `orvik_diamonds_${base}`,
  revision,
  baseDiamonds: `${base}`,
  bonusDiamonds: `${bonus}`,
  totalDiamonds: `${base + bonus}`,
}));

/** Purchases in a phone's app store. They are credited when the store confirms them. */
export function setUpAppStorePurchases(service: Service): void {
  const { router, wallets, clock, persistedState } = service;
  const intents = new PersonalRecords<Intent>();
  const purchases = new PersonalRecords<StorePurchase>();
  const intentLimit = new AttemptLimiter(clock, maxIntentsPerHour, hour);

  router.on('GET', '/billing/catalog', ({ query }) => {
    checkStore(query.get('store'));
    return { ready: true, packages: products };
  });

  router.on('POST', '/billing/intents', ({ person, body }) => {
    persistedState.requireSaved();
    checkStore(body.store);
    const requestKey = requestKeyOf(body);
    const known = createdBefore(intents.of(person.id), requestKey, ({ productId }) => productId === body.productId);
    if (known) return { intentId: known.id };
    const product = products.find(({ productId }) => productId === body.productId);
    if (!product) throw new ApiError(409, 'PACKAGE_UNAVAILABLE', 'Este pacote não está mais disponível.');
    if (product.revision !== body.revision) {
      throw new ApiError(409, 'RECHARGE_OFFER_CHANGED', 'Este pacote mudou. Atualize os pacotes e tente novamente.');
    }
    requireRoomFor(product.totalDiamonds, wallets, person.id);
    intentLimit.count(person.id);
    const { productId, totalDiamonds: diamonds } = product;
    const intent = { id: randomUUID(), personId: person.id, requestKey, productId, diamonds };
    intents.set(intent.id, intent);
    persistedState.saveNow();
    return { intentId: intent.id };
  });

  // The request may come from another account on the same phone. The diamonds go to the buyer.
  router.on('POST', '/billing/verify', ({ body }) => {
    persistedState.requireSaved();
    checkStore(body.store);
    const token = String(body.receipt);
    const { outcome, productId, intentId } = readToken(token);
    const intent = intents.get(intentId);
    if (!intent) throw new ApiError(404, 'INTENT_NOT_FOUND', 'Não encontramos esta compra. Fale com o suporte.');
    if (intent.productId !== productId) {
      throw new ApiError(409, 'PURCHASE_MISMATCH', 'Esta compra não corresponde ao pacote escolhido.');
    }
    const now = clock.now();
    const { personId } = intent;
    const purchase = purchases.get(token) ?? { personId, token, status: 'pending', finalized: false, firstSeen: now };
    if (purchase.status === 'credited') {
      purchase.finalized = true;
    } else if (outcome === 'revoked' || intent.credited !== undefined) {
      // The store refunds this purchase. The same happens to a second purchase for one intent.
      purchase.status = 'revoked';
    } else if (outcome !== 'pending' || now - purchase.firstSeen >= timeToArrive) {
      purchase.status = 'credited';
      intent.credited = token;
      intents.touch(intentId);
      purchase.finalized = outcome !== 'slow';
      wallets.diamonds.change(intent.personId, BigInt(intent.diamonds), phrase('Recarga de diamantes'), {
        kind: 'recharge',
        status: 'credited',
        method: 'Google Play',
        bonus: products.find((product) => product.productId === productId)?.bonusDiamonds,
        reference: intent.id,
      });
    }
    purchases.set(token, purchase);
    removeOldUncredited(intent.personId);
    persistedState.saveNow();
    const { status, finalized } = purchase;
    return { status, finalized };
  });

  function removeOldUncredited(personId: string): void {
    const uncredited = purchases.of(personId).filter(({ status }) => status !== 'credited');
    for (const { token } of uncredited.slice(0, -maxUncredited)) purchases.delete(token);
  }

  service.dev.on(
    'POST',
    '/dev/store/consumed',
    'tells the simulated app store which purchases are used up: {tokens}',
    ({ body }) => {
      const tokens: unknown[] = Array.isArray(body.tokens) ? body.tokens : [];
      const consumed = tokens.filter((token) => {
        const purchase = purchases.get(String(token));
        return purchase?.finalized || purchase?.status === 'revoked';
      });
      return { consumed };
    },
  );
  service.persistRecords('store intents', intents);
  service.persistRecords<StorePurchase, Omit<StorePurchase, 'personId'>>('store purchases', purchases, {
    write: ({ personId: _, ...purchase }) => purchase,
    restore: (kept) => {
      purchases.clear();
      for (const [token, purchase] of kept) {
        purchases.set(token, { ...purchase, personId: intents.get(readToken(token).intentId)?.personId ?? '' });
      }
    },
  });
  service.onAccountDeletion((personId) => intents.deleteAllOf(personId));
}

function checkStore(store: unknown): void {
  if (store !== 'google_play') throw new ApiError(422, 'INVALID_STORE', 'Esta loja não está disponível.');
}
