import { randomUUID } from 'node:crypto';
import { minute } from '../../../contract/durations.ts';
import { Chats } from '../../chat/chats.ts';
import { timeText } from '../../clock.ts';
import { Emitter } from '../../emitter.ts';
import { ApiError } from '../../http/router.ts';
import { AttemptLimiter } from '../../limits/attempt_limiter.ts';
import type { Lives } from '../lives.ts';
import type { Room } from '../room.ts';

/** Two lives side by side. The challenger has sent the invitation. */
interface Pair {
  id: string;
  challenger: Room;
  opponent: Room;
}

/** Two lives that stay together between rounds, until one leaves. */
export type Duo = Pair;

export interface Battle extends Pair {
  status: 'pending' | 'active' | 'finished' | 'cancelled' | 'declined' | 'expired';
  /** Goes up with every change, so that clients can ignore stale states. */
  revision: number;
  durationSeconds: number;
  challengerScore: bigint;
  opponentScore: bigint;
  invitedAt: number;
  expiresAt: number;
  startedAt?: number;
  endsAt?: number;
  finishedAt?: number;
  /** Undefined for a tie. */
  winner?: Room;
  reason?: string;
}

const timeToAnswer = 30_000;
/** Afterwards, clients no longer receive the result, because it covers the host's video. */
const resultIsShown = 3 * minute;
const tick = 1_000;
const maxInvitations = 12;
const invitationWindow = 2 * minute;

const tooManyInvitations = new ApiError(
  429,
  'PK_INVITATIONS_TOO_FAST',
  'Foram muitos convites em pouco tempo. Aguarde um pouco e tente novamente.',
);
const invitationOver = new ApiError(409, 'PK_INVITATION_OVER', 'Este convite não está mais disponível.');

/** Battles between two lives: invitations, rounds and results. Afterwards, the lives stay together as a duo. */
export class Battles {
  readonly finished = new Emitter<[battle: Battle]>();
  /** The battle or invitation that a live shows. It stays until the next invitation. */
  private readonly latest = new WeakMap<Room, Battle>();
  private readonly duos = new WeakMap<Room, Duo>();
  private readonly invitations: AttemptLimiter;

  constructor(readonly lives: Lives) {
    this.invitations = new AttemptLimiter(lives.service.clock, maxInvitations, invitationWindow, tooManyInvitations);
    lives.giftSent.subscribe(({ room, gift }) => this.score(room, BigInt(gift.diamonds) * BigInt(gift.quantity)));
    lives.ended.subscribe((room) => this.giveUp(room, 'live_ended'));
    lives.userRemoved.subscribe((room, person) => {
      if (this.neighbourOf(room)?.host.id === person.id) this.giveUp(room, 'host_removed');
    });
    lives.service.clock.every(tick, () => {
      for (const room of lives.running()) this.leaveBlocked(room);
    });
  }

  /** Ends what a host shares with another one whom they have blocked meanwhile. */
  private leaveBlocked(room: Room): void {
    const other = this.neighbourOf(room);
    const { blocks } = this.lives.service.get(Chats);
    if (other && blocks.has(room.host.id, other.host.id)) this.giveUp(room, 'host_removed');
  }

  battleOf(room: Room): Battle | undefined {
    return this.latest.get(room);
  }

  duoOf(room: Room): Duo | undefined {
    return this.duos.get(room);
  }

  /** The other live of the duo. */
  partnerOf(room: Room): Room | undefined {
    const duo = this.duos.get(room);
    return duo && otherOf(duo, room);
  }

  isFighting(room: Room): boolean {
    return this.latest.get(room)?.status === 'active';
  }

  /** Latest first. */
  running(): Battle[] {
    const shown = this.lives.running().flatMap((room) => this.latest.get(room) ?? []);
    return [...new Set(shown)]
      .filter(({ status }) => status === 'active')
      .sort((one, other) => other.startedAt! - one.startedAt!);
  }

  /** The lives that a host can invite now. In a duo, that is only the partner. */
  candidates(room: Room): Room[] {
    return this.lives
      .running()
      .filter((other) => this.mayMeet(room, other))
      .sort((one, other) => other.startedAt! - one.startedAt!);
  }

  invite(room: Room, target: Room, durationSeconds: number): Battle {
    const battle = this.latest.get(room);
    // The other host has already sent the same invitation, so the battle starts.
    if (battle?.status === 'pending' && battle.challenger === target && battle.durationSeconds === durationSeconds) {
      return this.begin(battle);
    }
    if (this.isBusy(room)) {
      throw new ApiError(409, 'PK_UNDER_WAY', 'Você já tem um convite ou uma batalha em andamento.');
    }
    if (!this.mayMeet(room, target)) {
      throw new ApiError(409, 'PK_OPPONENT_UNAVAILABLE', 'Este criador não está disponível para um PK agora.');
    }
    this.invitations.count(room.host.id);
    const invitedAt = this.now();
    const invitation: Battle = {
      id: randomUUID(),
      status: 'pending',
      revision: 1,
      durationSeconds,
      challenger: room,
      opponent: target,
      challengerScore: 0n,
      opponentScore: 0n,
      invitedAt,
      expiresAt: invitedAt + timeToAnswer,
    };
    this.show(invitation);
    this.sendState(invitation);
    return invitation;
  }

  /** Answers an invitation. Repeating the same answer has no effect. */
  respond(room: Room, battleId: string, accept: boolean): void {
    const battle = this.latest.get(room);
    if (battle?.id !== battleId || battle.opponent !== room) throw invitationOver;
    if (battle.status === (accept ? 'active' : 'declined')) return;
    if (battle.status !== 'pending') throw invitationOver;
    if (accept) this.begin(battle);
    else this.close(battle, { status: 'declined' });
  }

  cancel(room: Room, battleId: string): void {
    const battle = this.latest.get(room);
    if (battle?.id !== battleId || battle.challenger !== room) throw invitationOver;
    if (battle.status === 'active') {
      throw new ApiError(409, 'PK_ROUND_RUNNING', 'A rodada continua até o tempo terminar.');
    }
    if (battle.status === 'pending') this.close(battle, { status: 'cancelled' });
  }

  leave(room: Room, duoId: string): void {
    const duo = this.duos.get(room);
    if (duo?.id !== duoId) return;
    if (this.isFighting(room)) {
      throw new ApiError(409, 'PK_ROUND_RUNNING', 'Aguarde a rodada terminar para sair da dupla.');
    }
    this.giveUp(room, 'duo_left');
  }

  /**
   * The battle and duo of a live, as its clients receive them. Skips battles against deleted accounts, and battles and
   * invitations that ended some minutes ago.
   */
  stateOf(room: Room) {
    const battle = this.latest.get(room);
    const duo = this.duos.get(room);
    const isShown =
      battle &&
      (battle.status === 'active' || this.now() - (battle.finishedAt ?? battle.expiresAt) < resultIsShown) &&
      this.lives.service.people.find(otherOf(battle, room).host.id);
    return { pk: isShown ? battleView(battle) : null, duo: duo ? { ...pairView(duo), status: 'active' } : null };
  }

  setDuo(duo: Duo): void {
    for (const room of [duo.challenger, duo.opponent]) this.duos.set(room, duo);
  }

  /** Makes both lives show the battle, and schedules its end. */
  show(battle: Battle): void {
    for (const room of [battle.challenger, battle.opponent]) this.latest.set(room, battle);
    this.awaitEnd(battle);
  }

  private now(): number {
    return this.lives.service.clock.now();
  }

  private isBusy(room: Room): boolean {
    const battle = this.latest.get(room);
    return battle?.status === 'pending' || battle?.status === 'active';
  }

  private mayMeet(room: Room, other: Room): boolean {
    const isOnAir = ({ status, details, crowd, publisher }: Room) =>
      status === 'live' && details.source !== 'audio' && (crowd ?? publisher) !== undefined;
    const partner = this.partnerOf(room);
    return (
      room.host !== other.host &&
      isOnAir(other) &&
      isOnAir(room) &&
      !this.isBusy(other) &&
      (partner ? partner === other : !this.duos.has(other)) &&
      !other.moderation.refusalOf(room.host.id) &&
      !room.moderation.refusalOf(other.host.id) &&
      !this.lives.service.get(Chats).blocks.between(room.host.id, other.host.id)
    );
  }

  /** The live with which this one shares a duo, a round or an invitation. */
  private neighbourOf(room: Room): Room | undefined {
    return this.partnerOf(room) ?? (this.isBusy(room) ? otherOf(this.latest.get(room)!, room) : undefined);
  }

  private begin(battle: Battle): Battle {
    const startedAt = this.now();
    const endsAt = startedAt + battle.durationSeconds * 1000;
    if (!this.duos.has(battle.challenger)) {
      this.setDuo({ id: randomUUID(), challenger: battle.challenger, opponent: battle.opponent });
    }
    Object.assign(battle, { status: 'active', startedAt, endsAt, revision: battle.revision + 1 });
    this.awaitEnd(battle);
    this.sendState(battle);
    return battle;
  }

  /** Schedules the end of an invitation or a round. */
  private awaitEnd(battle: Battle): void {
    const { status } = battle;
    if (status !== 'pending' && status !== 'active') return;
    const end = status === 'pending' ? battle.expiresAt : battle.endsAt!;
    this.lives.service.clock.after(end - this.now(), () => {
      if (battle.status !== status) return;
      if (status === 'pending') this.close(battle, { status: 'expired' });
      else this.finish(battle, leaderOf(battle));
    });
  }

  private score(room: Room, diamonds: bigint): void {
    const battle = this.latest.get(room);
    if (battle?.status !== 'active') return;
    battle[battle.challenger === room ? 'challengerScore' : 'opponentScore'] += diamonds;
    battle.revision += 1;
    this.sendState(battle);
  }

  /**
   * If a live ends during a round, it loses, whatever the score. Otherwise a host who is ahead could end the round
   * early.
   */
  private giveUp(room: Room, reason: string): void {
    const battle = this.latest.get(room);
    const duo = this.duos.get(room);
    if (duo) for (const each of [duo.challenger, duo.opponent]) this.duos.delete(each);
    if (battle?.status === 'active') this.finish(battle, otherOf(battle, room), reason);
    else if (battle?.status === 'pending') this.close(battle, { status: 'cancelled', reason });
    else if (duo) this.sendState(duo);
  }

  private finish(battle: Battle, winner: Room | undefined, reason?: string): void {
    this.close(battle, { status: 'finished', winner, reason, finishedAt: this.now() });
    this.finished.emit(battle);
  }

  private close(battle: Battle, end: Pick<Battle, 'status' | 'winner' | 'reason' | 'finishedAt'>): void {
    Object.assign(battle, end, { revision: battle.revision + 1 });
    this.sendState(battle);
  }

  private sendState({ challenger, opponent }: Pair): void {
    const serverTime = this.lives.service.clock.iso();
    for (const room of [challenger, opponent]) {
      this.lives.broadcast(room, { type: 'pk', serverTime, ...this.stateOf(room) });
    }
  }
}

export function otherOf({ challenger, opponent }: Pair, room: Room): Room {
  return challenger === room ? opponent : challenger;
}

function leaderOf({ challenger, opponent, challengerScore, opponentScore }: Battle): Room | undefined {
  if (challengerScore === opponentScore) return undefined;
  return challengerScore > opponentScore ? challenger : opponent;
}

function pairView({ id, challenger, opponent }: Pair) {
  return { id, challenger: challenger.view(), opponent: opponent.view() };
}

export function battleView(battle: Battle) {
  const { status, winner } = battle;
  return {
    ...pairView(battle),
    status,
    revision: `${battle.revision}`,
    durationSeconds: battle.durationSeconds,
    challengerScore: `${battle.challengerScore}`,
    opponentScore: `${battle.opponentScore}`,
    invitedAt: timeText(battle.invitedAt),
    expiresAt: timeText(battle.expiresAt),
    startedAt: timeText(battle.startedAt),
    endsAt: timeText(battle.endsAt),
    finishedAt: timeText(battle.finishedAt),
    winnerRoomId: winner?.id ?? null,
    isTie: status === 'finished' && !winner,
    reason: battle.reason ?? null,
  };
}
