/*
 * Tests how `AgencyHub` turns the backend's answers into its standing, error and loading state.
 * Each test starts with a new hub and a fake backend that knows an approved application and an
 * active membership; the dashboard is left for the test to define. Registering a route again
 * changes the answer for later requests, which is how the tests let the server's state move on
 * between two loads.
 */
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { renderSnackBars } from '../testing/snack_bars.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { AgencyHub } from './agency_hub.ts';

/**
 * The slash in the id makes the tests notice if it isn't encoded in a path: `m/1` has to be sent
 * as `m%2F1`.
 */
const membership = { id: 'm/1', version: 4, status: 'active', agency: { name: 'Farol', code: '123456' }, reason: '' };

const application = { status: 'approved', kind: 'new', name: 'Farol', version: 2 };

let backend: FakeBackend;
let hub: AgencyHub;
/**
 * The membership handler reads this at each request, so a test can change the server's answer by
 * assigning it.
 */
let current: JsonMap | null;
beforeEach(() => {
  current = membership;
  backend = new FakeBackend()
    .on('GET', '/agency/applications/me', () => ({ application }))
    .on('GET', '/agency/membership', () => ({ current, history: [] }));
  hub = new AgencyHub(backend.api());
});

test('an owner without an authenticator sees no team and no error; any other refusal is an error', async () => {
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

test("after leaving, a stale response doesn't bring the agency back", async () => {
  backend.on('GET', '/agency/dashboard', () => ({}));
  await hub.load();
  const late = Promise.withResolvers<JsonMap>();
  backend.on('GET', '/agency/membership', () => late.promise);
  const refresh = hub.load({ quiet: true });
  // The first request came from the load above. The second one must be under way before leaving,
  // or it would get the new answer instead of the late one.
  await expect.poll(() => backend.sent('GET', '/agency/membership').length).toBe(2);

  backend.on('GET', '/agency/membership', () => ({ current: null, history: [{ ...membership, status: 'left' }] }));
  backend.on('POST', '/agency/membership/m%2F1/end', () => ({}));
  await hub.endMembership();
  // The old membership arrives only now, after the hub has left. Awaiting the refresh gives the
  // hub the chance to apply it wrongly.
  late.resolve({ current: membership, history: [] });
  await refresh;
  expect(backend.sent('POST', '/agency/membership/m%2F1/end')[0]!.body).toEqual({ version: 4 });
  expect(hub).toMatchObject({
    busy: false,
    loading: false,
    standing: { current: undefined, history: [{ status: 'left' }] },
  });
});

test('leaving counts as failed only if the membership still exists; an application without a name is an error', async () => {
  backend.on('GET', '/agency/dashboard', () => ({}));
  await hub.load();
  // Both cases look the same to the hub, a lost connection. With `true` the server has ended the
  // membership before the answer is lost, with `false` nothing has happened, so only asking again
  // can tell them apart.
  const end = (arrives: boolean) => () => {
    if (arrives) current = null;
    throw backend.offline();
  };
  renderSnackBars();
  backend.on('POST', '/agency/membership/:id/end', end(true));
  await hub.endMembership();
  // Snack bars appear one after another, so this one would have to wait for an error message.
  showSnackBar('Nada antes');
  await expect.element(page.getByText('Nada antes')).toBeVisible();
  // Brings the membership back, and the load lets the hub know of it before it tries to leave
  // again.
  current = membership;
  await hub.load();
  backend.on('POST', '/agency/membership/:id/end', end(false));
  await hub.endMembership();
  // Allows more time, because the earlier snack bar may have to go first.
  await expect.element(page.getByText('Confira sua conexão'), { timeout: 3000 }).toBeVisible();

  backend.on('GET', '/agency/applications/me', () => ({ application: { status: 'pending', kind: 'new' } }));
  await hub.load();
  expect(hub.error).toBe('Não foi possível consultar sua solicitação.');
});
