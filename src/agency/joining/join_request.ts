import { introductionLength } from '../../../contract/text_lengths.ts';
import type { OrvikApi } from '../../data/api.ts';
import { failureText } from '../../data/api_failure.ts';
import { type JsonMap, jsonMap, jsonText, requiredMap } from '../../data/json.ts';
import { tr } from '../../i18n/locale.ts';
import { digitsIn } from '../../i18n/typed_digits.ts';
import type { Drafts } from '../../session/drafts.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { readMembership } from '../agency_membership.ts';

const form = 'agency.join';
const minCodeLength = 4;
const maxCodeLength = 18;

/** An agency as users outside of it see it. */
export interface FoundAgency {
  name: string;
  /** Sent back unchanged. */
  code: unknown;
  country: string;
  ownerName: string;
  description: string;
  isRecruiting: boolean;
}

/** Finds an agency by its code and requests to join it. The text is saved as a draft until it is sent. */
export class AgencyJoin extends Notifier {
  agency: FoundAgency | undefined;
  error: string | undefined;
  busy = false;

  constructor(
    private readonly api: OrvikApi,
    private readonly drafts: Drafts,
  ) {
    super();
  }

  get fields() {
    return { code: '', message: '', whatsapp: '', ...this.drafts.read(form) };
  }

  /** Clears the found agency, because it belongs to the old code. */
  editCode(text: string): void {
    this.drafts.write(form, { code: digitsIn(text).slice(0, maxCodeLength) });
    this.agency = undefined;
    this.notify();
  }

  edit(field: 'message' | 'whatsapp', text: string): void {
    this.drafts.write(form, { [field]: text });
    this.notify();
  }

  async search(): Promise<void> {
    if (this.busy) return;
    const { code } = this.fields;
    if (code.length < minCodeLength) {
      this.refuse(tr('Informe o código recebido da agência.'));
      return;
    }
    this.agency = undefined;
    await this.run(async () => {
      const response = await this.api.request('GET', `/agency/directory/${encodeURIComponent(code)}`);
      const agency = requiredMap(response.agency, 'agency');
      this.agency = {
        name: jsonText(agency.name) ?? '',
        code: agency.code,
        country: jsonText(agency.country) ?? '',
        ownerName: jsonText(agency.ownerName) ?? '',
        description: jsonText(agency.description) ?? '',
        isRecruiting: agency.recruiting === true,
      };
    });
  }

  /** Returns whether the agency has received the request. */
  async join(): Promise<boolean> {
    const { agency } = this;
    if (this.busy || !agency) return false;
    const message = this.fields.message.trim();
    const whatsapp = this.fields.whatsapp.trim();
    if (message.length < introductionLength.min || whatsapp === '') {
      this.refuse(tr('Preencha sua apresentação e o WhatsApp com código do país.'));
      return false;
    }
    return this.run(async () => {
      const body = { code: agency.code, message, whatsapp };
      const attempt = this.drafts.requestKey(form, JSON.stringify(body));
      await this.ask(body);
      this.drafts.sent(form, attempt);
    });
  }

  /** If the response is lost, checks whether a request is now pending at this agency. */
  private async ask(body: JsonMap): Promise<void> {
    try {
      await this.api.request('POST', '/agency/membership', { body });
    } catch (error) {
      const { current } = await this.api.request('GET', '/agency/membership').catch(() => ({}) as JsonMap);
      const { status, agency } = readMembership(jsonMap(current));
      if (status !== 'pending' || agency.code !== jsonText(body.code)) throw error;
    }
  }

  private refuse(error: string): void {
    this.error = error;
    this.notify();
  }

  private async run(work: () => Promise<void>): Promise<boolean> {
    this.busy = true;
    this.error = undefined;
    this.notify();
    try {
      await work();
      return true;
    } catch (error) {
      this.error = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
      return false;
    } finally {
      this.busy = false;
      this.notify();
    }
  }
}
