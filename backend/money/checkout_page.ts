/*
 * Shows an order as a bill with three buttons while it is pending, and as its outcome afterwards.
 * A button posts back to the same address, where the decision is turned into a status and handed
 * to `recharges.settle`. The browser is then redirected to the page, which looks the order up
 * again and so shows its new state.
 */
import { type Html, html, type Pages } from '../http/web_pages.ts';
import type { Price } from './recharge_prices.ts';
import type { Order, OrderStatus, Recharges } from './recharges.ts';

/**
 * The keys are the button values in `bill`, so both must change together.
 */
const decisions: Record<string, Exclude<OrderStatus, 'pending'>> = {
  pay: 'credited',
  refuse: 'declined',
  expire: 'expired',
};

/**
 * The key type demands a text for each status other than pending, so a new status doesn't compile
 * without one.
 */
const results: Record<Exclude<OrderStatus, 'pending'>, { title: string; text: string }> = {
  credited: {
    title: 'Pagamento confirmado',
    text: 'Os diamantes já estão na sua carteira. Você pode fechar esta página e voltar ao Orvik Live.',
  },
  declined: {
    title: 'Pagamento recusado',
    text: 'Nada foi cobrado. Volte ao Orvik Live para escolher outra forma de pagamento.',
  },
  expired: {
    title: 'Pedido expirado',
    text: 'O prazo para pagar terminou. Volte ao Orvik Live e faça um novo pedido.',
  },
};

/** The page of a simulated payment provider. The secret in an order's address gives access to it. */
export function setUpCheckoutPage(pages: Pages, recharges: Recharges): void {
  pages.on('/checkout/:secret', {
    get({ params }) {
      const order = recharges.findBySecret(params.secret!);
      if (!order) return undefined;
      const title = order.status === 'pending' ? 'Pagamento' : results[order.status].title;
      return { title: `${title} · Caixa de testes`, content: order.status === 'pending' ? bill(order) : result(order) };
    },
    // Redirects even when nothing was settled. Reloading the page afterwards repeats a GET, not
    // the decision.
    post({ params, form }) {
      const order = recharges.findBySecret(params.secret!);
      const decision = decisions[form.get('decision') ?? ''];
      if (order && decision) {
        recharges.settle(order, decision, decision === 'declined' ? 'Você recusou o pagamento.' : undefined);
      }
      return `/checkout/${encodeURIComponent(params.secret!)}`;
    },
  });
}

const brand = html`<div class="brand">Caixa de testes <span>Sem cobrança real</span></div>`;

function bill({ price, totalDiamonds, id, paymentMethod, dueAt }: Order): Html {
  const method = { pix: 'Pix', card: 'Cartão', upi: 'UPI' }[paymentMethod] ?? paymentMethod;
  const due = new Date(dueAt).toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit' });
  // The form has no action, so browsers submit it to the current address, which already contains
  // the secret.
  return html`${brand}
    <p class="muted">Total a pagar</p>
    <h1 class="amount">${priceText(price)}</h1>
    <dl>
      <dt>Vendedor</dt>
      <dd>Orvik Live</dd>
      <dt>Compra</dt>
      <dd>${Number(totalDiamonds).toLocaleString('pt-BR')} diamantes</dd>
      <dt>Forma de pagamento</dt>
      <dd>${method}</dd>
      <dt>Pedido</dt>
      <dd>${id.slice(0, 8)}</dd>
      <dt>Pague até</dt>
      <dd>${due}</dd>
    </dl>
    <form method="post">
      <button class="main" name="decision" value="pay">Pagar ${priceText(price)}</button>
      <button name="decision" value="refuse">Recusar pagamento</button>
      <button name="decision" value="expire">Deixar o pedido expirar</button>
    </form>`;
}

/**
 * Must not be given a pending order: `results` has no entry for it, so the destructuring would
 * throw.
 */
function result({ status, price, totalDiamonds }: Order): Html {
  const { title, text } = results[status as keyof typeof results];
  return html`${brand}
    <h1>${title}</h1>
    <p>${text}</p>
    <p class="muted">${Number(totalDiamonds).toLocaleString('pt-BR')} diamantes · ${priceText(price)}</p>`;
}

/**
 * Scales by the currency's own number of decimals: 1990 with exponent 2 becomes 19.9 and is shown
 * with two decimals, while exponent 0 leaves the amount whole.
 */
export function priceText({ amountMinor, currency, currencyExponent }: Price): string {
  const amount = Number(amountMinor) / 10 ** currencyExponent;
  return amount.toLocaleString('pt-BR', { style: 'currency', currency, minimumFractionDigits: currencyExponent });
}
