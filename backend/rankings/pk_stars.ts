import { minute } from '../../contract/durations.ts';
import { timeText } from '../clock.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { Battles } from '../lives/battles/battles.ts';
import { rivals } from '../lives/battles/sample_battles.ts';
import { Lives } from '../lives/lives.ts';
import type { Service } from '../service.ts';
import { weekly } from './periods.ts';
import { chance } from './sample_gifts.ts';

const roundLength = 180 * minute;
const pointsForWin = 10;
/** How long the result is pending after the end of a round. */
const settlingTime = 2 * minute;
const shownPast = 5;
/** After this long without a battle, for example because the back-end was down, victories are invented for the gap. */
const maxPause = 15 * minute;
const imaginedEvery = 12 * minute;

const rules = phrase(
  'O evento acontece de segunda a domingo, em rodadas de 3 horas. A cada rodada, os participantes são reunidos em confrontos de dois. Cada vitória em um PK encerrado durante a rodada vale 10 pontos, seja quem for o oponente do PK. Quem somar mais pontos vence o confronto; com pontos iguais, há empate.',
);

/** The “Estrelas de PK” contest: hosts are paired for three hours, and collect victories in their own battles. */
export function setUpPkStars(service: Service): void {
  const { clock, people, router } = service;
  const contestants = service
    .get(Lives)
    .running()
    .flatMap(({ id, host }) => (rivals.flat().includes(id) ? [host.id] : []));
  /** By start of the round and user id. */
  let wins = new Map<string, number>();
  /** Victories are complete up to this timestamp. */
  let countedUntil = 0;

  const roundOf = (time: number) => {
    const first = weekly.startOf(time);
    return first + Math.floor((time - first) / roundLength) * roundLength;
  };
  function win(time: number, personId: string): void {
    const name = `${roundOf(time)} ${personId}`;
    wins.set(name, (wins.get(name) ?? 0) + 1);
  }

  function catchUp(): void {
    const now = clock.now();
    const start = weekly.startOf(now);
    if (countedUntil < start) wins = new Map();
    // The gap is also filled when a new round has started, so that the result of the last one is complete.
    if (now - countedUntil < maxPause && roundOf(now) === roundOf(countedUntil)) return;
    const next = Math.ceil(Math.max(countedUntil, start) / imaginedEvery);
    for (let moment = next; moment * imaginedEvery < now; moment++) {
      for (const [index, personId] of contestants.entries()) {
        if (chance(moment * contestants.length + index) < 0.5) win(moment * imaginedEvery, personId);
      }
    }
    countedUntil = now;
  }

  service.get(Battles).finished.subscribe(({ winner }) => {
    catchUp();
    countedUntil = clock.now();
    if (winner && contestants.includes(winner.host.id)) win(countedUntil, winner.host.id);
  });

  function sideOf(start: number, personId: string) {
    const person = people.find(personId);
    return {
      displayName: person?.displayName ?? phrase('Conta excluída'),
      avatarUrl: person?.avatarUrl ?? null,
      points: (wins.get(`${start} ${personId}`) ?? 0) * pointsForWin,
      excluded: !person,
    };
  }
  type Side = ReturnType<typeof sideOf>;

  function roundView(start: number) {
    const now = clock.now();
    const end = start + roundLength;
    const phase = now < start ? 'scheduled' : now < end ? 'active' : now < end + settlingTime ? 'settling' : 'finished';
    const seed = start / roundLength;
    const drawn = contestants
      .map((id, index) => ({ id, lot: chance(seed * contestants.length + index) }))
      .sort((one, other) => one.lot - other.lot);
    const matches = Array.from({ length: drawn.length / 2 }, (_, index) => {
      const [left, right] = drawn.slice(index * 2, index * 2 + 2).map(({ id }) => sideOf(start, id)) as [Side, Side];
      return { id: `${start}-${index}`, left, right, result: phase === 'finished' ? resultOf(left, right) : null };
    });
    return { phase, startAt: timeText(start), endAt: timeText(end), matches };
  }

  /** The current round first, then the next one, then earlier ones. The first three hours of the week have no round. */
  function rounds() {
    const current = roundOf(clock.now());
    const first = weekly.startOf(current) + roundLength;
    if (current < first) return [];
    const past = Array.from({ length: shownPast }, (_, index) => current - (index + 1) * roundLength);
    return [current, current + roundLength, ...past]
      .filter((start) => start >= first && start < weekly.endOf(weekly.startOf(current)))
      .map(roundView);
  }

  /** This week's event. None without contestants, as in a published service. */
  function events() {
    if (!contestants.some((id) => people.find(id))) return [];
    catchUp();
    const start = weekly.startOf(clock.now());
    const id = `e57e11a5-0000-4000-8000-${(start / minute).toString(16).padStart(12, '0')}`;
    return [{ id, rules, phase: 'active', startAt: timeText(start), endAt: timeText(weekly.endOf(start)) }];
  }

  router.on('GET', '/pk-stars/active', () => ({ events: events(), serverTime: clock.iso() }));
  router.on('GET', '/pk-stars/:id', ({ params }) => {
    const running = events().find(({ id }) => id === params.id);
    if (!running) throw new ApiError(404, 'PK_STARS_NOT_FOUND', 'Este evento já terminou.');
    return { event: { ...running, rounds: rounds() }, serverTime: clock.iso() };
  });

  service.persist('pk stars', {
    read: () => ({ wins: [...wins], countedUntil }),
    restore: (kept) => {
      wins = new Map(kept.wins);
      countedUntil = kept.countedUntil;
    },
  });
}

function resultOf(left: { points: number; excluded: boolean }, right: typeof left): string {
  if (left.excluded || right.excluded)
    return left.excluded && right.excluded ? 'void' : left.excluded ? 'right' : 'left';
  if (left.points === right.points) return 'tie';
  return left.points > right.points ? 'left' : 'right';
}
