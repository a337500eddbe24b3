import { randomBytes } from 'node:crypto';
import type { WebSocket } from 'ws';
import type { Lives } from './lives.ts';

const path = '/api/v1/lives/socket';
const ticketLife = 30_000;
const pingInterval = 25_000;
const refused = 4401;

/** The socket on which a room tells its news. A ticket opens it once: addresses end up in logs, sessions must not. */
export function roomSocket(lives: Lives): void {
  const { router, clock, sockets } = lives.service;
  const tickets = new Map<string, { live: string; person: string; expiresAt: number }>();

  router.on('POST', '/lives/:id/socket-ticket', ({ params, person }) => {
    const room = lives.open(params.id!);
    const now = clock.now();
    for (const [known, { expiresAt }] of tickets) if (expiresAt <= now) tickets.delete(known);
    const ticket = randomBytes(24).toString('base64url');
    tickets.set(ticket, { live: room.id, person: person.id, expiresAt: now + ticketLife });
    return { ticket, path };
  });

  sockets.on(path, (socket, url) => {
    const ticket = url.searchParams.get('ticket') ?? '';
    const visit = tickets.get(ticket);
    tickets.delete(ticket);
    if (!visit || visit.expiresAt <= clock.now()) {
      socket.close(refused);
      return;
    }
    sockets.label(socket, { kind: 'live', live: visit.live, person: visit.person });
    keepAlive(socket);
    socket.send(JSON.stringify({ type: 'ready' }));
  });
}

/** Finds out about connections that broke without a word. */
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
