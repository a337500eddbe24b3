import type { WebSocket } from 'ws';
import type { Session } from '../accounts/sessions.ts';
import { jsonIn } from '../i18n/phrases.ts';
import { PathPattern } from './router.ts';

type SocketHandler = (socket: WebSocket, url: URL) => void;

/**
 * What a socket belongs to, such as `{ kind: 'live', live: id, person: id }`. Messages are addressed by these labels.
 */
export type SocketLabels = Record<string, string>;

/** A client that is this far behind no longer reads, or is better off reconnecting and loading the current state. */
const maxBufferedBytes = 1024 * 1024;

export class Sockets {
  private readonly handlers: { pattern: PathPattern; handle: SocketHandler }[] = [];
  private readonly labels = new Map<WebSocket, SocketLabels>();
  private readonly sessions = new WeakMap<WebSocket, Session>();

  /** `path` is the full path, including `/api/v1`. */
  on(path: string, handle: SocketHandler): void {
    this.handlers.push({ pattern: new PathPattern(path), handle });
  }

  find(url: URL): ((socket: WebSocket) => void) | undefined {
    for (const { pattern, handle } of this.handlers) {
      if (pattern.match(url.pathname)) return (socket) => handle(socket, url);
    }
    return undefined;
  }

  label(socket: WebSocket, labels: SocketLabels): void {
    if (!this.labels.has(socket)) socket.once('close', () => this.labels.delete(socket));
    this.labels.set(socket, { ...this.labels.get(socket), ...labels });
  }

  /** Sets the session whose language is used for messages on a socket. */
  readBy(socket: WebSocket, session: Session): void {
    this.sessions.set(socket, session);
  }

  /** Returns the open sockets that have all the given labels. */
  labelled(wanted: SocketLabels): WebSocket[] {
    const entries = Object.entries(wanted);
    return [...this.labels].flatMap(([socket, labels]) =>
      socket.readyState === socket.OPEN && entries.every(([key, value]) => labels[key] === value) ? [socket] : [],
    );
  }

  /** Sends a message to the sockets with these labels, each in its session's language. `only` limits it to a session. */
  send(wanted: SocketLabels, message: Record<string, unknown>, only?: Session): void {
    const texts = new Map<string | undefined, string>();
    for (const socket of this.labelled(wanted)) {
      if (only && this.sessions.get(socket) !== only) continue;
      // Messages that a client doesn't read would fill the memory.
      if (socket.bufferedAmount > maxBufferedBytes) {
        socket.terminate();
        continue;
      }
      const language = this.sessions.get(socket)?.language;
      const text = texts.get(language) ?? jsonIn(language, message);
      texts.set(language, text);
      socket.send(text);
    }
  }
}
