import type { Service } from '../service.ts';
import { ticketSocket } from '../ticket_socket.ts';
import { Chats } from './chats.ts';
import { companions } from './companions.ts';
import { conversations } from './conversations.ts';
import { chatGifts } from './gifts.ts';
import { people } from './people.ts';
import { sampleConversations } from './sample_conversations.ts';
import { sampleNotices } from './sample_notices.ts';
import { VoiceNotes } from './voice_notes.ts';
import { writing } from './writing.ts';

const all = new WeakMap<Service, Chats>();

/** The conversations of a service, for features that build on them. */
export function chatsOf(service: Service): Chats {
  return all.get(service)!;
}

/** Messages between two people. */
export function chat(service: Service): void {
  const chats = new Chats(service);
  all.set(service, chats);
  const ticketFor = ticketSocket(service, '/api/v1/chat/socket');
  service.router.on('POST', '/chat/socket-ticket', ({ person, session }) =>
    ticketFor(session, { kind: 'chat', person: person.id }),
  );
  conversations(chats);
  people(chats);
  const voiceNotes = new VoiceNotes(chats);
  writing(chats, voiceNotes, chatGifts(chats));
  sampleConversations(chats, voiceNotes);
  sampleNotices(service);
  companions(chats);
}
