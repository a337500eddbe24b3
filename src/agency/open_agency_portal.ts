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
  try {
    const { ticket } = await api.request('POST', '/agency/portal-access');
    if (typeof ticket !== 'string' || ticket === '') throw new TypeError('ticket must be text');
    // With "noopener" the browser never says whether a window was opened.
    const opened = window.open(agencyPortalAddress(OrvikConfig.agencyPortal, ticket, area), '_blank');
    if (!opened) throw new Error('The browser opened no window');
    opened.opener = null;
  } catch {
    if (asker.isActive) showSnackBar(tr('Não foi possível abrir o portal da agência. Tente novamente.'));
  }
}
