import { beforeEach, expect, test } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { AgencyHub } from './agency_hub.ts';

const membership = { id: 'm/1', version: 4, status: 'active', agency: { name: 'Farol', code: '123456' }, reason: '' };

let backend: FakeBackend;
let hub: AgencyHub;
let current: JsonMap | null;
beforeEach(() => {
  current = membership;
  backend = new FakeBackend()
    .on('GET', '/agency/applications/me', () => ({ application: { status: 'approved', name: 'Farol', version: 2 } }))
    .on('GET', '/agency/membership', () => ({ current, history: [] }));
  hub = new AgencyHub(backend.api());
});

test('an owner without an authenticator sees no team, and no failure; any other refusal is one', async () => {
  backend.on('GET', '/agency/dashboard', () => {
    throw backend.refuse(403, 'MFA_REQUIRED', 'Confirme');
  });
  await hub.load();
  expect(hub).toMatchObject({ error: undefined, loading: false, standing: { agency: undefined } });
  backend.on('GET', '/agency/dashboard', () => {
    throw backend.refuse(403, 'AGENCY_REQUIRED', 'Sua conta não administra uma agência.');
  });
  await hub.load();
  expect(hub.error).toBe('Sua conta não administra uma agência.');
});

test('after leaving, an answer from before does not bring the agency back', async () => {
  backend.on('GET', '/agency/dashboard', () => ({}));
  await hub.load();
  const late = Promise.withResolvers<JsonMap>();
  backend.on('GET', '/agency/membership', () => late.promise);
  const refresh = hub.load({ quiet: true });
  await expect.poll(() => backend.sent('GET', '/agency/membership').length).toBe(2);

  backend.on('GET', '/agency/membership', () => ({ current: null, history: [{ ...membership, status: 'left' }] }));
  backend.on('POST', '/agency/membership/m%2F1/end', () => ({}));
  await hub.endMembership();
  late.resolve({ current: membership, history: [] });
  await refresh;
  expect(backend.sent('POST', '/agency/membership/m%2F1/end')[0]!.body).toEqual({ version: 4 });
  expect(hub).toMatchObject({
    busy: false,
    loading: false,
    standing: { current: undefined, history: [{ status: 'left' }] },
  });
});
