import type { Service } from '../service.ts';
import type { Agencies, Membership } from './agencies.ts';
import type { Agenda } from './agenda.ts';
import { teamOf } from './coaches_and_goals.ts';
import { goalsOf, performanceOf, progressOf } from './goal_progress.ts';
import type { Invitations } from './invitations.ts';
import type { MemberSupport } from './member_support.ts';

/** What members work on with their agency. */
export interface MemberWork {
  agenda: Agenda;
  invitations: Invitations;
  support: MemberSupport;
}

/** The route for everything that the agency page shows a streamer. */
export function setUpMyWork(service: Service, agencies: Agencies, { agenda, invitations, support }: MemberWork): void {
  service.router.on('GET', '/agency/my-work', ({ person }) => {
    const membership = agencies.activeOf(person.id);
    const owned = agencies.ownedBy(person.id);
    return {
      // The agency whose portal the user can open.
      access: owned ? { name: owned.name } : null,
      // A member can't accept another agency's invitation.
      invitations: membership ? [] : invitations.viewFor(person.id),
      ...(membership ? workOf(membership) : { membership: null }),
      agenda: membership ? agenda.viewOf(membership) : [],
      tickets: support.viewFor(person.id),
    };
  });

  function workOf(membership: Membership) {
    const agency = agencies.get(membership.agencyId);
    const team = teamOf(agency);
    const performance = performanceOf(service, membership);
    const goals = team ? goalsOf(service, membership, team) : [];
    // The coach may have deleted their account.
    const coach = team && service.people.find(team.coachId);
    return {
      membership: { name: agency.name, agency_id: agency.id },
      performance,
      coach: coach ? { display_name: coach.displayName } : null,
      progress: goals[0] ? progressOf(goals[0], performance) : null,
      goals,
    };
  }
}
