import { type BrowserChannel, browserChannels } from './browser/browser_channels.ts';
import { withTimeout } from './timeout.ts';

/**
 * The object that a native app puts into the page before the app starts. It is the only way in: only the native app and
 * scripts of the page itself can reach it, so no message of another window is ever taken for the native app's.
 */
export interface OrvikHost {
  /** Rejects with an error whose `code` is "unimplemented" what the native app leaves to the browser. */
  invoke(channel: string, method: string, args: Record<string, unknown>): Promise<unknown>;
  /** Hands over the events of a channel; gives the function that ends it. */
  listen?(channel: string, listener: (event: unknown) => void): () => void;
  /** The native app answers the channel "orvik/store": diamonds are bought through the device's store. */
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

/** Nobody answers this method on this device. */
export class DeviceMethodMissing extends Error {
  override name = 'DeviceMethodMissing';
}

const usualTimeLimit = 10_000;

class DeviceChannel {
  constructor(readonly name: string) {}

  /** Asks the native app, or the browser's own implementation where there is none. */
  invoke(method: string, args: Record<string, unknown> = {}, timeLimit = usualTimeLimit): Promise<unknown> {
    return withTimeout(this.ask(method, args), timeLimit);
  }

  /** Events that the native app sends on its own account. What isn't shaped like one is dropped. */
  listen(listener: (event: DeviceEvent) => void): () => void {
    const stop = window.orvikHost?.listen?.(this.name, (event) => {
      if (!isRecord(event) || typeof event.method !== 'string') return;
      listener({ method: event.method, args: isRecord(event.args) ? event.args : {} });
    });
    return stop ?? (() => {});
  }

  private async ask(method: string, args: Record<string, unknown>): Promise<unknown> {
    if (window.orvikHost) {
      try {
        return await window.orvikHost.invoke(this.name, method, args);
      } catch (error) {
        if (!isRecord(error) || error.code !== 'unimplemented') throw error;
      }
    }
    const browser: BrowserChannel | undefined = await browserChannels[this.name]?.();
    const answer = browser && Object.hasOwn(browser, method) ? browser[method] : undefined;
    if (!answer) throw new DeviceMethodMissing(`${this.name} ${method}`);
    return answer(args);
  }
}

export function deviceChannel(name: string): DeviceChannel {
  return new DeviceChannel(name);
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
