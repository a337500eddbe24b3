import { accessDevice } from './access_device.ts';
import { browserSecureStore } from './encrypted_store.ts';

/** The browser's implementation of a device channel, by method. */
export type BrowserChannel = Record<string, (args: Record<string, unknown>) => unknown>;

/** Channels that every start uses are part of the first bundle. The others are imported on their first call. */
export const browserChannels: Record<string, (() => BrowserChannel | Promise<BrowserChannel>) | undefined> = {
  'orvik/access_device': () => accessDevice,
  'orvik/live_music': async () => (await import('./live_music.ts')).liveMusic,
  'orvik/live_screen': async () => (await import('./live_screen.ts')).liveScreen,
  'orvik/screen_capture': async () => (await import('./screen_capture.ts')).screenCapture,
  'orvik/secure_store': () => browserSecureStore,
};
