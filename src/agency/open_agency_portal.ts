import { OrvikConfig } from '../config.ts';
import type { OrvikApi } from '../data/api.ts';
import { tr } from '../i18n/locale.ts';
import type { StackRoute } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';

/**
 * Returns the portal's address for one visit. The ticket is in the fragment, which browsers don't send to the server.
 */
export function agencyPortalAddress(portal: URL, ticket: string, area?: string): URL {
  const address = new URL(portal);
  if (area !== undefined) address.searchParams.set('area', area);
  address.hash = `ticket=${encodeURIComponent(ticket)}`;
  return address;
}

/** Opens the agency portal with the user signed in. Never rejects. Errors are shown while the calling page is open. */
export async function openAgencyPortal(api: OrvikApi, asker: StackRoute, area?: string): Promise<void> {
  // Opens the window before the request, because browsers block windows that open too long after the tap.
  const portal = window.open('', '_blank');
  const isSameSession = api.watchSession();
  try {
    if (!portal) throw new Error('The browser opened no window');
    const { ticket } = await api.request('POST', '/agency/portal-access');
    if (typeof ticket !== 'string' || ticket === '') throw new TypeError('ticket must be text');
    if (!isSameSession()) throw new Error('The ticket belongs to a previous session');
    portal.opener = null;
    portal.location.replace(agencyPortalAddress(OrvikConfig.agencyPortal, ticket, area));
  } catch {
    portal?.close();
    if (asker.isActive) showSnackBar(tr('Não foi possível abrir o portal da agência. Tente novamente.'));
  }
}
