import { livesOf } from '../lives/feature.ts';
import type { Service } from '../service.ts';
import { type Total, Totals } from './totals.ts';

const hour = 60 * 60_000;
/** This month and the last, which may still have to be paid. */
const remembered = 63 * 24 * hour;

export interface GivenDiamonds {
  at: number;
  giverId: string;
  receiverId: string;
  diamonds: bigint;
  /** By somebody of the sample lives: they give anew after a restart. */
  invented?: boolean;
}

const all = new WeakMap<Service, GiftHistory>();

export function giftHistoryOf(service: Service): GiftHistory {
  return all.get(service)!;
}

/** Remembers all gifts of lives for the rankings. */
export function giftHistory(service: Service): void {
  const history = new GiftHistory();
  const { clock } = service;
  all.set(service, history);
  livesOf(service).onGift(({ room, person, gift, invented }) =>
    history.add({
      at: clock.now(),
      giverId: person.id,
      receiverId: room.host.id,
      diamonds: BigInt(gift.diamonds) * BigInt(gift.quantity),
      invented,
    }),
  );
  clock.every(hour, () => history.forgetBefore(clock.now() - remembered));
  service.keep('gift-history', history);
}

/**
 * Who gave how much to whom in the lives of the last two months. Gifts of one hour are counted together: every ranking begins
 * and ends with a full hour.
 */
export class GiftHistory {
  private readonly hours = new Map<number, Map<string, GivenDiamonds>>();

  add(gift: GivenDiamonds): void {
    const start = Math.floor(gift.at / hour) * hour;
    const sums = this.hours.get(start) ?? new Map<string, GivenDiamonds>();
    this.hours.set(start, sums);
    const name = `${gift.giverId} ${gift.receiverId} ${gift.invented === true}`;
    const known = sums.get(name);
    const at = Math.max(gift.at, known?.at ?? 0);
    sums.set(name, { ...gift, at, diamonds: gift.diamonds + (known?.diamonds ?? 0n) });
  }

  /** What people received from `start` until before `end`, most first. */
  received(start: number, end: number): Total[] {
    return this.totals(start, end, ({ receiverId }) => receiverId);
  }

  /** What people gave, in the same way. */
  given(start: number, end: number): Total[] {
    return this.totals(start, end, ({ giverId }) => giverId);
  }

  forgetBefore(time: number): void {
    for (const at of this.hours.keys()) if (at < time) this.hours.delete(at);
  }

  read() {
    return [...this.hours.values()]
      .flatMap((sums) => [...sums.values()])
      .filter(({ invented }) => !invented)
      .map((sum) => ({ ...sum, diamonds: `${sum.diamonds}` }));
  }

  restore(kept: ReturnType<GiftHistory['read']>): void {
    for (const sum of kept) this.add({ ...sum, diamonds: BigInt(sum.diamonds) });
  }

  private totals(start: number, end: number, who: (sum: GivenDiamonds) => string): Total[] {
    const totals = new Totals();
    for (const [hourStart, sums] of this.hours) {
      if (hourStart < start || hourStart >= end) continue;
      for (const sum of sums.values()) totals.add(who(sum), sum.diamonds, sum.at);
    }
    return totals.ranked;
  }
}
