import { ticketSocket } from '../http/ticket_socket.ts';
import type { Service } from '../service.ts';
import { chatGifts } from './chat_gifts.ts';
import { Chats } from './chats.ts';
import { conversationRoutes } from './conversation_routes.ts';
import { peopleSearch } from './people_search.ts';
import { sampleConversations } from './sample_conversations.ts';
import { sampleOfficialChannels } from './sample_official_channels.ts';
import { sampleReplies } from './sample_replies.ts';
import { sendingMessages } from './sending_messages.ts';
import { VoiceNotes } from './voice_notes.ts';

/** Sets up private chats. */
export function setUpChat(service: Service): void {
  const chats = service.provide(new Chats(service));
  const ticketFor = ticketSocket(service, '/api/v1/chat/socket');
  service.router.on('POST', '/chat/socket-ticket', ({ person, session }) =>
    ticketFor(session, { kind: 'chat', person: person.id }),
  );
  conversationRoutes(chats);
  peopleSearch(chats);
  const voiceNotes = new VoiceNotes(chats);
  sendingMessages(chats, voiceNotes, chatGifts(chats));
  sampleConversations(chats, voiceNotes);
  sampleOfficialChannels(service);
  sampleReplies(chats);
}
