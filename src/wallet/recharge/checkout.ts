const isLoopback = (host: string) => host === 'localhost' || host === '[::1]' || /^127(\.\d+){3}$/.test(host);

/**
 * Returns the address of the gateway's payment page if it uses HTTPS. HTTP is only accepted for the local back-end,
 * when the app itself runs on this machine.
 */
export function checkoutAddress(text: string, appHost = location.hostname): string | undefined {
  const url = URL.canParse(text) ? new URL(text) : undefined;
  const isLocal = url?.protocol === 'http:' && isLoopback(url.hostname) && isLoopback(appHost);
  return url?.protocol === 'https:' || isLocal ? url!.href : undefined;
}

/**
 * Opens the payment page in a new tab, while the app polls for the payment. Returns whether the browser allowed the
 * tab.
 */
export function openCheckout(address: string): boolean {
  // With "noopener", `window.open` returns null even if a tab was opened.
  const opened = window.open(address, '_blank');
  if (opened) opened.opener = null;
  return opened !== null;
}
