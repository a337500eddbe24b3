import { hour } from '../../contract/durations.ts';
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { Lives } from '../lives/lives.ts';
import { sampleId } from '../people/sample_people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { type Festival, festivals, type Level } from './festival_levels.ts';
import { gifts } from './gift_catalog.ts';
import { Giving } from './giving.ts';

/** A user's progress in one round of a festival. */
interface Standing {
  diamonds: bigint;
  claimed: number[];
}

type KeptStanding = Omit<Standing, 'diamonds'> & { diamonds: string };

const nothing: Standing = { diamonds: 0n, claimed: [] };

/** Festivals: users reach levels by spending or buying diamonds, and claim a reward for each level once. */
export function setUpFestivals(service: Service): void {
  const { clock, wallets, router } = service;
  const standings = new Records<Standing>();
  const running = () => festivals(clock.now());
  const nameOf = ({ id }: Festival, personId: string) => `${personId} ${id}`;
  const standingOf = (festival: Festival, personId: string) => standings.get(nameOf(festival, personId)) ?? nothing;

  function count(kind: Festival['kind'], personId: string, diamonds: bigint): void {
    for (const festival of running()) {
      if (festival.kind !== kind) continue;
      const standing = standingOf(festival, personId);
      standings.set(nameOf(festival, personId), { ...standing, diamonds: standing.diamonds + diamonds });
    }
  }

  function find(id: string): Festival {
    const festival = running().find((candidate) => candidate.id === id);
    if (!festival) throw new ApiError(404, 'FESTIVAL_NOT_FOUND', 'Este festival já terminou.');
    return festival;
  }

  /** Returns whether the reward had been claimed before. */
  function takeReward(festival: Festival, { level, target, reward }: Level, personId: string): boolean {
    const standing = standingOf(festival, personId);
    if (standing.claimed.includes(level)) return true;
    if (standing.diamonds < target) {
      throw new ApiError(409, 'FESTIVAL_LEVEL_NOT_REACHED', 'Você ainda não alcançou este nível.');
    }
    standings.set(nameOf(festival, personId), { ...standing, claimed: [...standing.claimed, level] });
    if (reward.diamonds) wallets.diamonds.change(personId, BigInt(reward.diamonds), phrase('Recompensa de festival'));
    if (reward.gift) service.get(Giving).owned.add(personId, reward.gift.id, reward.gift.quantity);
    return false;
  }

  router.on('GET', '/gift-festivals/active', ({ person }) => ({
    events: running().map((festival) => view(festival, standingOf(festival, person.id))),
    serverTime: clock.iso(),
  }));

  router.on('GET', '/gift-festivals/:id', ({ params, person }) => {
    const festival = find(params.id!);
    return { event: view(festival, standingOf(festival, person.id)), serverTime: clock.iso() };
  });

  router.on('POST', '/gift-festivals/:id/levels/:level/claim', async ({ params, person, body }) => {
    const festival = find(params.id!);
    const level = festival.levels.find(({ level }) => `${level}` === params.level);
    if (!level) throw new ApiError(404, 'FESTIVAL_LEVEL_NOT_FOUND', 'Este nível não existe.');
    const alreadyClaimed = await service.runPaidOnce(
      person.id,
      body.idempotencyKey,
      ['festival', festival.id, level.level],
      () => takeReward(festival, level, person.id),
    );
    return { event: view(festival, standingOf(festival, person.id)), alreadyClaimed, serverTime: clock.iso() };
  });

  service.get(Lives).giftSent.subscribe(({ person, gift, paid }) => {
    if (paid) count('gifts', person.id, BigInt(gift.diamonds) * BigInt(gift.quantity));
  });
  wallets.balanceChanged.subscribe((personId, { kind, amount, bonus = '0' }) => {
    if (kind === 'recharge') count('recharge', personId, BigInt(amount) - BigInt(bonus));
  });
  // Rewards can only be claimed until the festival ends.
  clock.every(hour, () => {
    const ids = new Set(running().map(({ id }) => id));
    for (const name of standings.keys()) if (!ids.has(name.split(' ')[1]!)) standings.delete(name);
  });
  // Lets Ana start with a reward that can be claimed.
  count('gifts', sampleId(0), 640n);
  count('recharge', sampleId(0), 300n);

  service.dev.on(
    'POST',
    '/dev/festival',
    'adds progress in a festival: {person, kind: "gifts" or "recharge", diamonds}',
    ({ body }) => {
      count(
        body.kind === 'recharge' ? 'recharge' : 'gifts',
        personNamed(service, body.person).id,
        BigInt(`${body.diamonds}`),
      );
      return {};
    },
  );
  service.persistRecords('festival standings', standings, {
    write: ({ diamonds, claimed }): KeptStanding => ({ diamonds: `${diamonds}`, claimed }),
    restore: (kept) => {
      for (const [name, { diamonds, claimed }] of kept) standings.set(name, { diamonds: BigInt(diamonds), claimed });
    },
  });
  service.onAccountDeletion((personId) => standings.deleteAllOf(personId));
}

function view(festival: Festival, { diamonds, claimed }: Standing) {
  const { levels, ...shown } = festival;
  return {
    ...shown,
    phase: 'active',
    progressDiamonds: `${diamonds}`,
    claimBlocked: false,
    simulated: false,
    levels: levels.map(({ level, target, reward }) => ({
      level,
      targetDiamonds: `${target}`,
      reward: { diamonds: `${reward.diamonds}`, ...giftView(reward.gift) },
      claimed: claimed.includes(level),
      claimable: diamonds >= target && !claimed.includes(level),
    })),
  };
}

function giftView(reward: Level['reward']['gift']) {
  if (!reward) return { giftQuantity: 0 };
  const { name, thumbnailUrl } = gifts.find(({ id }) => id === reward.id)!;
  return { giftId: reward.id, giftQuantity: reward.quantity, gift: { name, thumbnailUrl } };
}
