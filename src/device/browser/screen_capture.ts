import type { BrowserChannel } from './browser_channels.ts';

/**
 * Empty, because browsers show by themselves that the screen is shared. A native app needs a notification and a
 * foreground service.
 */
export const screenCapture: BrowserChannel = {
  start() {},
  attach() {},
  setMicrophone() {},
  stop() {},
};
