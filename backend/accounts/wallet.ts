import { personNamed } from '../dev.ts';
import type { Service } from '../service.ts';

/** The reference value that the wallet shows: one OrvikCoin is a cent. */
const coinsPerDollar = 100n;

export function wallet(service: Service): void {
  const { diamonds, coins } = service.wallets;

  service.router.on('GET', '/wallet', ({ person }) => ({
    wallet: {
      balance: diamonds.text(diamonds.balance(person.id)),
      coins: {
        balance: coins.text(coins.balance(person.id)),
        referenceCurrency: 'USD',
        referenceAmount: coins.text(coins.balance(person.id) / coinsPerDollar),
      },
    },
    entries: diamonds.entries(person.id),
    coinEntries: coins.entries(person.id),
  }));

  service.dev.on('POST', '/dev/diamonds', 'adds diamonds or takes some away: {person, amount}', ({ body }) => {
    const balance = diamonds.change(
      personNamed(service, body.person).id,
      BigInt(String(body.amount)),
      'Ajuste de teste',
    );
    return { balance: `${balance}` };
  });
}
