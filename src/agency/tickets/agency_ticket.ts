import { agencyTicketReplyLength } from '../../../contract/text_lengths.ts';
import type { OrvikApi } from '../../data/api.ts';
import { failureText } from '../../data/api_failure.ts';
import { isJsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import type { Drafts } from '../../session/drafts.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';

interface Ticket {
  subject: string;
  status: string;
  /** Sent back unchanged with a reply. */
  version: unknown;
  messages: ReadonlyArray<{ author: string; text: string }>;
}

/** A ticket between a member and their agency, and the reply to it. */
export class TicketWithAgency extends Notifier {
  /** Replaced by a new object on every load. */
  ticket: Ticket | undefined;
  /** The error of the last load. */
  error: string | undefined;
  busy = false;
  private chosen: string | undefined;
  private readonly isSameSession: () => boolean;
  private readonly loads = new StaleGuard();
  private readonly path: string;
  private readonly form: string;

  constructor(
    private readonly api: OrvikApi,
    private readonly drafts: Drafts,
    id: string,
  ) {
    super();
    this.isSameSession = api.watchSession();
    this.path = `/agency/support/${encodeURIComponent(id)}`;
    this.form = `agency.ticket:${id}`;
  }

  /** The reply that the user is typing, saved as a draft until it is sent. */
  get reply(): string {
    return this.drafts.read(this.form)?.reply ?? '';
  }

  writeReply(reply: string): void {
    this.drafts.write(this.form, { reply });
    this.notify();
  }

  /** The ticket's status after the reply: the current one, unless the user has chosen another. */
  get status(): string {
    return this.chosen ?? this.ticket?.status ?? 'open';
  }

  chooseStatus(status: string): void {
    this.chosen = status;
    this.notify();
  }

  /** With `quiet`, errors aren't shown. */
  async load({ quiet = false } = {}): Promise<void> {
    if (!this.isSameSession()) return;
    const isCurrent = this.loads.begin();
    try {
      const response = await this.api.request('GET', this.path);
      if (!isCurrent()) return;
      const { subject, status, version } = jsonMap(response.ticket);
      const messages = jsonList(response.messages).filter(isJsonMap);
      this.ticket = {
        subject: jsonText(subject) ?? '',
        status: jsonText(status) ?? '',
        version,
        messages: messages.map(({ display_name, text }) => ({
          author: jsonText(display_name) ?? '',
          text: jsonText(text) ?? '',
        })),
      };
      this.error = undefined;
      this.forgetArrived();
    } catch (error) {
      if (!isCurrent()) return;
      if (!quiet) this.error = failureText(error, tr('Não foi possível concluir a solicitação.'));
    }
    this.notify();
  }

  async send(): Promise<void> {
    const text = this.reply.trim();
    if (this.busy || !this.ticket || text.length < agencyTicketReplyLength.min) return;
    const showOutcome = outcomeSnackBar(this.api);
    const { status } = this;
    const { version } = this.ticket;
    // The key isn't sent, because `version` already prevents a second reply. It marks this attempt, so that
    // `forgetArrived` can find the reply among the messages after `known` if the response was lost.
    const isFirst = this.drafts.read(this.form)?.attempted !== text;
    const attempt = this.drafts.requestKey(this.form, text);
    if (isFirst) this.drafts.write(this.form, { known: `${this.ticket.messages.length}` });
    this.busy = true;
    this.notify();
    try {
      await this.api.request('POST', `${this.path}/reply`, { body: { text, status, version } });
      this.sent(attempt);
      await this.load();
    } catch (error) {
      this.chosen = status;
      // Loads new messages, because the back-end refuses a reply until the user has seen them.
      await this.load({ quiet: true });
      if (this.drafts.read(this.form)?.requestKey === attempt) {
        showOutcome(failureText(error, tr('Não foi possível concluir a solicitação.')));
      }
    }
    this.busy = false;
    this.notify();
  }

  dispose(): void {
    this.loads.end();
    this.clearListeners();
  }

  private sent(attempt: string): void {
    this.drafts.sent(this.form, attempt);
    this.chosen = undefined;
  }

  /**
   * Deletes the draft if the reply has arrived after all. After a lost response this may only be known when the page is
   * opened again.
   */
  private forgetArrived(): void {
    const { reply, attempted, known, requestKey } = this.drafts.read(this.form) ?? {};
    if (requestKey === undefined || reply?.trim() !== attempted) return;
    const news = this.ticket!.messages.slice(Number(known));
    if (news.some(({ text }) => text === attempted)) this.sent(requestKey);
  }
}
