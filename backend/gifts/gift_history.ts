import { hour } from '../../contract/durations.ts';
import { Battles } from '../lives/battles/battles.ts';
import { Lives } from '../lives/lives.ts';
import { type Total, Totals } from '../rankings/totals.ts';
import type { RecordFormat } from '../restart/persisted_state.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';

/** This month and the last one, whose prizes may not be paid yet. */
const remembered = 63 * 24 * hour;

interface GivenDiamonds {
  at: number;
  giverId: string;
  receiverId: string;
  diamonds: bigint;
  /** From a simulated viewer of a sample live. Not saved, because new ones are generated after a restart. */
  invented?: boolean;
  /** Given while the receiver's live was in a battle. */
  inBattle?: boolean;
}

type SavedSum = Omit<GivenDiamonds, 'diamonds'> & { diamonds: string };

/** Records all gifts in lives for the rankings. */
export function setUpGiftHistory(service: Service): void {
  const history = service.provide(new GiftHistory());
  const { clock } = service;
  service.get(Lives).giftSent.subscribe(({ room, person, gift, invented }) =>
    history.add({
      at: clock.now(),
      giverId: person.id,
      receiverId: room.host.id,
      diamonds: BigInt(gift.diamonds) * BigInt(gift.quantity),
      invented,
      inBattle: service.get(Battles).isFighting(room),
    }),
  );
  clock.every(hour, () => history.forgetBefore(clock.now() - remembered));
  service.persistRecords('gift history', history.sums, history.form);
}

/**
 * Who gave how much to whom in lives during the last two months. Totals are per hour, because rankings start and end on
 * the hour.
 */
export class GiftHistory {
  /** Keyed by hour, giver, receiver and occasion. */
  readonly sums = new Records<GivenDiamonds>();
  private readonly byHour = new Map<number, Map<string, GivenDiamonds>>();
  readonly form: RecordFormat<GivenDiamonds, SavedSum> = {
    write: (sum) => (sum.invented ? undefined : { ...sum, diamonds: `${sum.diamonds}` }),
    restore: (kept) => {
      for (const sum of kept.values()) this.add({ ...sum, diamonds: BigInt(sum.diamonds) });
    },
  };

  add(gift: GivenDiamonds): void {
    const start = Math.floor(gift.at / hour) * hour;
    const name = `${start} ${gift.giverId} ${gift.receiverId} ${gift.invented === true}${gift.inBattle ? ' battle' : ''}`;
    const known = this.sums.get(name);
    const at = Math.max(gift.at, known?.at ?? 0);
    const sum = { ...gift, at, diamonds: gift.diamonds + (known?.diamonds ?? 0n) };
    this.sums.set(name, sum);
    this.byHour.set(start, (this.byHour.get(start) ?? new Map()).set(name, sum));
  }

  /** What each user received from `start` until before `end`, highest first. */
  received(start: number, end: number): Total[] {
    return this.totals(start, end, ({ receiverId }) => receiverId);
  }

  /** Like `received`, but only during battles. */
  receivedInBattles(start: number, end: number): Total[] {
    return this.totals(start, end, ({ receiverId, inBattle }) => (inBattle ? receiverId : undefined));
  }

  /** What these users received together, each from a time of their own. The hour that contains it doesn't count. */
  receivedSince(times: ReadonlyMap<string, number>): bigint {
    let received = 0n;
    for (const [hourStart, sums] of this.byHour) {
      for (const { receiverId, diamonds } of sums.values()) {
        if (hourStart >= (times.get(receiverId) ?? Number.POSITIVE_INFINITY)) received += diamonds;
      }
    }
    return received;
  }

  /** What each user gave, highest first. */
  given(start: number, end: number): Total[] {
    return this.totals(start, end, ({ giverId }) => giverId);
  }

  forgetBefore(time: number): void {
    for (const [start, sums] of this.byHour) {
      if (start >= time) continue;
      for (const name of sums.keys()) this.sums.delete(name);
      this.byHour.delete(start);
    }
  }

  private totals(start: number, end: number, who: (sum: GivenDiamonds) => string | undefined): Total[] {
    const totals = new Totals();
    for (const [hourStart, sums] of this.byHour) {
      if (hourStart < start || hourStart >= end) continue;
      for (const sum of sums.values()) {
        const personId = who(sum);
        if (personId !== undefined) totals.add(personId, sum.diamonds, sum.at);
      }
    }
    return totals.ranked;
  }
}
