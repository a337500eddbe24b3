import { tr } from '../../i18n/locale.ts';
import type { Drafts } from '../../session/drafts.ts';
import { Notifier } from '../../toolkit/notifier.ts';

interface RequestFields {
  subject: string;
  text: string;
}

const form = 'agency.support';
const shortest = 5;
export const longest = { subject: 150, text: 3000 };

/** What somebody wants to ask their agency. It lives among the drafts until the agency has it. */
export class AgencyRequest extends Notifier {
  /** What is wrong with the fields, since they were last to be sent. */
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

  /** Tells whether it can be sent. */
  check(): boolean {
    const { subject, text } = this.trimmed;
    this.problems = {
      ...(subject.length < shortest && { subject: tr('Escreva pelo menos 5 caracteres') }),
      ...(text.length < shortest && { text: tr('Descreva sua solicitação') }),
    };
    this.notify();
    return Object.keys(this.problems).length === 0;
  }

  /**
   * Begins to send it, with the ids of the tickets that there are. `before` are those of its first attempt, if this is
   * another one; `arrived` is called when the agency has it: the draft ends, unless another has been begun.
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
