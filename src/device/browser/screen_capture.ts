import type { BrowserChannel } from './browser_channels.ts';

/**
 * A browser shows by itself that the screen is shared, and lets the person stop it. Only a native app has more to do:
 * its notification, and a service that keeps the capture alive.
 */
export const screenCapture: BrowserChannel = {
  start() {},
  attach() {},
  setMicrophone() {},
  stop() {},
};
