import type { OrvikApi } from '../data/api.ts';
import { failureText } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonAmount, jsonList, jsonMap, jsonText } from '../data/json.ts';
import { mergeById } from '../data/merge_by_id.ts';
import { retryOnce } from '../data/retry.ts';
import { tr } from '../i18n/locale.ts';
import type { Drafts } from '../session/drafts.ts';
import { isShownOnPage, outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import { CoalescedTask } from '../toolkit/coalesced_task.ts';
import { Notifier } from '../toolkit/notifier.ts';

export interface TicketMessage {
  id: string;
  /** The id as a number. Newer messages have larger ones. */
  number: bigint;
  staff: boolean;
  author: string;
  body: string;
}

/** The poll interval in milliseconds. */
export const pollInterval = 15_000;

interface LoadOptions {
  /** Loads the page before the oldest known message. */
  older?: boolean;
  /** For polls: errors are ignored, and the call is dropped if a load is running. */
  quiet?: boolean;
}

/** The messages of a support ticket, and the user's reply. */
export class TicketConversation extends Notifier {
  ticket: { subject: string; status: string } | undefined;
  /** Oldest first. */
  messages: readonly TicketMessage[] = [];
  /** The first load hasn't finished. */
  loading = true;
  sending = false;
  /** The back-end has older messages. */
  hasMore = false;
  error: string | undefined;

  private nextBefore: string | undefined;
  private readonly loads = new CoalescedTask(() => this.loadOnce());
  /** The options of the next load. */
  private options: LoadOptions = {};
  /** `error` is about the reply, so a poll must not remove it. */
  private isReplyError = false;
  private disposed = false;
  private readonly path: string;
  private readonly form: string;

  constructor(
    private readonly api: OrvikApi,
    private readonly drafts: Drafts,
    ticketId: string,
  ) {
    super();
    this.path = `/support/tickets/${encodeURIComponent(ticketId)}`;
    this.form = `support.ticket:${ticketId}`;
  }

  get refreshing(): boolean {
    return this.loads.isRunning;
  }

  /** The draft of the reply. It is stored until the reply has been sent. */
  get reply(): string {
    return this.drafts.read(this.form)?.reply ?? '';
  }

  writeReply(reply: string): void {
    this.drafts.write(this.form, { reply });
    this.notify();
  }

  /** Loads never overlap. Calls during a load are coalesced into one more load after it. */
  async load(options: LoadOptions = {}): Promise<void> {
    if (options.quiet && this.refreshing) return;
    this.options = options;
    const loaded = this.loads.request();
    this.notify();
    await loaded;
    this.notify();
  }

  private async loadOnce(): Promise<void> {
    const { options, disposed } = this;
    if (disposed) return;
    const isOlder = options.older && this.nextBefore !== undefined;
    const query = isOlder ? `?${new URLSearchParams({ before: this.nextBefore! })}` : '';
    try {
      const response = await this.api.request('GET', this.path + query);
      this.accept(response, options);
    } catch (error) {
      if (!options.quiet) this.error = failureText(error, tr('Não foi possível concluir a solicitação.'));
    }
    this.loading = false;
    this.notify();
  }

  /** Sends the reply. Resolves to true when it has been sent and the messages are loaded again. */
  async send(): Promise<boolean> {
    const body = this.reply.trim();
    if (body === '' || this.sending) return false;
    const showOutcome = outcomeSnackBar(this.api, this);
    const requestKey = this.drafts.requestKey(this.form, body);
    this.sending = true;
    this.error = undefined;
    this.isReplyError = false;
    this.notify();
    try {
      const request = () => this.api.request('POST', `${this.path}/messages`, { body: { body, requestKey } });
      await retryOnce(this.api, request, () => isShownOnPage(this));
      this.drafts.sent(this.form, requestKey);
      await this.load();
      return !this.disposed;
    } catch (error) {
      this.isReplyError = true;
      this.error = failureText(error, tr('Não foi possível concluir a solicitação.'));
      showOutcome(`${this.ticket?.subject}: ${this.error}`);
      return false;
    } finally {
      this.sending = false;
      this.notify();
    }
  }

  dispose(): void {
    this.disposed = true;
    this.clearListeners();
  }

  private accept(response: JsonMap, { older = false, quiet = false }: LoadOptions): void {
    if (isJsonMap(response.ticket)) {
      const { subject, status } = response.ticket;
      this.ticket = { subject: jsonText(subject) ?? '', status: jsonText(status) ?? '' };
    }
    const received = jsonList(response.messages).map(readMessage);
    if (older) this.messages = merge(received, this.messages);
    else this.messages = quiet ? merge(this.messages, received) : received;
    // A poll returns only the newest page, so its `nextBefore` isn't that of the oldest known message.
    if (!quiet || this.nextBefore === undefined) {
      this.hasMore = response.hasMore === true;
      this.nextBefore = jsonText(response.nextBefore);
    }
    if (quiet && this.isReplyError) return;
    this.error = undefined;
    this.isReplyError = false;
  }
}

/** Merges by id, sorted by number. A received message replaces the known copy. */
function merge(held: readonly TicketMessage[], received: readonly TicketMessage[]): TicketMessage[] {
  return mergeById([...held, ...received]).sort((a, b) => Number(a.number - b.number));
}

function readMessage(value: unknown): TicketMessage {
  const { id, staff, author, body } = jsonMap(value);
  return {
    id: jsonText(id) ?? '',
    number: jsonAmount(id),
    staff: staff === true,
    author: jsonText(author) ?? '',
    body: jsonText(body) ?? '',
  };
}
