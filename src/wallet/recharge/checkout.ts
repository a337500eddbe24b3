const isLoopback = (host: string) => host === 'localhost' || host === '[::1]' || /^127(\.\d+){3}$/.test(host);

/**
 * The gateway's page, where its address can be trusted with a payment: over an encrypted connection. The local back-end
 * has its page on this very machine, and only there.
 */
export function checkoutAddress(text: string, appHost = location.hostname): string | undefined {
  const url = URL.canParse(text) ? new URL(text) : undefined;
  const isLocal = url?.protocol === 'http:' && isLoopback(url.hostname) && isLoopback(appHost);
  return url?.protocol === 'https:' || isLocal ? url!.href : undefined;
}

/** Opens it beside the app, which goes on waiting for the payment; tells whether the browser let it. */
export function openCheckout(address: string): boolean {
  // With "noopener" the browser never says whether a window was opened.
  const opened = window.open(address, '_blank');
  if (opened) opened.opener = null;
  return opened !== null;
}
