import { isSimulated } from '../chat/sample_replies.ts';
import { gifts } from '../gifts/gift_catalog.ts';
import type { Person } from '../people/people.ts';
import { arrivalLevelOf } from '../svip/membership.ts';
import type { Battles } from './battles/battles.ts';
import { showEntrance } from './entrances_and_looks.ts';
import { giveInLive, showGift } from './gift_sending.ts';
import { addLikes } from './likes.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';
import { greetings, isRudePerson, linesFor, replies, rudeLines } from './sample_audience_lines.ts';

const tick = 1_000;
/** The average seconds between these events while a real user is in the live. */
const pace = { line: 5, likes: 2.5, gift: 50, giftInBattle: 5, arrival: 110, rudeness: 45 };
/** Average seconds between gifts in lives without real viewers, so that rankings change there too. */
const giftsUnseen = 240;
const rememberedLines = 12;

/**
 * Simulates the audience while a real user is in a live: it chats, likes, enters and gives. A few misbehave until they
 * are moderated.
 */
export class Audience {
  private readonly said = new WeakMap<Room, string[]>();

  constructor(
    private readonly lives: Lives,
    private readonly battles: Battles,
  ) {
    const { service } = lives;
    service.clock.every(tick, () => {
      for (const room of lives.running()) if (service.audience) this.act(room);
    });
    lives.joined.subscribe((room, person) => {
      if (room.crowd && person.id !== room.host.id) this.soon(room, () => this.greet(room, person));
    });
  }

  /** Sometimes replies to a real user's message. */
  answer(room: Room): void {
    if (Math.random() < 0.6) this.soon(room, () => this.say(room, pickRandom(replies)));
  }

  private act(room: Room): void {
    const happens = (seconds: number) => Math.random() < 1 / seconds;
    const { kind, rude } = this.speakers(room);
    if (kind.length > 0 && this.battles.isFighting(room) && happens(pace.giftInBattle))
      this.support(room, pickRandom(kind));
    if (room.viewers.length === 0) {
      if (room.crowd && happens(giftsUnseen)) this.give(room, pickRandom(kind), modest);
      return;
    }
    if (rude.length > 0 && happens(pace.rudeness)) {
      this.lives.addMessage(room, { type: 'chat', text: pickRandom(rudeLines), person: pickRandom(rude) });
    }
    if (kind.length === 0) return;
    if (happens(pace.line)) this.say(room, this.freshLine(room));
    if (happens(pace.likes)) addLikes(this.lives, room, 1 + Math.floor(Math.random() * 6));
    // Real hosts only get gifts that were paid for, so nothing is invented for them.
    if (!room.crowd) return;
    if (happens(pace.gift)) this.give(room, pickRandom(kind));
    const members = kind.filter(arrivalLevelOf);
    if (members.length > 0 && happens(pace.arrival)) showEntrance(this.lives, room, pickRandom(members));
  }

  private soon(room: Room, run: () => void): void {
    const { service } = this.lives;
    service.clock.after(1_500 + Math.random() * 3_000, () => {
      if (service.audience && !room.ended && room.viewers.length > 0) run();
    });
  }

  private greet(room: Room, { displayName }: Person): void {
    const [firstName = ''] = displayName.split(' ');
    this.say(
      room,
      pickRandom(greetings).replace('{0}', () => firstName.slice(0, 20)),
    );
  }

  private say(room: Room, text: string): void {
    const { kind } = this.speakers(room);
    if (kind.length > 0) this.lives.addMessage(room, { type: 'chat', text, person: pickRandom(kind) });
  }

  /** The simulated viewers who can talk, without muted, blocked and signed-in ones. */
  private speakers(room: Room) {
    const { service } = this.lives;
    const heard = room.simulatedViewers.filter(
      (person) =>
        !room.moderation.mutedUntil(person.id) && !this.lives.isBlocked(room, person) && isSimulated(service, person),
    );
    return { kind: heard.filter(({ id }) => !isRudePerson(id)), rude: heard.filter(({ id }) => isRudePerson(id)) };
  }

  private freshLine(room: Room): string {
    const recent = this.said.get(room) ?? [];
    const lines = linesFor(room.details, this.battles.isFighting(room));
    const line = pickRandom(lines.filter((candidate) => !recent.includes(candidate)));
    this.said.set(room, [line, ...recent].slice(0, rememberedLines));
    return line;
  }

  /** Sends gifts to both sides of a battle. Only small ones if a real host takes part. */
  private support(room: Room, person: Person): void {
    if (room.crowd) {
      this.give(room, person, this.battles.partnerOf(room)?.crowd ? modest : small, 1);
      return;
    }
    const { id: giftId, revision: giftRevision, diamonds } = cheapRather(small);
    if (this.lives.service.wallets.diamonds.balance(person.id) < BigInt(diamonds)) return;
    giveInLive(this.lives, room, person, { giftId, giftRevision, quantity: 1 });
  }

  private give(room: Room, person: Person, choices = byPrice, quantity = Math.random() < 0.8 ? 1 : 5): void {
    const gift = { ...cheapRather(choices), quantity };
    showGift(this.lives, room, person, gift);
    this.lives.giftSent.emit({ room, person, gift, paid: false, invented: true });
  }
}

/** Picks a random gift. Cheap ones are more likely. */
const cheapRather = (choices: typeof gifts) => choices[Math.floor(Math.random() ** 4 * choices.length)]!;
const byPrice = gifts.toSorted((a, b) => Number(a.diamonds) - Number(b.diamonds));
const modest = byPrice.filter(({ diamonds }) => Number(diamonds) <= 500);
const small = byPrice.filter(({ diamonds }) => Number(diamonds) <= 50);

export function pickRandom<T>(choices: readonly T[]): T {
  return choices[Math.floor(Math.random() * choices.length)]!;
}
