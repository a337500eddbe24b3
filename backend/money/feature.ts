/*
 * Sets up the money features on one service. A single `Recharges` object is passed to recharging,
 * both pages and the sample wallets, and a single `Payouts` object to withdrawing and the sample
 * wallets, so that they work on the same records.
 */
import type { Service } from '../service.ts';
import { checkoutPage } from './checkout_page.ts';
import { PayAccess } from './pay_access.ts';
import { Payouts } from './payouts.ts';
import { portalPage } from './portal_page.ts';
import { Recharges } from './recharges.ts';
import { recharging } from './recharging.ts';
import { sampleWallets } from './sample_wallets.ts';
import { statement } from './statement.ts';
import { storeBilling } from './store_billing.ts';
import { wallet } from './wallet.ts';
import { withdrawing } from './withdrawing.ts';

/** Everything that people pay, own and are paid. */
export function money(service: Service): void {
  wallet(service);
  statement(service);
  const recharges = new Recharges(service);
  const till = recharging(service, recharges);
  checkoutPage(service.pages, recharges);
  // Needs the till that `recharging` returns, so it can't move above that call.
  portalPage(service, new PayAccess(service), recharges, till);
  storeBilling(service);
  const payouts = new Payouts(service);
  withdrawing(service, payouts);
  sampleWallets(service, recharges, payouts);
}
