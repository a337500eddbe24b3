import type { OrvikApi } from './api.ts';
import { type JsonMap, jsonText } from './json.ts';

/** The part of a WebSocket that the app uses. */
export type SocketChannel = Pick<WebSocket, 'onopen' | 'onmessage' | 'onerror' | 'onclose' | 'close'>;

/** The address to which a socket ticket gives entry; `usualPath` holds when the answer names none. */
export function ticketAddress(api: OrvikApi, answer: JsonMap, usualPath: string): string {
  const base = new URL(api.base || location.origin, location.href);
  const address = new URL(jsonText(answer.path) ?? usualPath, base);
  // The ticket opens the back-end's own socket: an answer can't send it elsewhere.
  address.host = base.host;
  address.protocol = base.protocol === 'https:' ? 'wss:' : 'ws:';
  address.search = `?${new URLSearchParams({ ticket: jsonText(answer.ticket) ?? '' })}`;
  return address.href;
}
