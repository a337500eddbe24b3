/*
 * Checks that the optional area replaces the portal's own `area` parameter, and that a ticket
 * containing `&` is encoded as `%26` within the fragment.
 */
import { expect, test } from 'vitest';
import { agencyPortalAddress } from './open_agency_portal.ts';

test("the ticket is in the fragment and the portal's own parameters are kept", () => {
  const portal = new URL('https://orvik.test/agency/?lang=pt&area=home');
  expect(agencyPortalAddress(portal, 'abc').href).toBe('https://orvik.test/agency/?lang=pt&area=home#ticket=abc');
  expect(agencyPortalAddress(portal, 'a&b', 'followup').href).toBe(
    'https://orvik.test/agency/?lang=pt&area=followup#ticket=a%26b',
  );
});
