import type { Service } from '../service.ts';
import { storeBilling } from './app_store_purchases.ts';
import { checkoutPage } from './checkout_page.ts';
import { withdrawing } from './payout_routes.ts';
import { Payouts } from './payout_rules.ts';
import { Recharges } from './recharge_orders.ts';
import { PayAccess } from './recharge_portal_access.ts';
import { portalPage } from './recharge_portal_page.ts';
import { recharging } from './recharge_routes.ts';
import { sampleWallets } from './sample_wallets.ts';
import { statement } from './statement.ts';
import { wallet } from './wallet_routes.ts';

/** Everything that people pay, own and are paid. */
export function money(service: Service): void {
  wallet(service);
  statement(service);
  const recharges = new Recharges(service);
  const till = recharging(service, recharges);
  checkoutPage(service.pages, recharges);
  portalPage(service, new PayAccess(service), recharges, till);
  storeBilling(service);
  const payouts = new Payouts(service);
  withdrawing(service, payouts);
  sampleWallets(service, recharges, payouts);
}
