import { agencyTicketSubjectLength, agencyTicketTextLength } from '../../../contract/text_lengths.ts';
import { tr } from '../../i18n/locale.ts';
import type { Drafts } from '../../session/drafts.ts';
import { Notifier } from '../../toolkit/notifier.ts';

interface RequestFields {
  subject: string;
  text: string;
}

const form = 'agency.support';

/** A question to the user's agency. Saved as a draft until it is sent. */
export class AgencyRequest extends Notifier {
  /** The errors of the fields from the last attempt to send. */
  problems: Partial<RequestFields> = {};

  constructor(private readonly drafts: Drafts) {
    super();
  }

  get fields(): RequestFields {
    return { subject: '', text: '', ...this.drafts.read(form) };
  }

  get trimmed(): RequestFields {
    const { subject, text } = this.fields;
    return { subject: subject.trim(), text: text.trim() };
  }

  edit(field: keyof RequestFields, value: string): void {
    this.drafts.write(form, { [field]: value });
    const { [field]: _, ...others } = this.problems;
    this.problems = others;
    this.notify();
  }

  /** Returns whether the fields are valid. */
  check(): boolean {
    const { subject, text } = this.trimmed;
    this.problems = {
      ...(subject.length < agencyTicketSubjectLength.min && { subject: tr('Escreva pelo menos 5 caracteres') }),
      ...(text.length < agencyTicketTextLength.min && { text: tr('Descreva sua solicitação') }),
    };
    this.notify();
    return Object.keys(this.problems).length === 0;
  }

  /**
   * Prepares sending. `tickets` are the IDs of the existing tickets. For a retry, `before` has those from the first
   * attempt. Call `arrived` when the agency has received the question: it deletes the draft, unless another one was
   * started.
   */
  send(tickets: readonly string[]): { before: readonly string[] | undefined; arrived: () => void } {
    const { subject, text } = this.trimmed;
    const content = `${subject}\0${text}`;
    const { attempted, known } = this.drafts.read(form) ?? {};
    const before = attempted === content ? known?.split('\0') : undefined;
    const attempt = this.drafts.requestKey(form, content);
    if (!before) this.drafts.write(form, { known: tickets.join('\0') });
    return { before, arrived: () => this.drafts.sent(form, attempt) };
  }
}
