/*
 * Issues tickets for the live updates socket over HTTP, each tied to one live and one person.
 */
import { ticketSocket } from '../http/ticket_socket.ts';
import type { Lives } from './lives.ts';

/** The socket that sends updates about a live. */
export function setUpRoomSocket(lives: Lives): void {
  // A ticket is refused when the live has ended or moderation turns the person away.
  const ticketFor = ticketSocket(lives.service, '/api/v1/lives/socket', ({ live, person }) => {
    const room = lives.findUnfinished(live!);
    return room !== undefined && !room.moderation.refusalOf(person!);
  });
  lives.service.router.on('POST', '/lives/:id/socket-ticket', ({ params, person, session }) =>
    ticketFor(session, { kind: 'live', live: lives.getForVisitor(params.id!, person).id, person: person.id }),
  );
}
