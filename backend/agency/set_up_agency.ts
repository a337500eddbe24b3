/*
 * Builds the parts of the agency feature around one shared `Agencies` object and registers their
 * routes. The agenda, invitations and support in `work` serve both the member's page and the
 * sample data, so the samples appear there.
 */
import type { Service } from '../service.ts';
import { Agencies } from './agencies.ts';
import { setUpAgencyPortal } from './agency_portal_page.ts';
import { Agenda } from './agenda.ts';
import { Applications } from './applications.ts';
import { Invitations } from './invitations.ts';
import { setUpJoining } from './joining.ts';
import { MemberSupport } from './member_support.ts';
import { setUpMyWork } from './my_work.ts';
import { setUpPresentations } from './presentations.ts';
import { createSampleAgencies } from './sample_agencies.ts';
import { createSampleWork } from './sample_work.ts';

/** Sets up agencies: applications, memberships, the members' work and the owners' web portal. */
export function setUpAgency(service: Service): void {
  const agencies = service.provide(new Agencies(service));
  const applications = new Applications(service, agencies);
  setUpJoining(service, agencies);
  setUpPresentations(service, agencies);
  setUpAgencyPortal(service, agencies);
  const work = {
    agenda: new Agenda(service, agencies),
    invitations: new Invitations(service, agencies),
    support: new MemberSupport(service, agencies),
  };
  setUpMyWork(service, agencies, work);
  // The order matters: the sample work looks up agencies and a membership that the sample agencies
  // have to create first.
  createSampleAgencies(service, agencies, applications);
  createSampleWork(service, agencies, work);
}
