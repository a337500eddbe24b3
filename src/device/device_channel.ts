import { type BrowserChannel, browserChannels } from './browser/browser_channels.ts';
import { withTimeout } from './timeout.ts';

/**
 * The object that a native app adds to the page before the app starts. Unlike `postMessage`, which other windows can
 * use too, only the native app and the page's own scripts can access it.
 */
export interface OrvikHost {
  /** Rejects with an error whose `code` is "unimplemented" for methods that the browser should handle. */
  invoke(channel: string, method: string, args: Record<string, unknown>): Promise<unknown>;
  /** Subscribes to the events of a channel. Returns the unsubscribe function. */
  listen?(channel: string, listener: (event: unknown) => void): () => void;
  /**
   * True if the native app implements the channel "orvik/store": diamonds are then bought through the device's store.
   */
  readonly sellsThroughStore?: boolean;
}

declare global {
  interface Window {
    orvikHost?: OrvikHost;
  }
}

export interface DeviceEvent {
  method: string;
  args: Record<string, unknown>;
}

/** Neither the native app nor the browser implements this method. */
export class DeviceMethodMissing extends Error {
  override name = 'DeviceMethodMissing';
}

const defaultTimeout = 10_000;

class DeviceChannel {
  constructor(readonly name: string) {}

  /** Calls the native app, or the browser's implementation if there is none. */
  invoke(method: string, args: Record<string, unknown> = {}, timeout = defaultTimeout): Promise<unknown> {
    return withTimeout(this.call(method, args), timeout);
  }

  /** Subscribes to events from the native app. Malformed ones are ignored. */
  listen(listener: (event: DeviceEvent) => void): () => void {
    const stop = window.orvikHost?.listen?.(this.name, (event) => {
      if (!isRecord(event) || typeof event.method !== 'string') return;
      listener({ method: event.method, args: isRecord(event.args) ? event.args : {} });
    });
    return stop ?? (() => {});
  }

  private async call(method: string, args: Record<string, unknown>): Promise<unknown> {
    if (window.orvikHost) {
      try {
        return await window.orvikHost.invoke(this.name, method, args);
      } catch (error) {
        if (!isRecord(error) || error.code !== 'unimplemented') throw error;
      }
    }
    const browser: BrowserChannel | undefined = await browserChannels[this.name]?.();
    const handler = browser && Object.hasOwn(browser, method) ? browser[method] : undefined;
    if (!handler) throw new DeviceMethodMissing(`${this.name} ${method}`);
    return handler(args);
  }
}

export function deviceChannel(name: string): DeviceChannel {
  return new DeviceChannel(name);
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
