import { randomUUID } from 'node:crypto';
import { day } from '../../contract/durations.ts';
import { gifts } from '../gifts/gift_catalog.ts';
import { receivedGift, sentGift } from '../gifts/gift_statement_texts.ts';
import { earnedPerDiamond } from '../gifts/giving.ts';
import { phrase } from '../i18n/phrases.ts';
import type { Person } from '../people/people.ts';
import { sampleCount, sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';
import type { Payouts } from './payouts.ts';
import { marketOf, offersIn } from './recharge_prices.ts';
import type { Recharges } from './recharges.ts';

const weeks = 14;
const orvik = 1_000_000n;
const given = [
  ['heart', 1],
  ['ball', 1],
  ['microphone', 1],
  ['coffee', 2],
] as const;

interface Event {
  daysAgo: number;
  happen(): void;
}

/** Creates a history for the sample people. It runs through the normal code while the clock is moved back. */
export function createSampleWallets(service: Service, recharges: Recharges, payouts: Payouts): void {
  const { diamonds, coins } = service.wallets;
  const offers = offersIn(marketOf('BR', 'BRL')!, 'web', 1);
  const events: Event[] = [];
  const after = (daysAgo: number, happen: () => void) => events.push({ daysAgo, happen });

  function buy(person: Person, total: number, method: string) {
    const offer = offers.find(({ totalDiamonds }) => totalDiamonds === `${total}`)!;
    const option = offer.paymentOptions!.find(({ paymentMethod }) => paymentMethod === method)!;
    return recharges.open(person, randomUUID(), { ...offer, packageId: offer.id, ...option });
  }

  function give({ id }: Person, giftId: string, quantity: number) {
    const { name, diamonds: price } = gifts.find((gift) => gift.id === giftId)!;
    diamonds.change(id, -BigInt(price) * BigInt(quantity), sentGift(name, quantity));
  }

  function receive({ id }: Person, giftId: string, quantity: number) {
    const { name, diamonds: price } = gifts.find((gift) => gift.id === giftId)!;
    const earned = BigInt(price) * BigInt(quantity) * earnedPerDiamond;
    coins.change(id, earned, receivedGift(name, quantity), { kind: 'earnings' });
  }

  const [ana, ...others] = Array.from({ length: sampleCount }, (_, index) => service.people.get(sampleId(index)));
  for (const person of others) {
    after(20, () => buy(person, 1400, 'card'));
    after(19.9, () => buy(person, 730, 'pix'));
    after(19.8, () => give(person, 'spark', 26));
  }
  for (const { id } of [ana!, ...others]) payouts.allow(id, { canWithdraw: true });

  livePast(ana!);
  events.sort((a, b) => b.daysAgo - a.daysAgo);
  const { clock } = service;
  let moment = 0;
  for (const { daysAgo, happen } of events) {
    clock.shift(-daysAgo * day - moment);
    moment = -daysAgo * day;
    happen();
  }
  clock.shift(-moment);

  function livePast(person: Person): void {
    const { id } = person;
    const recipient = { name: person.displayName, key: 'ana@orvik.test' };
    const convert = (amount: bigint) => payouts.convert(id, randomUUID(), amount * orvik);
    const withdraw = (cents: bigint) =>
      payouts.withdraw(id, randomUUID(), { cents, method: 'pix', recipient, revision: 1 });

    for (let week = 0; week < weeks; week += 1) {
      const start = 97 - week * 7;
      for (const [index, [giftId, quantity]] of given.entries()) {
        after(start - index * 1.37, () => give(person, giftId, quantity));
      }
      after(start - 0.8, () => receive(person, 'bear', 2));
      after(start - 2.9, () => receive(person, 'bear', 1));
    }
    after(98, () => buy(person, 15_200, 'pix'));
    after(80, () => buy(person, 1400, 'card'));
    after(66, () => recharges.settle(buy(person, 7460, 'boleto'), 'expired'));
    after(65.9, () => buy(person, 1400, 'pix'));
    after(50, () => diamonds.change(id, 250n, phrase('Recompensa de festival')));
    after(41, () =>
      recharges.settle(buy(person, 730, 'pix'), 'declined', phrase('O banco não autorizou o pagamento.')),
    );
    after(40.9, () => buy(person, 1400, 'pix'));
    after(35, () => recharges.chargeBack(buy(person, 315, 'card')));
    after(22, () => diamonds.change(id, 25n, phrase('Baú especial')));
    after(9, () => buy(person, 730, 'card'));
    after(1, () => buy(person, 730, 'pix'));
    after(0.07, () => give(person, 'bear', 5));

    after(60, () => convert(1000n));
    after(59, () => withdraw(1000n));
    after(30, () => convert(500n));
    after(29, () => {
      withdraw(400n);
      const open = payouts.newestUnderReview(id);
      if (open) payouts.decide(open, 'rejected', phrase('O nome do titular não corresponde à chave Pix.'));
    });
    after(2, () => receive(person, 'bear', 1));
  }
}
