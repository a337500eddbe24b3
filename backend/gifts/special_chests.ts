import { randomInt, randomUUID } from 'node:crypto';
import { timeText } from '../clock.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { Lives } from '../lives/lives.ts';
import type { Room } from '../lives/room.ts';
import type { Service } from '../service.ts';
import { gifts } from './gift_catalog.ts';

const waitsFor = 90_000;
const staysOpen = 60_000;
const maxWinners = 10;
const maxPrize = 100;

interface Chest {
  id: string;
  room: Room;
  /** The picture of the gift that brought the chest. */
  thumbnailUrl: string | null;
  startsAt: number;
  opensAt: number;
  expiresAt: number;
  /** What each winner gets. Undefined until the chest opens. */
  prizes?: Map<string, number>;
  /** Winners who have received their prize. */
  paid: Set<string>;
}

/** A special gift brings a free chest to its live. Other lives show a promotion until the chest opens. */
export function setUpSpecialChests(service: Service): void {
  const { clock, wallets, router } = service;
  const lives = service.get(Lives);
  /** By live: the first chest is shown, the others wait until it expires. */
  const queues = new Map<Room, Chest[]>();

  function add(room: Room, thumbnailUrl: string | null): void {
    const queue = queues.get(room) ?? [];
    const startsAt = Math.max(clock.now(), queue.at(-1)?.expiresAt ?? 0);
    const opensAt = startsAt + waitsFor;
    const expiresAt = opensAt + staysOpen;
    enqueue({ id: randomUUID(), room, thumbnailUrl, startsAt, opensAt, expiresAt, paid: new Set() });
  }

  function enqueue(chest: Chest): void {
    const { room, opensAt, expiresAt } = chest;
    queues.set(room, [...(queues.get(room) ?? []), chest]);
    clock.after(opensAt - clock.now(), () => {
      chest.prizes ??= draw(room);
    });
    clock.after(expiresAt - clock.now(), () => remove(chest));
  }

  function remove({ room, id }: Chest): void {
    const left = queues.get(room)?.filter((chest) => chest.id !== id) ?? [];
    if (left.length > 0) queues.set(room, left);
    else queues.delete(room);
  }

  function take(chest: Chest | undefined, personId: string) {
    if (!chest) return { outcome: 'expired' };
    if (!chest.prizes) throw new ApiError(409, 'CHEST_NOT_OPEN', 'Este baú ainda não abriu.');
    const diamonds = chest.prizes.get(personId);
    if (diamonds === undefined) return { outcome: 'not_selected' };
    // Opening the chest again, perhaps on another device, returns the same result without paying again.
    if (!chest.paid.has(personId)) {
      chest.paid.add(personId);
      wallets.diamonds.change(personId, BigInt(diamonds), phrase('Baú especial'));
    }
    return { outcome: 'won', diamonds };
  }

  lives.giftSent.subscribe(({ room, gift }) => {
    const sent = gifts.find(({ id }) => id === gift.id);
    if (!sent?.special.chest) return;
    for (let count = 0; count < gift.quantity; count++) add(room, sent.thumbnailUrl);
  });
  lives.ended.subscribe((room) => queues.delete(room));

  // Chests of sample lives aren't saved, because those lives aren't either.
  service.persist('special chests', {
    read: () => [...queues.values()].flat().flatMap((chest) => (chest.room.crowd ? [] : [toSavedChest(chest)])),
    restore: (kept) => {
      for (const { roomId, prizes, paid, ...chest } of kept) {
        const room = lives.findUnfinished(roomId);
        if (room) enqueue({ ...chest, room, prizes: prizes && new Map(prizes), paid: new Set(paid) });
      }
    },
  });

  router.on('GET', '/lives/:id/special-chests', ({ params }) => {
    const [chest, ...waiting] = queues.get(lives.get(params.id!)) ?? [];
    return { chest: chest ? chestView(chest) : null, queuedCount: waiting.length, serverTime: clock.iso() };
  });

  router.on('POST', '/lives/:id/special-chests/:chestId/claim', async ({ params, person, body }) => {
    const room = lives.get(params.id!);
    const result = await service.runPaidOnce(person.id, body.idempotencyKey, ['open chest', params.chestId], () =>
      take(
        queues.get(room)?.find(({ id }) => id === params.chestId),
        person.id,
      ),
    );
    return { ...result, serverTime: clock.iso() };
  });

  router.on('GET', '/lives/:id/special-gift-promotions', ({ params }) => {
    const now = clock.now();
    const elsewhere = [...queues.values()].map(([first]) => first!).filter(({ room }) => room.id !== params.id);
    const newest = elsewhere.filter(({ opensAt }) => opensAt > now).sort((a, b) => b.startsAt - a.startsAt)[0];
    return { promotion: newest ? promotionView(newest) : null, serverTime: clock.iso() };
  });
}

/** Everybody in the live takes part, including simulated viewers. */
function draw({ viewers, crowd }: Room): Map<string, number> {
  const present = [...viewers, ...(crowd?.people ?? [])].map(({ id }) => ({ id, lot: randomInt(2 ** 32) }));
  const winners = present.sort((a, b) => a.lot - b.lot).slice(0, maxWinners);
  return new Map(winners.map(({ id }) => [id, drawPrize()]));
}

/**
 * From 1 to `maxPrize`, but less than 5 on average. All winners can be accounts of the user who paid for the chest, who
 * would otherwise win back half of the gift's price.
 */
export const drawPrize = (): number => Math.floor(maxPrize / randomInt(1, maxPrize + 1));

function toSavedChest({ room, prizes, paid, ...chest }: Chest) {
  return { ...chest, roomId: room.id, prizes: prizes && [...prizes], paid: [...paid] };
}

function chestView({ id, startsAt, opensAt, expiresAt, prizes }: Chest) {
  return {
    id,
    status: prizes ? 'open' : 'waiting',
    startsAt: timeText(startsAt),
    opensAt: timeText(opensAt),
    expiresAt: timeText(expiresAt),
  };
}

function promotionView({ id, room, thumbnailUrl, startsAt, opensAt }: Chest) {
  return {
    id,
    liveId: room.id,
    title: room.details.title,
    thumbnailUrl,
    startsAt: timeText(startsAt),
    expiresAt: timeText(opensAt),
  };
}
