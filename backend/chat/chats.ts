import { randomUUID } from 'node:crypto';
import { Emitter } from '../emitter.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { Blocks } from './blocks.ts';
import { ChatSettings } from './chat_settings.ts';
import { type Conversation, type Message, otherOf } from './conversation_types.ts';
import { messageView } from './conversation_views.ts';

/** Older messages are deleted. Without a limit, one conversation could fill the memory and slow down every start. */
const maxMessages = 3_000;
/** The limit of all conversations together, in characters. The saved state must fit into memory at the next start. */
const maxTotalLength = 200_000_000;

/** All conversations. Tells both users about changes. */
export class Chats {
  readonly settings: ChatSettings;
  readonly blocks = new Blocks();
  readonly messageWritten = new Emitter<[conversation: Conversation, message: Message]>();
  readonly conversationDeleted = new Emitter<[conversation: Conversation]>();
  /** Emitted for each message that is deleted because of the limits. */
  readonly oldMessageDeleted = new Emitter<[message: Message]>();
  readonly blocked = new Emitter<[by: string, person: string]>();
  private readonly byId = new Records<Conversation>();
  /** Keyed by conversation and message id, so that each message is saved as a record of its own. */
  private readonly messages = new Records<Message>();
  private lastMessage = 1000;
  /** The size of all messages, in characters. */
  private totalLength = 0;

  constructor(readonly service: Service) {
    this.settings = new ChatSettings(service);
    service.persistRecords('blocks', this.blocks.pairs);
    service.persistRecords('conversations', this.byId, {
      write: ({ messages: _, ...conversation }) => conversation,
      restore: (conversations) => {
        this.byId.clear();
        for (const conversation of conversations.values()) this.add({ ...conversation, messages: [] });
      },
    });
    service.persistRecords('messages', this.messages, {
      restore: (messages) => {
        this.messages.replace(messages);
        this.totalLength = 0;
        for (const [name, message] of messages) {
          this.totalLength += lengthOf(message);
          this.byId.get(name.split(' ')[0]!)?.messages.push(message);
          this.lastMessage = Math.max(this.lastMessage, message.id);
        }
        for (const conversation of this.byId.values()) {
          this.deleteOldest(conversation, conversation.messages.length - maxMessages);
        }
      },
    });
    service.onAccountDeletion((personId) => {
      this.blocks.remove(personId);
      for (const conversation of this.byId.values()) {
        if (conversation.people.includes(personId)) this.remove(conversation, otherOf(conversation, personId));
      }
    });
  }

  /** The conversations in a user's list, latest first. */
  listOf(personId: string): Conversation[] {
    return [...this.byId.values()]
      .filter(
        ({ people, openedBy, messages }) =>
          people.includes(personId) && (messages.length > 0 || openedBy.includes(personId)),
      )
      .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  }

  /** The response doesn't reveal whether other users have this conversation. */
  get(person: Person, id: string): Conversation {
    const conversation = this.byId.get(id);
    if (conversation?.people.includes(person.id)) return conversation;
    throw new ApiError(404, 'CHAT_NOT_FOUND', 'Esta conversa não existe mais.');
  }

  all(): Conversation[] {
    return [...this.byId.values()];
  }

  /** Undefined after one of its users has deleted their account. */
  find(id: string): Conversation | undefined {
    return this.byId.get(id);
  }

  between(one: string, other: string): Conversation {
    const known = [...this.byId.values()].find(({ people }) => people.includes(one) && people.includes(other));
    return (
      known ??
      this.add({
        id: randomUUID(),
        people: [one, other],
        openedBy: [],
        request: 'pending',
        read: {},
        messages: [],
        updatedAt: this.service.clock.iso(),
      })
    );
  }

  add(conversation: Conversation): Conversation {
    this.byId.set(conversation.id, conversation);
    return conversation;
  }

  /** Adds an empty conversation to the user's list. */
  open(conversation: Conversation, personId: string): void {
    if (conversation.openedBy.includes(personId)) return;
    conversation.openedBy.push(personId);
    this.byId.touch(conversation.id);
  }

  write(conversation: Conversation, details: Omit<Message, 'id' | 'createdAt'> & { createdAt?: string }): Message {
    this.lastMessage += 1;
    const message = { createdAt: this.service.clock.iso(), ...details, id: this.lastMessage };
    conversation.messages.push(message);
    this.messages.set(messageName(conversation, message), message);
    this.totalLength += lengthOf(message);
    this.applyLimits(conversation);
    this.byId.touch(conversation.id);
    conversation.requestedBy ??= message.senderId;
    conversation.updatedAt = message.createdAt;
    // The back-end writes the message about a call, so it doesn't show what the caller has read.
    if (message.type !== 'call') conversation.read[message.senderId] = message.id;
    for (const personId of conversation.people) {
      this.sendTo(personId, () => ({
        type: 'message',
        conversationId: conversation.id,
        message: messageView(this, conversation, message, personId),
      }));
    }
    this.messageWritten.emit(conversation, message);
    return message;
  }

  markRead(conversation: Conversation, personId: string, upTo: number): void {
    const newest = Math.min(upTo, conversation.messages.at(-1)?.id ?? 0);
    if (newest <= (conversation.read[personId] ?? 0)) return;
    conversation.read[personId] = newest;
    this.byId.touch(conversation.id);
    this.sendToBoth(conversation, { type: 'read' });
  }

  answerRequest(conversation: Conversation, accepted: boolean): void {
    conversation.request = accepted ? 'accepted' : 'declined';
    this.byId.touch(conversation.id);
    this.sendToBoth(conversation, { type: 'conversation' });
  }

  block(by: string, person: string, blocking: boolean): void {
    this.blocks.set(by, person, blocking);
    this.sendTo(by, () => ({ type: 'block', userId: person }));
    this.sendTo(person, () => ({ type: 'block', userId: by }));
    if (blocking) this.blocked.emit(by, person);
  }

  /** `news` is only called if the user has an open socket. */
  sendTo(personId: string, news: () => Record<string, unknown>): void {
    const { sockets } = this.service;
    const theirs = { kind: 'chat', person: personId };
    if (sockets.labelled(theirs).length > 0) sockets.send(theirs, news());
  }

  private sendToBoth(conversation: Conversation, news: Record<string, unknown>): void {
    const message = { ...news, conversationId: conversation.id };
    for (const personId of conversation.people) this.sendTo(personId, () => message);
  }

  /** Applies both limits after a new message. It can only push out older messages of its own conversation. */
  private applyLimits(conversation: Conversation): void {
    const { messages } = conversation;
    this.deleteOldest(conversation, messages.length - maxMessages);
    // If the limit was already exceeded, this only makes room for the new message.
    const allowed = Math.max(maxTotalLength, this.totalLength - lengthOf(messages.at(-1)!));
    while (this.totalLength > allowed && messages.length > 1) this.deleteOldest(conversation, 1);
  }

  private deleteOldest(conversation: Conversation, count: number): void {
    for (const message of conversation.messages.splice(0, count)) {
      this.messages.delete(messageName(conversation, message));
      this.totalLength -= lengthOf(message);
      this.oldMessageDeleted.emit(message);
    }
  }

  private remove(conversation: Conversation, staying: string): void {
    this.byId.delete(conversation.id);
    for (const message of conversation.messages) {
      this.messages.delete(messageName(conversation, message));
      this.totalLength -= lengthOf(message);
    }
    this.conversationDeleted.emit(conversation);
    this.sendTo(staying, () => ({ type: 'conversation', conversationId: conversation.id }));
  }
}

function messageName({ id }: Conversation, message: Message): string {
  return `${id} ${message.id}`;
}

/** The text and roughly what the other fields take. */
function lengthOf({ text = '' }: Message): number {
  return text.length + 300;
}
