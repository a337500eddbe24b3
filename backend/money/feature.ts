import type { Service } from '../service.ts';
import { Payouts } from './payouts.ts';
import { Recharges } from './recharges.ts';
import { recharging } from './recharging.ts';
import { sampleWallets } from './sample_wallets.ts';
import { statement } from './statement.ts';
import { wallet } from './wallet.ts';
import { withdrawing } from './withdrawing.ts';

/** Everything that people pay, own and are paid. */
export function money(service: Service): void {
  wallet(service);
  statement(service);
  const recharges = new Recharges(service);
  recharging(service, recharges);
  const payouts = new Payouts(service);
  withdrawing(service, payouts);
  sampleWallets(service, recharges, payouts);
}
