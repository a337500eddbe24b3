// Links are matched as text, because browsers parse unknown schemes differently, and `URL` drops an empty "?".
const plainRoute = /^(?!\/\/)[^:/?#]*(?:[/?#]|$)/;
const appLink = /^orvik:\/\/app(?=\/)/i;
const livePath = /^\/live\/[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;

/**
 * Returns the route for a path or a link. Paths stay as they are. Of the links, only `orvik://app/live/…` opens its
 * live; any other opens the home page.
 */
export function invitationRoute(nameOrLink: string): string {
  if (plainRoute.test(nameOrLink)) return nameOrLink;
  const path = nameOrLink.replace(appLink, '');
  return path.startsWith('/live/') && livePath.test(path.toLowerCase()) ? path : '/';
}

/** Whether to ignore a link that a native app delivers while the app is running. */
export function rejectNativeInvitationRoute(link: string): boolean {
  return !plainRoute.test(link) && invitationRoute(link) === '/';
}
