import type { WebSocket } from 'ws';
import type { Session } from '../accounts/sessions.ts';
import { jsonIn } from '../i18n/phrases.ts';
import { PathPattern } from './router.ts';

type SocketHandler = (socket: WebSocket, url: URL) => void;

/** Says what a socket belongs to, such as `{ kind: 'live', live: id, person: id }`, so that /dev can address it. */
export type SocketLabels = Record<string, string>;

/** Whoever is this far behind reads nothing any more, or is better off with a new socket and the state of then. */
const longestBacklog = 1024 * 1024;

export class Sockets {
  private readonly handlers: { pattern: PathPattern; handle: SocketHandler }[] = [];
  private readonly labels = new Map<WebSocket, SocketLabels>();
  private readonly sessions = new WeakMap<WebSocket, Session>();

  /** The path is the whole one, `/api/v1/…` included. */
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

  /** Says who reads what is sent on a socket. */
  readBy(socket: WebSocket, session: Session): void {
    this.sessions.set(socket, session);
  }

  /** Open sockets that carry all the given labels. */
  labelled(wanted: SocketLabels): WebSocket[] {
    const entries = Object.entries(wanted);
    return [...this.labels].flatMap(([socket, labels]) =>
      socket.readyState === socket.OPEN && entries.every(([key, value]) => labels[key] === value) ? [socket] : [],
    );
  }

  /** Sends a frame to those sockets, to each in the language of its reader. */
  tell(wanted: SocketLabels, frame: Record<string, unknown>): void {
    const texts = new Map<string | undefined, string>();
    for (const socket of this.labelled(wanted)) {
      // What somebody doesn't fetch would otherwise pile up here for as long as they like.
      if (socket.bufferedAmount > longestBacklog) {
        socket.terminate();
        continue;
      }
      const language = this.sessions.get(socket)?.language;
      const text = texts.get(language) ?? jsonIn(language, frame);
      texts.set(language, text);
      socket.send(text);
    }
  }
}
