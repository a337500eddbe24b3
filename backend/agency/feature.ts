import type { Service } from '../service.ts';
import { Agencies } from './agencies.ts';
import { Applications } from './applications.ts';
import { memberships } from './memberships.ts';
import { portal } from './portal.ts';
import { presentations } from './presentations.ts';
import { sampleAgencies } from './sample_agencies.ts';

/** Agencies: founding one, joining one, and the web portal of those who run one. */
export function agency(service: Service): void {
  const agencies = new Agencies(service);
  new Applications(service, agencies);
  memberships(service, agencies);
  presentations(service, agencies);
  portal(service, agencies);
  sampleAgencies(service, agencies);
}
