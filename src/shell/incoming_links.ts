// Read as text: how the browser's URL class takes an unknown scheme apart differs between versions, and an empty "?"
// vanishes in it.
const plainRoute = /^(?!\/\/)[^:/?#]*(?:[/?#]|$)/;
const appLink = /^orvik:\/\/app(?=\/)/i;
const livePath = /^\/live\/[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/;

/** The route that a pushed name or a delivered link opens: an invitation opens its live, any other link the home page. */
export function invitationRoute(nameOrLink: string): string {
  if (plainRoute.test(nameOrLink)) return nameOrLink;
  const path = nameOrLink.replace(appLink, '');
  return path.startsWith('/live/') && livePath.test(path.toLowerCase()) ? path : '/';
}

/** Whether a link that the device delivers while the app runs is to be ignored. */
export function rejectNativeInvitationRoute(link: string): boolean {
  return !plainRoute.test(link) && invitationRoute(link) === '/';
}
