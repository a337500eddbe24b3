import { randomUUID } from 'node:crypto';
import { renderSVG } from 'uqr';
import { ApiError } from '../http/router.ts';
import { Html, html } from '../http/web_pages.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import { priceText } from './checkout_page.ts';
import type { BrowserAccess, PayAccess } from './recharge_portal_access.ts';
import { marketOf } from './recharge_prices.ts';
import type { RechargeShop } from './recharge_routes.ts';
import type { Order, Recharges } from './recharges.ts';

const payment = { gateway: 'sandbox', paymentMethod: 'pix' };
const market = { channel: 'web', country: 'BR', currency: 'BRL' };
const shownPackages = 6;
const shownOrders = 3;
const statusNames = {
  pending: 'Aguardando pagamento',
  credited: 'Crédito liberado',
  declined: 'Não aprovado',
  expired: 'Expirado',
};

const brand = html`<div class="brand">Orvik Pay <span>Portal de recargas</span></div>`;

/** The web portal where users recharge after approving the browser in the app. */
export function setUpRechargePortal(
  service: Service,
  access: PayAccess,
  recharges: Recharges,
  rechargeShop: RechargeShop,
): void {
  const { pages, people } = service;
  /** Why the last form of a browser was refused. */
  const refusals = new WeakMap<BrowserAccess, string>();
  const attempt = (browser: BrowserAccess, run: () => string): string => {
    refusals.delete(browser);
    try {
      return run();
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      refusals.set(browser, error.message);
      return `/portal/${browser.secret}`;
    }
  };

  pages.on('/portal', {
    get: () => ({ title: 'Orvik Pay', content: welcome }),
    post({ form, caller }) {
      // Shortened, because every tried id is stored for a while.
      const id = form.get('id')?.trim().slice(0, 20);
      try {
        const { secret } = id ? access.beginWithId(id, caller) : access.begin(caller);
        return `/portal/${secret}`;
      } catch (error) {
        if (error instanceof ApiError) return '/portal';
        throw error;
      }
    },
  });

  pages.on('/portal/:secret', {
    get({ params }) {
      const browser = access.find(params.secret!);
      if (!browser) return { title: 'Acesso encerrado · Orvik Pay', content: ended('O acesso terminou.') };
      const refusal = refusals.get(browser);
      const notice = refusal ? html`<p role="alert">${refusal}</p>` : html``;
      if (browser.status === 'refused') {
        return { title: 'Acesso recusado · Orvik Pay', content: ended('Você recusou o acesso no aplicativo.') };
      }
      if (browser.status === 'approved') {
        const person = people.get(browser.personId!);
        // A restart could undo an order that isn't saved.
        service.persistedState.requireSaved();
        const orders = recharges.of(person.id).slice(0, shownOrders);
        return { title: 'Recarregar · Orvik Pay', content: shop(person, orders, notice), refresh: 10 };
      }
      if (browser.code) return { title: 'Digite o código · Orvik Pay', content: codeForm(notice) };
      return { title: 'Entrar · Orvik Pay', content: scanning(browser.qr), refresh: 3 };
    },
    post({ params, form, caller }) {
      const browser = access.find(params.secret!);
      if (!browser) return '/portal';
      return attempt(browser, () => {
        if (browser.status === 'waiting') access.enterCode(browser, form.get('code') ?? '', caller);
        if (browser.status !== 'approved' || !form.has('packageId')) return `/portal/${browser.secret}`;
        const body = { ...market, ...payment, ...Object.fromEntries(form), revision: Number(form.get('revision')) };
        const order = rechargeShop.buy(people.get(browser.personId!), body);
        return order.status === 'pending' ? `/checkout/${order.secret}` : `/portal/${browser.secret}`;
      });
    },
  });

  function shop(person: Person, orders: Order[], notice: Html): Html {
    const offers = rechargeShop
      .offers(person, marketOf(market.country, market.currency)!, market.channel)
      .slice(0, shownPackages);
    // A new idempotency key for each package and page view, so that pressing a button twice creates one order.
    const keys = offers.map(() => randomUUID());
    return html`${brand}
      <h1>Olá, ${person.displayName}</h1>
      <p class="muted">ID ${person.publicId} · Este acesso é temporário e permite somente recargas.</p>
      ${notice}
      ${offers.map(({ id, revision, totalDiamonds, paymentOptions }, index) => {
        const { price } = paymentOptions!.find(({ gateway }) => gateway === payment.gateway)!;
        return html`<form method="post" target="_blank">
          <input type="hidden" name="packageId" value="${id}" />
          <input type="hidden" name="revision" value="${revision}" />
          <input type="hidden" name="requestKey" value="${keys[index]}" />
          <button class="spread">
            <span>${Number(totalDiamonds).toLocaleString('pt-BR')} diamantes</span> <span>${priceText(price)}</span>
          </button>
        </form>`;
      })}
      ${
        orders.length > 0 &&
        html`<dl>
          ${orders.map(
            ({ totalDiamonds, status }) =>
              html`<dt>${Number(totalDiamonds).toLocaleString('pt-BR')} diamantes</dt>
                <dd>${statusNames[status]}</dd>`,
          )}
        </dl>`
      }`;
  }
}

const welcome = html`${brand}
  <h1>Recarregue pelo navegador</h1>
  <p>Autorize este navegador no aplicativo. Sua senha não é necessária aqui.</p>
  <form method="post"><button class="main">Entrar com QR Code</button></form>
  <form method="post" class="apart">
    <label for="id">Ou entre com o seu ID</label>
    <input id="id" name="id" inputmode="numeric" autocomplete="off" required />
    <button>Receber código no aplicativo</button>
  </form>`;

function scanning(qr: string): Html {
  return html`${brand}
    <h1>Escaneie com o Orvik Live</h1>
    <p>No aplicativo, abra <b>Perfil › Configurações › Autorizar acesso</b> e aponte a câmera para este código.</p>
    <div class="code" role="img" aria-label="QR Code de acesso">${new Html(renderSVG(qr, { border: 0 }))}</div>
    <p class="muted">${qr}</p>`;
}

function codeForm(notice: Html): Html {
  return html`${brand}
    <h1>Digite o código</h1>
    <p>Ele está no aplicativo, em <b>Mensagens › Orvik Live</b>.</p>
    ${notice}
    <form method="post">
      <label for="code">Código de 6 dígitos</label>
      <input id="code" name="code" inputmode="numeric" autocomplete="one-time-code" maxlength="6" required />
      <button class="main">Entrar</button>
    </form>`;
}

function ended(text: string): Html {
  return html`${brand}
    <h1>${text}</h1>
    <a class="button" href="/portal">Começar de novo</a>`;
}
