import type { Service } from '../service.ts';
import { Agencies } from './agencies.ts';
import { agencyPortalPage } from './agency_portal_page.ts';
import { Agenda } from './agenda.ts';
import { Applications } from './applications.ts';
import { Invitations } from './invitations.ts';
import { joining } from './joining.ts';
import { MemberSupport } from './member_support.ts';
import { myWork } from './my_work.ts';
import { presentations } from './presentations.ts';
import { sampleAgencies } from './sample_agencies.ts';
import { sampleWork } from './sample_work.ts';

/** Sets up agencies: applications, memberships, the members' work and the owners' web portal. */
export function setUpAgency(service: Service): void {
  const agencies = service.provide(new Agencies(service));
  new Applications(service, agencies);
  joining(service, agencies);
  presentations(service, agencies);
  agencyPortalPage(service, agencies);
  const work = {
    agenda: new Agenda(service, agencies),
    invitations: new Invitations(service, agencies),
    support: new MemberSupport(service, agencies),
  };
  myWork(service, agencies, work);
  sampleAgencies(service, agencies);
  sampleWork(service, agencies, work);
}
