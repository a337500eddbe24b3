import { randomUUID } from 'node:crypto';
import { day, hour } from '../../contract/durations.ts';
import { maxTicketReplyLength, ticketSubjectLength, ticketTextLength } from '../../contract/text_lengths.ts';
import { OfficialChannels } from '../chat/official_channels.ts';
import { ApiError } from '../http/router.ts';
import { phrase } from '../i18n/phrases.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Person } from '../people/people.ts';
import { Records } from '../restart/records.ts';
import type { Service } from '../service.ts';
import { textOf } from '../written_text.ts';
import type { PublicDemo } from './public_demo.ts';
import { type Department, replyTo } from './support_replies.ts';

type Status = 'open' | 'waiting_user' | 'waiting_team' | 'resolved' | 'closed';

interface Message {
  id: number;
  staff: boolean;
  author: string;
  body: string;
  createdAt: string;
}

interface Ticket {
  id: string;
  personId: string;
  subject: string;
  department: Department;
  status: Status;
  updatedAt: number;
  messages: Message[];
  /** Cancels the pending answer when the user writes another message. */
  interrupt?: () => void;
}

const departments = new Set<unknown>(['support', 'finance', 'developer']);
const pageSize = 20;
const timeToAnswer = 20_000;
const timeToClose = 7 * day;

const tooManyTickets = new ApiError(
  429,
  'TOO_MANY_TICKETS',
  'Você abriu muitos chamados na última hora. Continue em um deles ou tente mais tarde.',
);
const tooManyReplies = new ApiError(
  429,
  'TOO_MANY_TICKET_MESSAGES',
  'Foram muitas mensagens na última hora. A equipe vai ler todas; escreva de novo mais tarde.',
);

/** Support tickets, with simulated answers after a while. */
export class Support {
  private readonly tickets = new Records<Ticket>();
  private lastMessage = 1000;

  constructor(
    private readonly service: Service,
    private readonly demo: PublicDemo,
  ) {
    const { router } = service;
    const openings = new AttemptLimiter(service.clock, 10, hour, tooManyTickets);
    const replies = new AttemptLimiter(service.clock, 60, hour, tooManyReplies);

    router.on('GET', '/support/tickets', ({ person, query }) => {
      const offset = Math.max(0, Number.parseInt(query.get('offset') ?? '0', 10) || 0);
      const all = [...this.tickets.values()]
        .filter((ticket) => this.mayRead(person, ticket))
        .sort((a, b) => b.updatedAt - a.updatedAt);
      const tickets = all.slice(offset, offset + pageSize).map(summary);
      return { tickets, hasMore: all.length > offset + pageSize };
    });

    router.on('POST', '/support/tickets', ({ person, body }) => {
      if (demo.isPersona(person)) {
        throw new ApiError(403, 'USER_ACCOUNT_REQUIRED', 'Entre com sua própria conta para abrir um chamado.');
      }
      const subject = textOf(body, 'subject', {
        ...ticketSubjectLength,
        refusal: 'O título precisa ter de 5 a 160 caracteres.',
      });
      const text = textOf(body, 'body', {
        ...ticketTextLength,
        refusal: 'Explique o que aconteceu em 10 a 5000 caracteres.',
      });
      const { department } = body;
      if (!departments.has(department)) throw new ApiError(422, 'INVALID_DEPARTMENT', 'Escolha o assunto do chamado.');
      return service.runOnce(person.id, body.requestKey, () => {
        openings.count(person.id);
        const ticket = this.open(person, department as Department, subject, text);
        this.scheduleAnswer(person, ticket);
        return { ticket: summary(ticket) };
      });
    });

    router.on('GET', '/support/tickets/:id', ({ person, params, query }) => {
      const ticket = this.ticketOf(person, params.id!);
      const before = query.has('before') ? Number(query.get('before')) : Number.POSITIVE_INFINITY;
      const earlier = ticket.messages.filter(({ id }) => id < before);
      const messages = earlier.slice(-pageSize);
      const hasMore = earlier.length > messages.length;
      return { ticket: summary(ticket), messages, hasMore, nextBefore: hasMore ? String(messages[0]!.id) : null };
    });

    router.on('POST', '/support/tickets/:id/messages', ({ person, params, body }) => {
      const ticket = this.ticketOf(person, params.id!);
      const text = textOf(body, 'body', {
        max: maxTicketReplyLength,
        refusal: 'Escreva uma mensagem de até 5000 caracteres.',
      });
      return service.runOnce(person.id, body.requestKey, () => {
        if (ticket.status === 'closed') {
          throw new ApiError(409, 'TICKET_CLOSED', 'Este chamado foi encerrado. Abra um novo para continuar.');
        }
        replies.count(person.id);
        this.addMessage(ticket, false, person.displayName, text);
        this.change(ticket, 'waiting_team');
        this.scheduleAnswer(person, ticket);
        return {};
      });
    });

    service.persistRecords('tickets', this.tickets, {
      write: ({ interrupt: _, ...ticket }) => ticket,
      restore: (tickets) => this.restore(tickets),
    });

    service.onAccountDeletion((personId) => {
      for (const ticket of this.tickets.values()) {
        if (ticket.personId !== personId) continue;
        ticket.interrupt?.();
        this.tickets.delete(ticket.id);
      }
    });
  }

  open(person: Person, department: Department, subject: string, text: string): Ticket {
    const id = randomUUID();
    const ticket: Ticket = { id, personId: person.id, subject, department, status: 'open', updatedAt: 0, messages: [] };
    this.tickets.set(id, ticket);
    this.addMessage(ticket, false, person.displayName, text);
    return ticket;
  }

  answer(person: Person, ticket: Ticket): void {
    const asked = ticket.messages.at(-1)!.body;
    const answers = ticket.messages.filter(({ staff }) => staff).length;
    const { author, body, resolved } = replyTo({
      department: ticket.department,
      name: person.profileCompleted ? person.displayName.split(' ')[0]! : '',
      question: answers === 0 ? `${ticket.subject} ${asked}` : asked,
      answers,
      diamonds: this.service.wallets.diamonds.balance(person.id).toLocaleString('pt-BR'),
    });
    this.addMessage(ticket, true, author, body);
    this.change(ticket, resolved ? 'resolved' : 'waiting_user');
  }

  private change(ticket: Ticket, status: Status): void {
    ticket.status = status;
    this.tickets.touch(ticket.id);
  }

  private restore(tickets: Map<string, Ticket>): void {
    this.tickets.replace(tickets);
    for (const ticket of tickets.values()) {
      const newest = ticket.messages.at(-1)!;
      this.lastMessage = Math.max(this.lastMessage, newest.id);
      if (!newest.staff) this.scheduleAnswer(this.service.people.get(ticket.personId), ticket);
    }
  }

  private scheduleAnswer(person: Person, ticket: Ticket): void {
    const { clock, notifications } = this.service;
    ticket.interrupt?.();
    ticket.interrupt = clock.after(timeToAnswer, () => {
      this.answer(person, ticket);
      notifications.add(person.id, {
        type: 'support.reply',
        title: phrase('A equipe respondeu seu chamado'),
        body: ticket.subject,
        data: { ticketId: ticket.id },
      });
      this.service.get(OfficialChannels).postAnswer(person.id, ticket);
      if (ticket.status !== 'resolved') return;
      ticket.interrupt = clock.after(timeToClose, () => this.change(ticket, 'closed'));
    });
  }

  private addMessage(ticket: Ticket, staff: boolean, author: string, body: string): void {
    this.lastMessage += 1;
    const { clock } = this.service;
    ticket.messages.push({ id: this.lastMessage, staff, author, body, createdAt: clock.iso() });
    ticket.updatedAt = clock.now();
    this.tickets.touch(ticket.id);
  }

  private ticketOf(person: Person, id: string): Ticket {
    const ticket = this.tickets.get(id);
    // The response doesn't reveal whether another user has this ticket.
    if (ticket && this.mayRead(person, ticket)) return ticket;
    throw new ApiError(404, 'TICKET_NOT_FOUND', 'Não encontramos este chamado.');
  }

  /** Visitors of the public demonstration share the personas, and would read each other's tickets. */
  private mayRead(person: Person, { personId }: Ticket): boolean {
    return personId === person.id && !this.demo.isPersona(person);
  }
}

function summary({ id, subject, status, department }: Ticket) {
  return { id, subject, status, department };
}
