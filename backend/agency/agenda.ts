import { randomUUID } from 'node:crypto';
import { day, hour } from '../../contract/durations.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { type Agencies, type Membership, requireVersion } from './agencies.ts';
import { teamOf, timeToWelcome } from './coaches_and_goals.ts';

/** 19:00 in São Paulo, as UTC. */
const evening = 22 * hour;

type Status = 'pending' | 'accepted' | 'declined' | 'completed' | 'cancelled';

interface Appointment {
  id: string;
  membershipId: string;
  /** Index in `topics`. */
  topic: number;
  startsAt: number;
  status: Status;
  version: number;
  changedAt: number;
}

/** The topics that a coach proposes, one after another. */
const topics = [
  [
    phrase('Conversa de boas-vindas'),
    phrase('Quinze minutos por chamada de voz. Conte o que você já faz e o que quer experimentar.'),
  ],
  [
    phrase('Assistir juntos a uma live sua'),
    phrase('Escolha uma live recente. Vamos anotar o que funcionou e uma coisa para mudar.'),
  ],
  [phrase('Plano do próximo mês'), phrase('Traga os dias e horários em que você consegue aparecer sempre.')],
] as const;
/** After two declined or missed appointments, the coach moves on to the next topic. */
const maxProposalsPerTopic = 2;

/** The answers that each status allows. */
const answers: Partial<Record<Status, unknown[]>> = { pending: ['accepted', 'declined'], accepted: ['completed'] };

/** The appointments that coaches propose to members, and the members' answers. */
export class Agenda {
  private readonly all = new Records<Appointment>();
  /** Cancels the coach's next proposal, by membership id. */
  private readonly cancelProposals = new Map<string, () => void>();

  constructor(
    private readonly service: Service,
    private readonly agencies: Agencies,
  ) {
    service.router.on('POST', '/agency/agenda/:id/respond', ({ person, params, body }) => {
      const appointment = this.all.get(params.id!);
      const membership = appointment && agencies.memberships.get(appointment.membershipId);
      if (!appointment || membership?.personId !== person.id || membership.status !== 'active') {
        throw new ApiError(404, 'AGENDA_ITEM_NOT_FOUND', 'Não encontramos este compromisso.');
      }
      requireVersion(appointment, body.version);
      if (!this.mayAnswer(membership) || !answers[this.statusOf(appointment)]?.includes(body.status)) {
        throw new ApiError(409, 'AGENDA_ITEM_CLOSED', 'Este compromisso não pode mais ser alterado.');
      }
      this.answer(appointment, body.status as Status);
      return {};
    });

    agencies.membershipChanged.subscribe((membership) => this.scheduleProposal(membership));
    service.persistRecords('agency agenda', this.all);
    service.onAccountDeletion(() => {
      // `Agencies` has already deleted the memberships that end with the account.
      for (const { id, membershipId } of this.all.values()) {
        if (!agencies.memberships.has(membershipId)) this.all.delete(id);
      }
    });
  }

  /** The member's appointments, newest first. */
  viewOf(membership: Membership) {
    const can_respond = this.mayAnswer(membership);
    return this.of(membership.id).map((appointment) => ({
      id: appointment.id,
      title: topics[appointment.topic]![0],
      details: topics[appointment.topic]![1],
      starts_at: new Date(appointment.startsAt).toISOString(),
      status: this.statusOf(appointment),
      can_respond,
      version: appointment.version,
    }));
  }

  propose(membership: Membership, topic: number): Appointment {
    const { clock } = this.service;
    // Each appointment is on a later evening than the one before, so sorting by `startsAt` gives their order.
    const days = Math.floor(clock.now() / day) + 1 + this.of(membership.id).length;
    const startsAt = days * day + evening;
    const changedAt = clock.now();
    const id = randomUUID();
    const appointment: Appointment = {
      id,
      membershipId: membership.id,
      topic,
      startsAt,
      status: 'pending',
      version: 1,
      changedAt,
    };
    this.all.set(id, appointment);
    return appointment;
  }

  answer(appointment: Appointment, status: Status): void {
    const changedAt = this.service.clock.now();
    Object.assign(appointment, { status, changedAt, version: appointment.version + 1 });
    this.all.touch(appointment.id);
    this.scheduleProposal(this.agencies.memberships.get(appointment.membershipId)!);
  }

  /** Newest first. */
  private of(membershipId: string): Appointment[] {
    return [...this.all.values()]
      .filter((appointment) => appointment.membershipId === membershipId)
      .sort((a, b) => b.startsAt - a.startsAt);
  }

  /** An appointment that wasn't answered in time counts as cancelled. */
  private statusOf({ status, startsAt }: Appointment): Status {
    return status === 'pending' && startsAt <= this.service.clock.now() ? 'cancelled' : status;
  }

  private mayAnswer({ agencyId }: Membership): boolean {
    return !this.agencies.get(agencyId).suspended;
  }

  /** Schedules the coach's next proposal after a member has joined or answered, or has let an appointment pass. */
  private scheduleProposal(membership: Membership): void {
    const { id, status } = membership;
    this.cancelProposals.get(id)?.();
    this.cancelProposals.delete(id);
    if (status !== 'active') {
      for (const appointment of this.of(id)) this.all.delete(appointment.id);
      return;
    }
    const next = this.nextFor(membership);
    if (!next) return;
    const { clock } = this.service;
    const wait = Math.max(0, next.due - clock.now());
    this.cancelProposals.set(
      id,
      clock.after(wait, () => this.proposeNext(membership)),
    );
  }

  private proposeNext(membership: Membership): void {
    if (this.agencies.memberships.get(membership.id) !== membership) return;
    // Checked again, because after a restart memberships are restored before their appointments.
    const next = this.nextFor(membership);
    if (next && next.due <= this.service.clock.now()) {
      this.propose(membership, next.topic);
      this.service.notifications.add(membership.personId, {
        type: 'agency_agenda',
        title: phrase('Sua agência propôs um horário'),
        body: topics[next.topic]![0],
        data: { appPath: '/agencia/jornada', section: 'agenda' },
      });
    }
    this.scheduleProposal(membership);
  }

  /** The coach's next topic and when it is due. Undefined while an appointment is accepted, or after the last topic. */
  private nextFor({ id, agencyId, joinedAt = 0 }: Membership): { topic: number; due: number } | undefined {
    if (!teamOf(this.agencies.get(agencyId))) return undefined;
    const all = this.of(id);
    const [newest] = all;
    if (!newest) return { topic: 0, due: joinedAt + timeToWelcome };
    if (newest.status === 'accepted') return undefined;
    const tries = all.filter(({ topic }) => topic === newest.topic).length;
    const topic = newest.status === 'completed' || tries >= maxProposalsPerTopic ? newest.topic + 1 : newest.topic;
    if (topic === topics.length) return undefined;
    return { topic, due: newest.status === 'pending' ? newest.startsAt : newest.changedAt + timeToWelcome };
  }
}
