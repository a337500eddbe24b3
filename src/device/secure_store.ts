import { deviceChannel } from './device_channel.ts';

/** Keeps texts that others must not read: tokens, choices, purchases under way. */
export interface SecureStore {
  read(key: string): Promise<string | undefined>;
  write(key: string, value: string): Promise<void>;
  delete(key: string): Promise<void>;
}

const channel = deviceChannel('orvik/secure_store');

/** The device's store: the native app's, or the browser's encrypted one. */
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
