import { accessDevice } from './access_device.ts';
import { browserSecureStore } from './encrypted_store.ts';

/** The methods of one device channel as a plain browser answers them. */
export type BrowserChannel = Record<string, (args: Record<string, unknown>) => unknown>;

/** What is asked at every start lies in the first load; everything else is imported when it is first called. */
export const browserChannels: Record<string, (() => BrowserChannel | Promise<BrowserChannel>) | undefined> = {
  'orvik/access_device': () => accessDevice,
  'orvik/live_music': async () => (await import('./live_music.ts')).liveMusic,
  'orvik/live_screen': async () => (await import('./live_screen.ts')).liveScreen,
  'orvik/screen_capture': async () => (await import('./screen_capture.ts')).screenCapture,
  'orvik/secure_store': () => browserSecureStore,
};
