import { OrvikConfig } from '../config.ts';
import type { OrvikApi } from '../data/api.ts';
import { tr } from '../i18n/locale.ts';
import type { StackRoute } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';

/** The portal's address for one visit; the ticket stands in the fragment, which is never sent to a server. */
export function agencyPortalAddress(portal: URL, ticket: string, area?: string): URL {
  const address = new URL(portal);
  if (area !== undefined) address.searchParams.set('area', area);
  address.hash = `ticket=${encodeURIComponent(ticket)}`;
  return address;
}

/** Opens the agencies' web site, already signed in. Never fails: a failure is said on the page that asked. */
export async function openAgencyPortal(api: OrvikApi, asker: StackRoute, area?: string): Promise<void> {
  // At once: a few seconds after the tap the browser would open no window any more.
  const portal = window.open('', '_blank');
  try {
    if (!portal) throw new Error('The browser opened no window');
    const { ticket } = await api.request('POST', '/agency/portal-access');
    if (typeof ticket !== 'string' || ticket === '') throw new TypeError('ticket must be text');
    portal.opener = null;
    portal.location.replace(agencyPortalAddress(OrvikConfig.agencyPortal, ticket, area));
  } catch {
    portal?.close();
    if (asker.isActive) showSnackBar(tr('Não foi possível abrir o portal da agência. Tente novamente.'));
  }
}
