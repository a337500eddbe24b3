import { ticketSubjectLength, ticketTextLength } from '../../contract/text_lengths.ts';
import type { OrvikApi } from '../data/api.ts';
import { connectionFailure, failureText } from '../data/api_failure.ts';
import { jsonMap, jsonText } from '../data/json.ts';
import { retryOnce } from '../data/retry.ts';
import { tr } from '../i18n/locale.ts';
import type { Drafts } from '../session/drafts.ts';
import { isShownOnPage, outcomeSnackBar } from '../session/outcome_snack_bar.ts';
import { Notifier } from '../toolkit/notifier.ts';

interface TicketFields {
  department: string;
  subject: string;
  body: string;
}

/** The form of a new ticket. Its content is stored as a draft until the ticket has been created. */
export class NewTicket extends Notifier {
  sending = false;
  error: string | undefined;
  /** Validation errors from the last attempt to send. */
  problems: Partial<TicketFields> = {};

  private readonly form: string;
  private readonly beginning: TicketFields;

  constructor(
    private readonly api: OrvikApi,
    private readonly drafts: Drafts,
    /** The statement entry that the ticket is about. */
    statementReference?: string,
  ) {
    super();
    this.form = `support.new${statementReference === undefined ? '' : `:${statementReference}`}`;
    this.beginning =
      statementReference === undefined
        ? { department: 'support', subject: '', body: '' }
        : {
            department: 'finance',
            subject: 'Ajuda com uma movimentação',
            body: `Referência do extrato: ${statementReference}\n\nDescreva o que aconteceu: `,
          };
  }

  get fields(): TicketFields {
    return { ...this.beginning, ...this.drafts.read(this.form) };
  }

  edit(field: keyof TicketFields, text: string): void {
    this.drafts.write(this.form, { [field]: text });
    const { [field]: _, ...others } = this.problems;
    this.problems = others;
    this.notify();
  }

  /** Sends the form. Resolves to the new ticket's id, or to `undefined` if a field is invalid or the request fails. */
  async send(): Promise<string | undefined> {
    if (this.sending) return undefined;
    const { department, ...texts } = this.fields;
    const subject = texts.subject.trim();
    const body = texts.body.trim();
    this.problems = {
      ...(subject.length < ticketSubjectLength.min && {
        subject: tr('Descreva o assunto em pelo menos 5 caracteres.'),
      }),
      ...(body.length < ticketTextLength.min && { body: tr('Explique o que aconteceu em pelo menos 10 caracteres.') }),
    };
    this.error = undefined;
    this.sending = Object.keys(this.problems).length === 0;
    this.notify();
    if (!this.sending) return undefined;
    const showOutcome = outcomeSnackBar(this.api, this);
    const requestKey = this.drafts.requestKey(this.form, [department, subject, body].join('\0'));
    try {
      const ticket = { subject, body, department, requestKey };
      const request = () => this.api.request('POST', '/support/tickets', { body: ticket });
      const response = await retryOnce(this.api, request, () => isShownOnPage(this));
      const id = jsonText(jsonMap(response.ticket).id);
      if (!id) throw connectionFailure('O servidor enviou uma resposta inesperada. Tente novamente.');
      this.drafts.sent(this.form, requestKey);
      showOutcome(tr('Solicitação enviada'));
      return id;
    } catch (error) {
      this.error = failureText(error, tr('Não foi possível concluir a solicitação.'));
      showOutcome(`${subject}: ${this.error}`);
      return undefined;
    } finally {
      this.sending = false;
      this.notify();
    }
  }
}
