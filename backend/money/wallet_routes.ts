import { personNamed } from '../dev_hooks/general_hooks.ts';
import type { Service } from '../service.ts';
import type { Movement } from './wallets.ts';

const recentMovements = 50;

/** The user's balances and their latest changes. */
export function addWalletRoutes(service: Service): void {
  const { diamonds, coins, dollars } = service.wallets;

  service.router.on('GET', '/wallet', ({ person }) => {
    const earned = coins.balance(person.id);
    const balance = diamonds.text(diamonds.balance(person.id));
    return {
      balance,
      wallet: {
        balance,
        coins: {
          balance: coins.text(earned),
          referenceCurrency: 'USD',
          // 100 OrvikCoins are a dollar, and dollars have two more decimals, so the amount in the smallest unit is the
          // same.
          referenceAmount: dollars.text(earned),
        },
      },
      entries: recent(diamonds, person.id),
      coinEntries: recent(coins, person.id),
    };
  });

  service.dev.on(
    'POST',
    '/dev/diamonds',
    'adds diamonds or removes them, or freezes them for SVIP plans: {person, amount?, frozen?}',
    ({ body }) => {
      const person = personNamed(service, body.person);
      if (body.amount !== undefined) diamonds.change(person.id, BigInt(String(body.amount)), 'Ajuste de teste');
      if (typeof body.frozen === 'boolean') person.walletFrozen = body.frozen;
      return { balance: `${diamonds.balance(person.id)}` };
    },
  );
}

type CurrencyBalances = Service['wallets']['diamonds'];

function recent(purse: CurrencyBalances, personId: string) {
  return purse
    .changes(personId)
    .slice(0, recentMovements)
    .map(({ amount, after, label, at }: Movement) => ({
      amount: purse.text(amount),
      balanceAfter: purse.text(after!),
      reason: label,
      createdAt: at,
    }));
}
