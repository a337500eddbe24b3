import { day, hour } from '../../contract/durations.ts';
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { createdBefore, requestKeyOf } from '../http/idempotency_keys.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { discountOf } from '../svip/level_benefits.ts';
import { availableMarkets, gatewayLabels, type Market, marketOf, type Offer, offersIn } from './recharge_prices.ts';
import { type Order, type OrderStatus, orderView, type Purchase, type Recharges } from './recharges.ts';
import { requireRoomFor } from './wallets.ts';

const channels = new Set<unknown>(['android', 'ios', 'web']);
const storeMethods: Record<string, string> = { android: 'google_play', ios: 'app_store' };
const shownOrders = 50;
const maxSimulationsPerDay = 200;
const maxOpenPayments = 5;
const maxPaymentsPerHour = 100;

export interface RechargeShop {
  offers(person: Person, market: Market, channel: string): Offer[];
  /** Creates an order, or returns the one that the same idempotency key has created before. */
  buy(person: Person, body: Record<string, unknown>): Order;
}

/** The packages on offer and their orders, for the app and the browser portal. */
export function addRechargeRoutes(service: Service, recharges: Recharges): RechargeShop {
  const { router, clock, wallets, dev } = service;
  const payments = new AttemptLimiter(clock, maxPaymentsPerHour, hour);
  const options = { enabled: true, simulation: true, localSimulation: false, gateways: true, revision: 1 };

  const offers = (person: Person, market: Market, channel: string) => {
    // App stores set their own prices.
    const discount = channel === 'web' ? discountOf(person) : 0;
    // The revision includes the discount. If the discount changes, the app has to show the new price before buying.
    return offersIn(market, channel, options.revision + discount * 1_000_000, discount);
  };
  const simulates = (channel: string) => options.simulation && (channel === 'web' || options.localSimulation);

  router.on('GET', '/recharge/catalog', ({ person, query }) => {
    const channel = query.get('channel') ?? 'web';
    const market = marketOf(query.get('country') ?? '', query.get('currency') ?? '');
    const { enabled, simulation, localSimulation } = options;
    const onStore = storeMethods[channel];
    const names = market && channel === 'web' ? market.gateways : [];
    return {
      packages: market && enabled ? offers(person, market, channel) : [],
      availableMarkets,
      simulationEnabled: enabled && simulation,
      localSimulation,
      paymentMethods: onStore ? [onStore] : (market?.simulated ?? []),
      gateways: names.map((name) => {
        const [gateway, method] = name.split(':');
        return {
          gateway,
          method,
          enabled: enabled && options.gateways,
          label: gatewayLabels[name],
          environment: 'sandbox',
        };
      }),
    };
  });

  // After a lost response, the app asks these two about its order. Until that is saved, a restart could undo it.
  router.on('GET', '/wallet/recharges', ({ person, query, origin }) => {
    service.persistedState.requireSaved();
    const requestKey = query.get('requestKey');
    const own = recharges.of(person.id);
    const orders = requestKey === null ? own : own.filter((order) => order.requestKey === requestKey);
    return { orders: orders.slice(0, shownOrders).map((order) => orderView(order, origin)) };
  });

  router.on('POST', '/wallet/recharges', ({ person, body, origin }) => {
    return { order: orderView(buy(person, body), origin) };
  });

  router.on('POST', '/web-payments/:id/check', ({ person, params, origin }) => {
    service.persistedState.requireSaved();
    const order = recharges.of(person.id).find(({ id }) => id === params.id);
    if (!order) throw new ApiError(404, 'ORDER_NOT_FOUND', 'Não encontramos este pedido.');
    return { order: orderView(order, origin) };
  });

  function buy(person: Person, body: Record<string, unknown>): Order {
    service.persistedState.requireSaved();
    const requestKey = requestKeyOf(body, 'INVALID_INPUT');
    const { packageId, gateway = 'simulated', paymentMethod } = body;
    const isSame = (known: Order) =>
      packageId === known.packageId &&
      gateway === known.gateway &&
      (paymentMethod === undefined || paymentMethod === known.paymentMethod);
    const known = createdBefore(recharges.of(person.id), requestKey, isSame);
    return known ?? recharges.open(person, requestKey, purchaseOf(person, body));
  }

  function purchaseOf(person: Person, body: Record<string, unknown>): Purchase {
    if (!options.enabled) {
      throw new ApiError(503, 'RECHARGE_DISABLED', 'As recargas estão temporariamente indisponíveis.');
    }
    if (service.trialSeconds !== undefined) {
      throw new ApiError(403, 'USER_ACCOUNT_REQUIRED', 'Entre com sua própria conta para recarregar.');
    }
    if (!person.profileCompleted) {
      throw new ApiError(403, 'PROFILE_REQUIRED', 'Complete seu perfil antes de recarregar.');
    }
    const { channel, country, currency, packageId, revision, gateway = 'simulated', paymentMethod } = body;
    const texts = [country, currency, packageId, gateway].every((value) => typeof value === 'string');
    if (!texts || !channels.has(channel) || !Number.isInteger(revision)) {
      throw new ApiError(422, 'INVALID_INPUT', 'Confira os dados da recarga.');
    }
    const market = marketOf(String(country), String(currency));
    if (!market || !/^[A-Z]{2}$/.test(String(country))) {
      throw new ApiError(422, 'INVALID_MARKET', 'Não vendemos diamantes neste país com esta moeda.');
    }
    const method = typeof paymentMethod === 'string' ? paymentMethod : (market.simulated[0] ?? '');
    if (gateway === 'simulated') checkSimulation(person.id, String(channel), method, market.simulated);
    else checkGateway(person.id, `${gateway}:${method}`, channel === 'web' ? market.gateways : [], body.phone);

    const offer = offers(person, market, String(channel)).find(({ id }) => id === packageId);
    const option = offer?.paymentOptions?.find(
      (option) => option.gateway === gateway && option.paymentMethod === method,
    );
    if (!offer || (offer.paymentOptions && !option)) {
      throw new ApiError(409, 'PACKAGE_UNAVAILABLE', 'Este pacote não está mais disponível.');
    }
    if (offer.revision !== revision) {
      throw new ApiError(409, 'RECHARGE_OFFER_CHANGED', 'Este pacote mudou. Confira o novo valor e tente novamente.');
    }
    requireRoomFor(offer.totalDiamonds, wallets, person.id);
    const { baseDiamonds, bonusDiamonds, totalDiamonds } = offer;
    const diamonds = { packageId: offer.id, baseDiamonds, bonusDiamonds, totalDiamonds };
    return { ...diamonds, gateway: String(gateway), paymentMethod: method, price: option?.price ?? offer.price };
  }

  function checkSimulation(personId: string, channel: string, method: string, methods: string[]): void {
    if (!simulates(channel)) {
      if (channel === 'web') {
        throw new ApiError(409, 'PAYMENT_UNAVAILABLE', 'Esta forma de pagamento está indisponível. Escolha outra.');
      }
      throw new ApiError(403, 'NATIVE_STORE_REQUIRED', 'Neste aparelho, a recarga é feita pela loja de aplicativos.');
    }
    if (channel === 'web' ? !methods.includes(method) : storeMethods[channel] !== method) {
      throw new ApiError(422, 'INVALID_GATEWAY', 'Esta forma de pagamento não existe aqui. Escolha outra.');
    }
    const since = clock.iso(-day);
    const recent = recharges
      .of(personId)
      .filter(({ gateway, createdAt }) => gateway === 'simulated' && createdAt > since);
    if (recent.length >= maxSimulationsPerDay) {
      throw new ApiError(429, 'SIMULATION_LIMIT', 'Você já fez muitas recargas de teste hoje. Volte amanhã.');
    }
  }

  function checkGateway(personId: string, name: string, gateways: string[], phone: unknown): void {
    if (!gateways.includes(name)) {
      throw new ApiError(422, 'INVALID_GATEWAY', 'Esta forma de pagamento não existe aqui. Escolha outra.');
    }
    if (!options.gateways) {
      throw new ApiError(409, 'PAYMENT_UNAVAILABLE', 'Esta forma de pagamento está indisponível. Escolha outra.');
    }
    if (name.startsWith('cashfree:') && !/^\+?\d{10,15}$/.test(String(phone).replace(/[\s()-]/g, ''))) {
      throw new ApiError(422, 'INVALID_INPUT', 'Informe o telefone com o código do país.');
    }
    const open = recharges.of(personId).filter(({ status, secret }) => status === 'pending' && secret);
    if (open.length >= maxOpenPayments) {
      const refusal = 'Você tem muitos pagamentos em aberto. Conclua um deles ou espere até que expirem.';
      throw new ApiError(409, 'PAYMENT_ORDER_LIMIT', refusal);
    }
    // Limited, because orders are stored, and a declined payment allows the next one at once.
    payments.count(personId);
  }

  dev.on(
    'POST',
    '/dev/recharge',
    'switches recharges or a part of them: {enabled?, simulation?, localSimulation?, gateways?, revision?}',
    ({ body }) => {
      for (const key of ['enabled', 'simulation', 'localSimulation', 'gateways'] as const) {
        if (typeof body[key] === 'boolean') options[key] = body[key];
      }
      if (Number.isInteger(body.revision)) options.revision = Number(body.revision);
      return { ...options };
    },
  );
  dev.on(
    'POST',
    '/dev/order',
    'settles a user’s latest open recharge: {person, status: "credited", "declined" or "expired", reason?}',
    ({ body }) => {
      const open = recharges.of(personNamed(service, body.person).id).find(({ status }) => status === 'pending');
      if (!open) throw new ApiError(404, 'ORDER_NOT_FOUND', 'This person has no open recharge.');
      const reason = typeof body.reason === 'string' ? body.reason : undefined;
      recharges.settle(open, settled(body.status), reason);
      return { order: orderView(open, '') };
    },
  );
  dev.on('POST', '/dev/chargeback', 'charges a user’s latest credited recharge back: {person}', ({ body }) => {
    const { id } = personNamed(service, body.person);
    const order = recharges.of(id).find(({ status, chargedBack }) => status === 'credited' && !chargedBack);
    if (!order) throw new ApiError(404, 'ORDER_NOT_FOUND', 'This user has no credited recharge.');
    recharges.chargeBack(order);
    return { balance: `${wallets.diamonds.balance(id)}` };
  });
  return { offers, buy };
}

function settled(status: unknown): Exclude<OrderStatus, 'pending'> {
  return status === 'declined' || status === 'expired' ? status : 'credited';
}
