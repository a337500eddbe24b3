import { day, hour } from '../../contract/durations.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { isSentGift } from '../gifts/gift_statement_texts.ts';
import { Lives } from '../lives/lives.ts';
import { sampleCount, sampleId } from '../people/sample_people.ts';
import type { Service } from '../service.ts';

const daysBack = 62;
const hoursLive = 2;
const giversAnHour = 3;

/**
 * Invented gifts between sample people during the last two months, so that no ranking is empty. They are the same at
 * every start.
 */
export function createSampleGifts(service: Service): void {
  const history = service.get(GiftHistory);
  const now = service.clock.now();
  for (const { host, supporters, startedAt = now } of service.get(Lives).running()) {
    for (const [index, [giver, diamonds]] of [...supporters].entries()) {
      const at = startedAt + ((now - startedAt) * (index + 1)) / (supporters.size + 1);
      history.add({ at, giverId: giver.id, receiverId: host.id, diamonds, invented: true, inBattle: index % 2 > 0 });
    }
  }

  // Ana's gifts are taken from her statement.
  const ana = sampleId(0);
  for (const { label, amount, at } of service.wallets.movements(ana)) {
    if (!isSentGift(label)) continue;
    const receiverId = service.get(Lives).running()[0]!.host.id;
    history.add({ at: Date.parse(at), giverId: ana, receiverId, diamonds: -BigInt(amount), invented: true });
  }

  const today = Math.floor(now / day);
  const give = (date: number, host: number, turn: number) => {
    const seed = (date * sampleCount + host) * 100 + turn;
    const at = date * day + (((host * 5 + date * 7) % 24) + Math.floor(turn / giversAnHour)) * hour;
    // Gifts of running lives were added above.
    if (at > now - 2 * hour) return;
    const giver = 1 + ((host + Math.floor(chance(seed) * (sampleCount - 2))) % (sampleCount - 1));
    const popularity = 400 + 5_600 * chance(host) ** 2;
    const generosity = 0.2 + 3.2 * chance(giver + 0.25) ** 3;
    const diamonds = BigInt(Math.round(popularity * generosity * (0.3 + 1.4 * chance(seed + 0.5))));
    const inBattle = chance(seed + 0.75) < 0.4;
    history.add({ at, giverId: sampleId(giver), receiverId: sampleId(host), diamonds, invented: true, inBattle });
  };
  for (let date = today - daysBack; date <= today; date++) {
    // Without Ana, whom new users sign in as.
    for (let host = 1; host < sampleCount; host++) {
      for (let turn = 0; turn < hoursLive * giversAnHour; turn++) give(date, host, turn);
    }
  }
}

/** A pseudo-random number between 0 and 1, the same for the same seed. */
export function chance(seed: number): number {
  const scattered = Math.sin(seed * 12.9898 + 1) * 43_758.5453;
  return scattered - Math.floor(scattered);
}
