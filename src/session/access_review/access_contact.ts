/*
 * Sends the stored draft of the contact form to the support team and publishes the progress to its
 * subscribers. The text stays in `Drafts`, so a failed attempt loses nothing and another instance
 * can repeat it.
 */
import type { OrvikApi } from '../../data/api.ts';
import { failureText } from '../../data/api_failure.ts';
import { tr } from '../../i18n/locale.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { Drafts } from '../drafts.ts';

export const contactForm = 'access.contact';

/** Sends a message to the support team without a session. */
export class AccessContact extends Notifier {
  sending = false;
  /** The back-end has received the message. The form can't be sent again. */
  sent = false;
  error: string | undefined;

  constructor(
    private readonly api: OrvikApi,
    private readonly drafts: Drafts,
  ) {
    super();
  }

  async send(): Promise<void> {
    if (this.sending || this.sent) return;
    this.sending = true;
    this.error = undefined;
    this.notify();
    // Without a draft, or with one field missing, empty strings are sent and the back-end decides.
    const { email = '', body = '' } = this.drafts.read(contactForm) ?? {};
    const letter = { email: email.trim(), body: body.trim() };
    // The key is requested for the trimmed letter, so ' ana' and 'ana' count as the same message.
    const requestKey = this.drafts.requestKey(contactForm, JSON.stringify(letter));
    try {
      await this.api.request('POST', '/access/contact', { auth: false, body: { ...letter, requestKey } });
      this.sent = true;
      this.drafts.sent(contactForm, requestKey);
    } catch (error) {
      this.error = failureText(error, tr('Não foi possível concluir a solicitação.'));
    } finally {
      this.sending = false;
      this.notify();
    }
  }
}
