import { deviceChannel } from './device_channel.ts';

/** For texts that others must not read: access tokens, settings, purchases in flight. */
export interface SecureStore {
  read(key: string): Promise<string | undefined>;
  write(key: string, value: string): Promise<void>;
  delete(key: string): Promise<void>;
}

const channel = deviceChannel('orvik/secure_store');

/** The native app's store, or the browser's encrypted one. */
export const secureStore: SecureStore = {
  async read(key) {
    const value = await channel.invoke('read', { key });
    return typeof value === 'string' ? value : undefined;
  },
  async write(key, value) {
    await channel.invoke('write', { key, value });
  },
  async delete(key) {
    await channel.invoke('delete', { key });
  },
};
