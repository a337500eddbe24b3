/*
 * Runs a membership from the request to its end and simulates the decisions of the agency and the
 * administration. Routes for members look up agencies, request membership and leave, while the
 * dashboard route serves owners. `goOnInTime` listens to `membershipChanged` and schedules the
 * next step; that step calls `answer` or `review`, which change the membership through
 * `agencies.change` and notify the member. The dev routes call the same two functions, so a manual
 * change has the same side effects as a simulated one.
 */
import { day, hour } from '../../contract/durations.ts';
import { introductionLength } from '../../contract/text_lengths.ts';
import { personNamed } from '../dev_hooks/general_hooks.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { ApiError } from '../http/router.ts';
import { type Phrase, phrase, type Text } from '../i18n/phrases.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { Payouts } from '../money/payouts.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';
import type { Agencies, Agency, Membership, MembershipStatus, RegistrationStatus } from './agencies.ts';

const timeToAnswer = 20_000;
const timeToForward = 15_000;
const timeToReview = 45_000;
const maxRequestsPerHour = 10;
const maxSearchesPerMinute = 30;

// A membership passes two reviews: the agency's (`status`), then the administration's (`platformStatus`).
const answers: Partial<Record<MembershipStatus, [title: Phrase, reason: Text]>> = {
  active: [phrase('Você entrou na agência'), ''],
  rejected: [phrase('A agência recusou sua entrada'), phrase('Nossa equipe está completa para o seu tipo de live.')],
  removed: [phrase('Seu vínculo com a agência terminou'), phrase('A agência encerrou sua participação.')],
};
/**
 * States without an entry, such as `submitted`, change the membership without notifying the
 * member.
 */
const reviews: Partial<Record<RegistrationStatus, [title: Phrase, reason: Text]>> = {
  approved: [phrase('Seu cadastro de streamer foi aprovado'), ''],
  changes_requested: [
    phrase('Seu cadastro precisa de ajustes'),
    phrase('Grave de novo com mais luz: seu rosto precisa aparecer.'),
  ],
  rejected: [phrase('Seu cadastro de streamer não foi aprovado'), phrase('O vídeo não mostra quem fará as lives.')],
};

/** Finding, joining and leaving an agency, and the owner's view of the team. */
export function setUpJoining(service: Service, agencies: Agencies): void {
  const { router, dev, clock, people, notifications } = service;
  const requests = new AttemptLimiter(clock, maxRequestsPerHour, hour);
  const searches = new AttemptLimiter(clock, maxSearchesPerMinute, 60_000);

  router.on('GET', '/agency/membership', ({ person }) => {
    const current = agencies.currentOf(person.id);
    return { current: current ? view(current) : null, history: agencies.pastOf(person.id).map(view) };
  });
  router.on('GET', '/agency/directory/:code', ({ person, params }) => {
    // Counted before the lookup, so searches for codes that don't exist use up the limit too.
    searches.count(person.id);
    const { name, code, country, description, recruiting, suspended, ownerId } = requireByCode(params.code);
    const ownerName = people.get(ownerId).displayName;
    // A suspended agency is shown as not recruiting, whatever its own setting says.
    return { agency: { name, code, country, ownerName, description, recruiting: recruiting && !suspended } };
  });
  router.on('POST', '/agency/membership', ({ person, body }) => {
    const message = textOf(body, 'message', { ...introductionLength, refusal: 'Apresente-se em 5 a 500 caracteres.' });
    const whatsapp = textOf(body, 'whatsapp', { max: 40, refusal: 'Informe seu WhatsApp com código do país.' });
    const agency = requireByCode(body.code);
    if (!agency.recruiting) {
      throw new ApiError(409, 'AGENCY_NOT_RECRUITING', 'Esta agência não está recebendo novas solicitações.');
    }
    // Counted after the checks above, so a request with a bad text, an unknown code or an agency
    // that isn't recruiting doesn't use up one of the ten per hour.
    requests.count(person.id);
    return { membership: view(agencies.startMembership(person, agency, { status: 'pending', message, whatsapp })) };
  });
  router.on('POST', '/agency/membership/:id/end', ({ person, params, body }) => {
    const membership = agencies.requireMembership(person, params.id!, body.version);
    // Withdrawing a request that is still pending is recorded as cancelled, and ending any other
    // membership as left. Both reasons are emptied because they explained earlier decisions.
    const status = membership.status === 'pending' ? 'cancelled' : 'left';
    agencies.change(membership, { status, reason: '', platformReason: '' });
    service.persistedState.saveNow();
    return {};
  });
  router.on('GET', '/agency/dashboard', ({ person }) => {
    const agency = agencies.requireOwnedBy(person.id);
    // Owning the agency isn't enough for the figures: the owner must also have secured it in the
    // portal.
    if (!agency.isSecured) {
      throw new ApiError(403, 'MFA_SETUP_REQUIRED', 'Confirme seu autenticador no portal da agência.');
    }
    return { agency: { name: agency.name, code: agency.code, status: statusOf(agency) }, metrics: metricsOf(agency) };
  });

  dev.on(
    'POST',
    '/dev/agency-membership',
    'changes a user’s current membership: {person, status?, reason?, platformStatus?, platformReason?}',
    ({ body }) => {
      const membership = agencies.currentOf(personNamed(service, body.person).id);
      if (!membership) throw new ApiError(404, 'AGENCY_MEMBERSHIP_NOT_FOUND', 'This person is in no agency.');
      const { status, reason, platformStatus, platformReason } = body as Partial<Membership>;
      // Both parts may come in one call. The agency's answer is applied first, then the review,
      // each with its own notification.
      if (status) answer(membership, status, reason);
      if (platformStatus) review(membership, platformStatus, platformReason);
      return { membership: view(membership) };
    },
  );
  dev.on('POST', '/dev/agency', 'changes an agency: {code, suspended?, recruiting?, whatsapp?}', ({ body }) => {
    const agency = requireByCode(body.code);
    // Omitted fields keep their current values. The flags are then compared with `true`, so a
    // string such as "true" switches them off.
    const { suspended = agency.suspended, recruiting = agency.recruiting, whatsapp = agency.whatsapp } = body;
    Object.assign(agency, { suspended: suspended === true, recruiting: recruiting === true, whatsapp });
    // The agency was changed in place, so the records have to be told about it separately.
    agencies.byId.touch(agency.id);
    return { agency };
  });

  agencies.membershipChanged.subscribe(goOnInTime);

  /**
   * Schedules the next simulated step: the agency answers, forwards a presentation, and the administration reviews it.
   */
  function goOnInTime(membership: Membership): void {
    const { version, status, platformStatus, hasVideo, message, changedAt } = membership;
    // The wait counts from `changedAt`, not from this call. If the change was 5 seconds ago and
    // the step takes 20, it runs in 15; an overdue step runs without further delay.
    const next = (time: number, run: () => void) =>
      clock.after(Math.max(0, changedAt + time - clock.now()), () => {
        // Drops the step if the membership was replaced or its version has moved on in the
        // meantime, for example because the member left while the agency was still deciding.
        if (agencies.memberships.get(membership.id) === membership && membership.version === version) run();
      });
    // The member's own message steers the simulation: "recusar" leads to a refusal and "ajustar"
    // to a request for changes, in upper or lower case.
    const isRefused = /recusar/i.test(message);
    if (status === 'pending') next(timeToAnswer, () => answer(membership, isRefused ? 'rejected' : 'active'));
    else if (status !== 'active') return;
    else if (platformStatus === 'draft' && hasVideo) next(timeToForward, () => review(membership, 'submitted'));
    else if (platformStatus === 'submitted') {
      next(timeToReview, () =>
        review(membership, isRefused ? 'rejected' : /ajustar/i.test(message) ? 'changes_requested' : 'approved'),
      );
    }
  }

  function answer(membership: Membership, status: MembershipStatus, reason?: Text): void {
    const [title, usual] = answers[status] ?? [];
    // A reason given by the caller wins over the usual one, even if it is empty, because `??`
    // replaces only null and undefined.
    agencies.change(membership, { status, reason: reason ?? usual ?? '' });
    if (title) notify(membership, title, membership.reason);
  }

  function review(membership: Membership, platformStatus: RegistrationStatus, platformReason?: Text): void {
    const [title, usual] = reviews[platformStatus] ?? [];
    // Only a submitted presentation has a due date. Each other outcome sets it to null, so no old
    // date outlives the review.
    const reviewDueAt = platformStatus === 'submitted' ? clock.iso(15 * day) : null;
    agencies.change(membership, { platformStatus, platformReason: platformReason ?? usual ?? '', reviewDueAt });
    // Approval by the administration is what unlocks withdrawals; the agency's acceptance alone
    // doesn't.
    if (platformStatus === 'approved') service.get(Payouts).allow(membership.personId, { canWithdraw: true });
    if (title) notify(membership, title, membership.platformReason);
  }

  function notify({ personId, agencyId }: Membership, title: Phrase, reason: Text): void {
    notifications.add(personId, {
      type: 'agency_membership',
      title,
      body: reason || agencies.get(agencyId).name,
      data: { appPath: '/agencia' },
    });
  }

  // Accepts unchecked values from a request body. They are converted to text, so a missing code
  // ends in the same 404 as a wrong one.
  function requireByCode(code: unknown): Agency {
    const agency = agencies.findByCode(String(code));
    if (agency) return agency;
    throw new ApiError(404, 'AGENCY_NOT_FOUND', 'Não encontramos uma agência com este código.');
  }

  function view(membership: Membership) {
    // Takes the person's id and the internal timestamps out of the response. Any field added to
    // `Membership` is sent to the client unless it is excluded here.
    const { personId: _, agencyId, changedAt: __, joinedAt: ___, ...shown } = membership;
    const agency = agencies.get(agencyId);
    const { name, code, whatsapp } = agency;
    // Only active members see the agency's phone number.
    const contact = membership.status === 'active' ? whatsapp : null;
    return { ...shown, agency: { name, code, whatsapp: contact, status: statusOf(agency) } };
  }

  function metricsOf({ id }: Agency) {
    const team = agencies.membersOf(id);
    // Each member's window starts 30 days ago or when they joined, whichever is later. Someone who
    // joined 10 days ago contributes 10 days of diamonds.
    const since = clock.now() - 30 * day;
    // Members have only agreed to share what they receive after joining.
    const members = new Map(
      team
        .filter(({ status }) => status === 'active')
        .map(({ personId, joinedAt = 0 }) => [personId, Math.max(since, joinedAt)]),
    );
    const diamonds = service.get(GiftHistory).receivedSince(members);
    const pending = team.filter(({ status }) => status === 'pending').length;
    return { members: members.size, pending, diamonds: `${diamonds}` };
  }
}

/**
 * Declared after its users, which works because they call it only when a request arrives, after
 * the module has loaded.
 */
const statusOf = ({ suspended }: Agency) => (suspended ? 'suspended' : 'active');
