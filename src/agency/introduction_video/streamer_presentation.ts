import { maxIntroductionVideoSize } from '../../../contract/request_limits.ts';
import { introductionLength } from '../../../contract/text_lengths.ts';
import type { OrvikApi } from '../../data/api.ts';
import { connectionFailure, failureText } from '../../data/api_failure.ts';
import { base64 } from '../../data/base64.ts';
import { jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { logStep } from '../../toolkit/step_log.ts';
import { type AgencyMembership, readMembership } from '../agency_membership.ts';

/** A member's introduction for the agency: text, contact number and video. */
export class StreamerPresentation extends Notifier {
  message: string;
  whatsapp: string;
  video: File | undefined;
  busy = false;
  /** The upload progress from 0 to 1. */
  sent = 0;
  notice: string | undefined;
  /** The errors of the fields, once the user has tried to send them. */
  problems: { message?: string; whatsapp?: string } = {};
  /** The upload of this video is unconfirmed, because its response was lost. */
  private isUnconfirmed = false;
  private version: unknown;
  private readonly isSameSession: () => boolean;

  constructor(
    private readonly api: OrvikApi,
    private readonly membership: AgencyMembership,
  ) {
    super();
    this.isSameSession = api.watchSession();
    this.message = membership.message;
    this.whatsapp = membership.whatsapp;
    this.version = membership.version;
  }

  edit(changes: { message?: string; whatsapp?: string }): void {
    Object.assign(this, changes);
    if (Object.keys(this.problems).length > 0) this.problems = this.findProblems();
    this.notify();
  }

  choose(video: File): void {
    if (video.size > maxIntroductionVideoSize) this.notice = tr('O vídeo deve ter até 12 MB.');
    else {
      this.video = video;
      this.isUnconfirmed = false;
      this.notice = undefined;
    }
    this.notify();
  }

  /** Returns whether the agency has received the introduction. */
  async send(): Promise<boolean> {
    if (this.busy) return false;
    this.problems = this.findProblems();
    const { video } = this;
    const hasProblems = Object.keys(this.problems).length > 0;
    if (hasProblems || !video) {
      if (!hasProblems) this.notice = tr('Grave ou selecione seu vídeo de 10 segundos.');
      this.notify();
      return false;
    }
    const showOutcome = outcomeSnackBar(this.api, this);
    this.busy = true;
    this.sent = 0;
    this.notice = undefined;
    this.notify();
    try {
      // The agency may have changed the membership while the user was recording.
      const hasArrived = await this.catchUp();
      if (!(this.isUnconfirmed && hasArrived)) await this.upload(video);
      return true;
    } catch (error) {
      logStep('introduction video: not sent', error);
      this.notice = failureText(error, tr('Não foi possível enviar. Tente novamente.'));
      showOutcome(`${tr('Apresentação do streamer')}: ${this.notice}`);
      return false;
    } finally {
      this.busy = false;
      this.notify();
    }
  }

  private async upload(video: File): Promise<void> {
    const path = `/agency/membership/${encodeURIComponent(this.membership.id)}/presentation`;
    const body = { version: this.version, ...this.written(), dataBase64: await base64(video) };
    const onProgress = (share: number) => {
      this.sent = share;
      this.notify();
    };
    // Reading the video takes a moment, in which another user may have signed in.
    if (!this.isSameSession()) throw connectionFailure('Este vínculo já terminou.');
    try {
      await this.api.request('POST', path, { body, onProgress });
    } catch (error) {
      this.isUnconfirmed ||= !isFinalRefusal(error);
      throw error;
    }
  }

  /** Loads the current version of the membership. Returns whether the last upload seems to have arrived. */
  private async catchUp(): Promise<boolean> {
    const { current } = await this.api.request('GET', '/agency/membership');
    const now = readMembership(jsonMap(current));
    // Checked now, because the upload may take minutes.
    if (now.id !== this.membership.id) throw connectionFailure('Este vínculo já terminou.');
    if (now.version === this.version) return false;
    this.version = now.version;
    const { message, whatsapp } = this.written();
    const isAsSent = now.hasVideo && now.message === message && now.whatsapp === whatsapp;
    const before = this.membership;
    const wasSo = before.hasVideo && before.message === message && before.whatsapp === whatsapp;
    // If the user only changed the video, the only sign of the upload is that the review has started again.
    return isAsSent && (!wasSo || now.platformStatus !== before.platformStatus);
  }

  private written() {
    return { message: this.message.trim(), whatsapp: this.whatsapp.trim() };
  }

  private findProblems() {
    const { message, whatsapp } = this.written();
    return {
      ...(message.length < introductionLength.min && { message: tr('Conte um pouco sobre você.') }),
      ...(whatsapp === '' && { whatsapp: tr('Informe seu contato para a agência.') }),
    };
  }
}
