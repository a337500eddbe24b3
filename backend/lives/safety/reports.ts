import { minute } from '../../../contract/durations.ts';
import { reportReasons } from '../../../contract/request_limits.ts';
import { maxReportLength } from '../../../contract/text_lengths.ts';
import { PublicDemo } from '../../accounts/public_demo.ts';
import { personNamed } from '../../dev_hooks/general_hooks.ts';
import { ApiError } from '../../http/router.ts';
import { phrase } from '../../i18n/phrases.ts';
import type { Person } from '../../people/people.ts';
import { Records } from '../../restart/records.ts';
import { textOf } from '../../written_text.ts';
import type { Lives } from '../lives.ts';
import type { Room } from '../room.ts';
import { isRude } from '../sample_audience_lines.ts';
import { moderate } from './moderation_routes.ts';

const maxReports = 100;
const timeToReview = 2 * minute;
const checkInterval = 10_000;
const muteSeconds = 3600;

/** What a report is about: a live, a message or a user. */
interface Subject {
  subject: 'room' | 'message' | 'person';
  roomId: string;
  personId?: string;
  eventId?: string;
  /** The message's text when it was reported. */
  text?: string;
}

interface Report extends Subject {
  category: string;
  description: string;
  status: 'pending' | 'dismissed' | 'action_taken';
  created_at: string;
}

const ownReport = new ApiError(409, 'REPORT_SELF', 'Você não pode denunciar a si mesmo.');

/** Reports about lives, and their simulated review. */
export function setUpReports(lives: Lives): void {
  const { service } = lives;
  const { router, people, clock, notifications } = service;
  /** By reporter, latest first. */
  const all = new Records<Report[]>();
  const reportsOf = (personId: string) => all.get(personId) ?? [];

  // Also open to removed users, because they may want to report the removal.
  router.on('POST', '/lives/:id/reports', ({ params, person, body }) => {
    const category = reportReasons.find((known) => known === body.category);
    if (!category) throw new ApiError(422, 'INVALID_FIELD', 'Escolha o motivo da denúncia.');
    const refusal = `Use no máximo ${maxReportLength} caracteres para explicar.`;
    const description = textOf(body, 'description', { min: 0, max: maxReportLength, refusal });
    const about = { ...subjectOf(lives.get(params.id!), person, body), category, description };
    // A retry after a lost response must not create a second report.
    const isKnown = reportsOf(person.id).some(
      ({ status, created_at: _, ...earlier }) =>
        status === 'pending' && JSON.stringify(earlier) === JSON.stringify(about),
    );
    if (!isKnown) {
      const report: Report = { ...about, status: 'pending', created_at: clock.iso() };
      all.set(person.id, [report, ...reportsOf(person.id)].slice(0, maxReports));
    }
    return {};
  });

  // Visitors of the public demonstration share the personas, and would read each other's reports.
  const isShared = (person?: Person) => person !== undefined && service.get(PublicDemo).isPersona(person);

  router.on('GET', '/live-reports/mine', ({ person }) => ({
    reports: isShared(person) ? [] : reportsOf(person.id).map(reportView),
    serverTime: clock.iso(),
  }));

  function subjectOf(room: Room, reporter: Person, { eventId, targetId }: Record<string, unknown>): Subject {
    const subject = (): Subject => {
      if (eventId !== undefined) {
        // In a busy live the message may already be deleted. The report counts anyway.
        const line = room.events.lines.find(({ id }) => `${id}` === String(eventId));
        const id = String(eventId).slice(0, 80);
        return { subject: 'message', roomId: room.id, personId: line?.person.id, eventId: id, text: line?.text };
      }
      if (targetId === undefined) return { subject: 'room', roomId: room.id, personId: room.host.id };
      return { subject: 'person', roomId: room.id, personId: people.get(String(targetId)).id };
    };
    const found = subject();
    if (found.personId === reporter.id) throw ownReport;
    return found;
  }

  function settle(reporterId: string, report: Report, status: Report['status']): void {
    report.status = status;
    all.touch(reporterId);
    const isUpheld = status !== 'dismissed';
    const room = lives.findUnfinished(report.roomId);
    const target = people.find(report.personId ?? '');
    if (isUpheld && room && target && target !== room.host) {
      const measure = { action: 'mute', durationSeconds: muteSeconds } as const;
      moderate(lives, room, { ...measure, target, actorName: 'Orvik Live', reason: phrase('Denúncia confirmada.') });
    }
    if (isShared(people.find(reporterId))) return;
    notifications.add(reporterId, {
      type: 'live.report_reviewed',
      title: phrase('Sua denúncia foi analisada'),
      body: isUpheld
        ? phrase('Aplicamos uma medida. Obrigado por cuidar da comunidade.')
        : phrase('Não encontramos nenhuma violação das regras. Obrigado por cuidar da comunidade.'),
      data: { appPath: '/denuncias' },
    });
  }

  clock.every(checkInterval, () => {
    const oldest = clock.now() - timeToReview;
    for (const [reporterId, own] of all) {
      for (const report of own) {
        if (report.status !== 'pending' || Date.parse(report.created_at) > oldest) continue;
        settle(reporterId, report, isRude(report.text) ? 'action_taken' : 'dismissed');
      }
    }
  });
  service.dev.on(
    'POST',
    '/dev/live-reports',
    'reviews a user’s reports about lives: {person, status: "dismissed" or "action_taken"}',
    ({ body }) => {
      const { id } = personNamed(service, body.person);
      const pending = reportsOf(id).filter(({ status }) => status === 'pending');
      for (const report of pending) settle(id, report, body.status === 'dismissed' ? 'dismissed' : 'action_taken');
      return { reviewed: pending.length };
    },
  );
  service.onAccountDeletion((personId) => all.delete(personId));
  service.persistRecords('live reports', all);
}

function reportView({ category, subject, status, created_at }: Report) {
  return { category, subject, status, created_at };
}
