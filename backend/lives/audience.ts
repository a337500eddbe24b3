import type { Person } from '../people.ts';
import { greetings, linesFor, replies } from './audience_lines.ts';
import { addLikes } from './conversation.ts';
import { gifts } from './gift_catalog.ts';
import { showGift } from './gift_sending.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';

const tick = 1_000;
/** How often, on average, each of these happens while somebody real is in the room; in seconds. */
const pace = { line: 5, likes: 2.5, gift: 50, arrival: 110 };
/** Rankings move also by the lives that nobody real is in. */
const giftsUnseen = 240;
const rememberedLines = 12;

/** Makes sample lives feel alive while a real person is watching: somebody chats, likes, arrives or gives. */
export class Audience {
  private readonly said = new Map<Room, string[]>();
  private readonly lives: Lives;

  constructor(lives: Lives, rooms: Room[]) {
    this.lives = lives;
    const { service } = lives;
    service.clock.every(tick, () => {
      for (const room of rooms) if (service.audience && !room.ended) this.act(room);
    });
    lives.onJoin((room, person) => {
      if (room.crowd && person.id !== room.host.id) this.soon(room, () => this.greet(room, person));
    });
  }

  /** Somebody real has said something. */
  answer(room: Room): void {
    if (room.crowd && Math.random() < 0.6) this.soon(room, () => this.say(room, one(replies)));
  }

  private act(room: Room): void {
    const happens = (seconds: number) => Math.random() < 1 / seconds;
    if (room.viewers.length === 0) {
      // No chests: they are for those who are there.
      if (happens(giftsUnseen)) this.give(room, withoutChest);
      return;
    }
    if (happens(pace.line)) this.say(room, this.freshLine(room));
    if (happens(pace.likes)) addLikes(this.lives, room, 1 + Math.floor(Math.random() * 6));
    if (happens(pace.gift)) this.give(room);
    if (happens(pace.arrival)) {
      const arrivalLevel = 1 + Math.floor(Math.random() * 5);
      this.lives.say(room, { type: 'arrival', text: '', person: someone(room), arrivalLevel });
    }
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
      one(greetings).replace('{0}', () => firstName.slice(0, 20)),
    );
  }

  private say(room: Room, text: string): void {
    this.lives.say(room, { type: 'chat', text, person: someone(room) });
  }

  private freshLine(room: Room): string {
    const recent = this.said.get(room) ?? [];
    const line = one(linesFor(room.details.category).filter((candidate) => !recent.includes(candidate)));
    this.said.set(room, [line, ...recent].slice(0, rememberedLines));
    return line;
  }

  private give(room: Room, choices = byPrice): void {
    const gift = {
      ...choices[Math.floor(Math.random() ** 4 * choices.length)]!,
      quantity: Math.random() < 0.8 ? 1 : 5,
    };
    const person = someone(room);
    showGift(this.lives, room, person, gift);
    this.lives.given({ room, person, gift, paid: false, invented: true });
  }
}

/** The dearer, the rarer. */
const byPrice = gifts.toSorted((a, b) => Number(a.diamonds) - Number(b.diamonds));
const withoutChest = byPrice.filter(({ special }) => !special.chest);

function one<T>(choices: T[]): T {
  return choices[Math.floor(Math.random() * choices.length)]!;
}

function someone(room: Room): Person {
  return one(room.crowd!.people);
}
