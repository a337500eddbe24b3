import type { OrvikApi } from '../data/api.ts';
import { failureText } from '../data/api_failure.ts';
import { jsonList, jsonMap, jsonText } from '../data/json.ts';
import { tr } from '../i18n/locale.ts';
import { Notifier } from '../toolkit/notifier.ts';

export interface TicketSummary {
  id: string;
  subject: string;
  status: string;
}

/** The support tickets of the signed-in user, loaded page by page. */
export class TicketList extends Notifier {
  tickets: readonly TicketSummary[] = [];
  /** The first load has finished, even if it failed. */
  loaded = false;
  hasMore = false;
  busy = false;
  error: string | undefined;
  private isOutdated = false;
  private disposed = false;

  constructor(private readonly api: OrvikApi) {
    super();
  }

  /** Loads the first page, or with `append` the next one. */
  async load({ append = false } = {}): Promise<void> {
    if (this.disposed) return;
    if (this.busy) {
      // The running load may have started before the latest change, so load once more after it.
      this.isOutdated ||= !append;
      return;
    }
    this.busy = true;
    this.error = undefined;
    this.notify();
    try {
      const offset = append ? this.tickets.length : 0;
      const answer = await this.api.request('GET', `/support/tickets?offset=${offset}`);
      const received = jsonList(answer.tickets).map(readTicket);
      this.tickets = withoutRepetitions(append ? [...this.tickets, ...received] : received);
      this.hasMore = answer.hasMore === true;
    } catch (error) {
      this.error = failureText(error, tr('Não foi possível concluir a solicitação.'));
    } finally {
      this.loaded = true;
      this.busy = false;
      this.notify();
    }
    if (!this.isOutdated) return;
    this.isOutdated = false;
    await this.load();
  }

  dispose(): void {
    this.disposed = true;
    this.clearListeners();
  }
}

function readTicket(value: unknown): TicketSummary {
  const { id, subject, status } = jsonMap(value);
  return { id: jsonText(id) ?? '', subject: jsonText(subject) ?? '', status: jsonText(status) ?? '' };
}

/** A new ticket shifts the pages, so the next one may repeat the last ticket of this one. */
function withoutRepetitions(tickets: readonly TicketSummary[]): TicketSummary[] {
  return [...new Map(tickets.map((ticket) => [ticket.id, ticket])).values()];
}
