import type { Service } from '../service.ts';
import { appStorePurchases } from './app_store_purchases.ts';
import { checkoutPage } from './checkout_page.ts';
import { payoutRoutes } from './payout_routes.ts';
import { Payouts } from './payout_rules.ts';
import { Recharges } from './recharge_orders.ts';
import { PayAccess } from './recharge_portal_access.ts';
import { rechargePortalPage } from './recharge_portal_page.ts';
import { rechargeRoutes } from './recharge_routes.ts';
import { sampleWallets } from './sample_wallets.ts';
import { statement } from './statement.ts';
import { walletRoutes } from './wallet_routes.ts';

/** Sets up balances, recharges and payouts. */
export function setUpMoney(service: Service): void {
  walletRoutes(service);
  statement(service);
  const recharges = new Recharges(service);
  const till = rechargeRoutes(service, recharges);
  checkoutPage(service.pages, recharges);
  rechargePortalPage(service, new PayAccess(service), recharges, till);
  appStorePurchases(service);
  const payouts = service.provide(new Payouts(service));
  payoutRoutes(service, payouts);
  sampleWallets(service, recharges, payouts);
}
