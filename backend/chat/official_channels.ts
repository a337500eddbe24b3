import { isDeepStrictEqual } from 'node:util';
import { minute } from '../../contract/durations.ts';
import { ApiError, type Call } from '../http/router.ts';
import { phrase, type Text } from '../i18n/phrases.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { messageNumber, page } from './paging.ts';

type ChannelId = 'support' | 'news';

interface OfficialMessage {
  id: number;
  channel: ChannelId;
  title: Text;
  body: Text;
  createdAt: string;
  /** When a one-time code expires. */
  expiresAt?: string;
  /** The support ticket that the message refers to. */
  ticketId?: string;
}

type NewMessage = Omit<OfficialMessage, 'id' | 'createdAt'> & { createdAt?: string };

interface Reader {
  notices: OfficialMessage[];
  /** By channel: the newest message that the user has read. */
  read: Partial<Record<ChannelId, number>>;
}

const channels: { id: ChannelId; name: Text }[] = [
  { id: 'support', name: phrase('Suporte Orvik') },
  { id: 'news', name: 'Orvik Live' },
];
const welcome = {
  title: phrase('Boas-vindas ao Orvik Live 💜'),
  body: phrase(
    'Que bom ter você aqui! Entre em uma live, diga um oi no chat e siga quem você gostar. Para conversar em particular, toque no lápis em “Mensagens” e procure pelo nome ou ID da pessoa. Se precisar de ajuda, abra um chamado na “Central de ajuda”: a equipe responde por aqui.',
  ),
};
/** The app shows this lifetime beside each code. */
export const codeLifetime = 5 * minute;
const maxMessages = 200;

export function setUpOfficialChannels(service: Service): void {
  service.provide(new OfficialChannels(service));
}

/** Messages from the service to a user: support answers, news and sign-in codes. */
export class OfficialChannels {
  private readonly readers = new Records<Reader>();
  private lastId = 100;

  constructor(private readonly service: Service) {
    const { router } = service;
    router.on('GET', '/official/channels', ({ person }) => ({
      channels: channels.map((channel) => this.summary(person.id, channel)),
    }));
    router.on('GET', '/official/channels/:id/messages', (call) => this.page(call));
    router.on('POST', '/official/channels/:id/read', ({ person, params, body }) => {
      const { read, notices } = this.readerOf(person.id);
      const newest = notices.findLast(({ channel }) => channel === params.id);
      if (newest) {
        const upTo = Math.min(newest.id, messageNumber(body.messageId));
        read[newest.channel] = Math.max(read[newest.channel] ?? 0, upTo);
        this.readers.touch(person.id);
      }
      return {};
    });
    service.persistRecords('official channels', this.readers, {
      restore: (readers) => {
        this.readers.replace(readers);
        for (const { notices } of readers.values()) {
          this.lastId = Math.max(this.lastId, notices.at(-1)?.id ?? 0);
          // Only the current text has translations, but older accounts were welcomed with another one.
          const greeting = notices.find(({ title }) => isDeepStrictEqual(title, welcome.title));
          if (greeting) greeting.body = welcome.body;
        }
      },
    });
    service.onAccountDeletion((personId) => this.readers.delete(personId));
  }

  post(personId: string, message: NewMessage): void {
    this.write(this.readerOf(personId), message);
    this.readers.touch(personId);
    this.service.sockets.send({ kind: 'chat', person: personId }, { type: 'official' });
  }

  /** Shows a sign-in code on the devices where the user is already signed in. `age`: how long ago it was sent. */
  postCode(personId: string, code: string, age = 0): void {
    this.post(personId, {
      channel: 'news',
      title: phrase('Seu código de acesso'),
      body: phrase(
        '{0} é o seu código para entrar no Orvik Live. Não compartilhe este código com ninguém, nem com a nossa equipe. Se não foi você quem pediu, ignore este aviso.',
        code,
      ),
      createdAt: this.service.clock.iso(-age),
      expiresAt: this.service.clock.iso(codeLifetime - age),
    });
  }

  postAnswer(personId: string, ticket: { id: string; subject: string }, createdAt?: string): void {
    this.post(personId, {
      channel: 'support',
      title: phrase('A equipe respondeu seu chamado'),
      body: phrase('Há uma resposta nova em “{0}”. Abra o chamado para ler e responder.', ticket.subject),
      ticketId: ticket.id,
      createdAt,
    });
  }

  markAllRead(personId: string): void {
    const { notices, read } = this.readerOf(personId);
    for (const { channel, id } of notices) read[channel] = id;
    this.readers.touch(personId);
  }

  /** Creates the channels with a welcome message at the first access. */
  private readerOf(personId: string): Reader {
    const known = this.readers.get(personId);
    if (known) return known;
    const reader: Reader = { notices: [], read: {} };
    this.readers.set(personId, reader);
    this.write(reader, {
      channel: 'news',
      ...welcome,
      createdAt: this.service.people.get(personId).createdAt,
    });
    return reader;
  }

  private write({ notices }: Reader, message: NewMessage): void {
    this.lastId += 1;
    notices.push({ ...message, createdAt: message.createdAt ?? this.service.clock.iso(), id: this.lastId });
    if (notices.length > maxMessages) {
      // Strangers can request codes for any number, so expired codes are deleted before other messages.
      const now = this.service.clock.now();
      const expired = notices.findIndex(({ expiresAt }) => expiresAt && Date.parse(expiresAt) <= now);
      notices.splice(Math.max(0, expired), 1);
    }
  }

  private summary(personId: string, { id, name }: (typeof channels)[number]) {
    const { notices, read } = this.readerOf(personId);
    const own = notices.filter(({ channel }) => channel === id);
    const newest = own.at(-1);
    return {
      id,
      name,
      avatarUrl: null,
      unreadCount: own.filter((message) => message.id > (read[id] ?? 0)).length,
      lastMessage: newest ? { title: newest.title } : null,
    };
  }

  private page({ person, params, query }: Call) {
    if (!channels.some(({ id }) => id === params.id)) {
      throw new ApiError(404, 'CHANNEL_NOT_FOUND', 'Este canal não existe mais.');
    }
    const own = this.readerOf(person.id).notices.filter(({ channel }) => channel === params.id);
    const { entries, hasMore } = page(own, query);
    const messages = entries.map(({ id, channel: _, ...message }) => ({
      id: `${id}`,
      ...message,
      ...(message.expiresAt && { expired: Date.parse(message.expiresAt) <= this.service.clock.now() }),
    }));
    return { messages, hasMore };
  }
}
