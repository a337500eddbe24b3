import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { jsonList, jsonMap, jsonText } from '../data/json.ts';
import { withoutRepetitions } from '../data/merge_by_id.ts';
import { type LoadOptions, ServerState } from '../data/server_state.ts';

export interface TicketSummary {
  id: string;
  subject: string;
  status: string;
}

interface Pages {
  tickets: readonly TicketSummary[];
  hasMore: boolean;
}

/** The support tickets of the signed-in user, loaded page by page. */
export class TicketList extends ServerState<Pages> {
  private appends = false;

  constructor(api: OrvikApi) {
    super(api, connectionFailure('Não foi possível concluir a solicitação.'));
  }

  /** Refreshes the first page, or adds the next one with `append`. */
  override async load({ append = false, ...options }: LoadOptions & { append?: boolean } = {}): Promise<void> {
    if (append && this.loading) return;
    this.appends = append;
    await super.load(options);
  }

  protected async read(): Promise<Pages> {
    const { appends } = this;
    const known = this.value ?? { tickets: [], hasMore: false };
    const offset = appends ? known.tickets.length : 0;
    const response = await this.api.request('GET', `/support/tickets?offset=${offset}`);
    const received = jsonList(response.tickets).map(readTicket);
    // New tickets shift the pages, so that they overlap.
    const tickets = withoutRepetitions(appends ? [...known.tickets, ...received] : [...received, ...known.tickets]);
    // Refreshing the first page says nothing about those after the last one.
    const isLastPage = tickets.length <= offset + received.length;
    return { tickets, hasMore: isLastPage ? response.hasMore === true : known.hasMore };
  }
}

function readTicket(value: unknown): TicketSummary {
  const { id, subject, status } = jsonMap(value);
  return { id: jsonText(id) ?? '', subject: jsonText(subject) ?? '', status: jsonText(status) ?? '' };
}
