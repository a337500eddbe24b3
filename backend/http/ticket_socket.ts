import { randomBytes } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Session } from '../accounts/sessions.ts';
import type { Service } from '../service.ts';
import type { SocketLabels } from './sockets.ts';

const ticketLifetime = 30_000;
const pingInterval = 25_000;
const refused = 4401;
/**
 * Each window on each device has its own socket. Every event of a live is sent to all of them. The limit is high,
 * because visitors of the public demonstration share a few accounts. Without a socket, the app polls.
 */
const maxSocketsPerUser = 200;

/**
 * Adds a socket that sends messages to clients, and returns the function that issues its tickets. A ticket opens the
 * socket once, because addresses end up in logs, which session tokens must not. The labels say what the socket belongs
 * to. Tickets and sockets become invalid when their session ends. `isWelcome` is checked when a ticket is used, as
 * things may have changed since it was issued.
 */
export function ticketSocket(
  { clock, sessions, sockets }: Service,
  path: string,
  isWelcome: (labels: SocketLabels) => boolean = () => true,
) {
  const tickets = new Map<string, { session: Session; labels: SocketLabels; expiresAt: number }>();
  const visitors = new Map<WebSocket, Session>();

  sessions.closed.subscribe((ended) => {
    for (const [ticket, { session }] of tickets) if (session === ended) tickets.delete(ticket);
    for (const [socket, session] of visitors) if (session === ended) socket.close(refused);
  });

  sockets.on(path, (socket, url) => {
    const ticket = url.searchParams.get('ticket') ?? '';
    const visit = tickets.get(ticket);
    tickets.delete(ticket);
    const isCrowded = () =>
      [...visitors.values()].filter(({ personId }) => personId === visit?.session.personId).length >= maxSocketsPerUser;
    if (!visit || visit.expiresAt <= clock.now() || !isWelcome(visit.labels) || isCrowded()) {
      socket.close(refused);
      return;
    }
    sockets.label(socket, visit.labels);
    sockets.readBy(socket, visit.session);
    visitors.set(socket, visit.session);
    socket.once('close', () => visitors.delete(socket));
    keepAlive(socket);
    socket.send(JSON.stringify({ type: 'ready' }));
  });

  return (session: Session, labels: SocketLabels) => {
    const now = clock.now();
    for (const [known, { expiresAt }] of tickets) if (expiresAt <= now) tickets.delete(known);
    const ticket = randomBytes(24).toString('base64url');
    tickets.set(ticket, { session, labels, expiresAt: now + ticketLifetime });
    return { ticket, path };
  };
}

/** Detects lost connections with pings. */
function keepAlive(socket: WebSocket): void {
  let answered = true;
  socket.on('pong', () => {
    answered = true;
  });
  const timer = setInterval(() => {
    if (!answered) socket.terminate();
    answered = false;
    socket.ping();
  }, pingInterval).unref();
  socket.once('close', () => clearInterval(timer));
}
