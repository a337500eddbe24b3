import type { Service } from '../service.ts';
import { setUpAppStorePurchases } from './app_store_purchases.ts';
import { setUpCheckoutPage } from './checkout_page.ts';
import { addPayoutRoutes } from './payout_routes.ts';
import { Payouts } from './payouts.ts';
import { PayAccess } from './recharge_portal_access.ts';
import { setUpRechargePortal } from './recharge_portal_page.ts';
import { addRechargeRoutes } from './recharge_routes.ts';
import { Recharges } from './recharges.ts';
import { createSampleWallets } from './sample_wallets.ts';
import { setUpStatement } from './statement.ts';
import { addWalletRoutes } from './wallet_routes.ts';

/** Sets up balances, recharges and payouts. */
export function setUpMoney(service: Service): void {
  addWalletRoutes(service);
  setUpStatement(service);
  const recharges = new Recharges(service);
  const shop = addRechargeRoutes(service, recharges);
  setUpCheckoutPage(service.pages, recharges);
  setUpRechargePortal(service, new PayAccess(service), recharges, shop);
  setUpAppStorePurchases(service);
  const payouts = service.provide(new Payouts(service));
  addPayoutRoutes(service, payouts);
  createSampleWallets(service, recharges, payouts);
}
