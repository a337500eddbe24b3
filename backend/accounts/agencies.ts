import { ApiError } from '../http.ts';
import type { Service } from '../service.ts';

/** Agencies: the true answers of a service in which they are not in use yet. */
export function agencies(service: Service): void {
  const { router } = service;

  router.on('GET', '/agency/applications/me', () => ({ application: null }));
  router.on('POST', '/agency/applications', () => {
    throw new ApiError(503, 'AGENCY_UNAVAILABLE', 'As solicitações de agência ainda não estão abertas.');
  });
  router.on('POST', '/agency/portal-access', () => {
    throw new ApiError(403, 'AGENCY_REQUIRED', 'Sua conta ainda não faz parte de uma agência.');
  });
}
