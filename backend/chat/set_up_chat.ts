import { ticketSocket } from '../http/ticket_socket.ts';
import type { Service } from '../service.ts';
import { setUpChatGifts } from './chat_gifts.ts';
import { Chats } from './chats.ts';
import { addConversationRoutes } from './conversation_routes.ts';
import { setUpPeopleSearch } from './people_search.ts';
import { createSampleConversations } from './sample_conversations.ts';
import { createSampleOfficialMessages } from './sample_official_channels.ts';
import { simulateReplies } from './sample_replies.ts';
import { setUpSendingMessages } from './sending_messages.ts';
import { VoiceNotes } from './voice_notes.ts';

/** Sets up private chats. */
export function setUpChat(service: Service): void {
  const chats = service.provide(new Chats(service));
  const ticketFor = ticketSocket(service, '/api/v1/chat/socket');
  service.router.on('POST', '/chat/socket-ticket', ({ person, session }) =>
    ticketFor(session, { kind: 'chat', person: person.id }),
  );
  addConversationRoutes(chats);
  setUpPeopleSearch(chats);
  const voiceNotes = new VoiceNotes(chats);
  setUpSendingMessages(chats, voiceNotes, setUpChatGifts(chats));
  createSampleConversations(chats, voiceNotes);
  createSampleOfficialMessages(service);
  simulateReplies(chats);
}
