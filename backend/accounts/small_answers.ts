import { randomUUID } from 'node:crypto';
import { ApiError, textOf } from '../http.ts';
import type { Service } from '../service.ts';

interface PushDevice {
  personId: string;
  bindingId: string;
  bindingGeneration: number;
}

/** Agencies, rankings and pushes: the true answers of a service in which they are not in use yet. */
export function smallAnswers(service: Service): void {
  const { router } = service;

  router.on('GET', '/agency/applications/me', () => ({ application: null }));
  router.on('POST', '/agency/applications', () => {
    throw new ApiError(503, 'AGENCY_UNAVAILABLE', 'As solicitações de agência ainda não estão abertas.');
  });
  router.on('POST', '/agency/portal-access', () => {
    throw new ApiError(403, 'AGENCY_REQUIRED', 'Sua conta ainda não faz parte de uma agência.');
  });

  const rankings = { normalEnabled: false };
  router.open('GET', '/rankings/availability', () => ({ ...rankings }));
  service.dev.on('POST', '/dev/rankings', 'opens or closes the rankings: {normalEnabled}', ({ body }) => {
    rankings.normalEnabled = body.normalEnabled === true;
    return { ...rankings };
  });

  const devices = new Map<string, PushDevice>();
  router.open('GET', '/push/options', () => ({
    enabled: false,
    android: { enabled: false, ready: false },
    calls: { android: { enabled: false } },
  }));
  router.on('POST', '/push/devices', ({ person, body }) => {
    const installation = textOf(body, 'installationId', {
      max: 100,
      refusal: 'Não foi possível reconhecer este aparelho.',
    });
    const known = devices.get(installation);
    const bindingGeneration = (known?.bindingGeneration ?? 0) + (known?.personId === person.id ? 0 : 1);
    const device = { personId: person.id, bindingId: known?.bindingId ?? randomUUID(), bindingGeneration };
    devices.set(installation, device);
    return { bindingId: device.bindingId, bindingGeneration };
  });
  router.on('DELETE', '/push/devices/:installation', ({ person, params }) => {
    if (devices.get(params.installation!)?.personId === person.id) devices.delete(params.installation!);
    return {};
  });
  service.onDeparture((personId) => {
    for (const [installation, device] of devices) if (device.personId === personId) devices.delete(installation);
    return undefined;
  });
}
