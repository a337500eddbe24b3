import { muteDurations } from '../../../contract/request_limits.ts';
import { moderationReasonLength } from '../../../contract/text_lengths.ts';
import { failureText } from '../../data/api_failure.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { RetryKey } from '../../data/retry_key.ts';
import { tr } from '../../i18n/locale.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import type { LivePerson } from '../../people/live_person.ts';
import { defaultReportReason, reportLive, reportReceived } from '../../people/report_reasons.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { ModerationAction } from './moderation_rules.ts';
import { type RoomModeration, readRoomModeration } from './room_moderation.ts';

/** What is reported or moderated: a chat line, a person, or if both are missing the live itself. */
export interface SafetySubject {
  message?: LiveMessage;
  person?: LivePerson;
}

interface ActionForm {
  kind: 'action';
  action: ModerationAction;
  /** A `LivePerson`, or an entry of the moderation lists. */
  target: Pick<LivePerson, 'id' | 'name'>;
}

type SafetyForm = { kind: 'report' } | ActionForm;

/**
 * Reports and moderation about one subject. Kept as long as the user is in the room, so that a half-written form is
 * restored when its sheet reopens.
 */
export class LiveSafety extends Notifier {
  /** Undefined while the menu is shown. */
  form: SafetyForm | undefined;
  error: string | undefined;
  /** Confirms the last report or action. */
  notice: string | undefined;
  /** The details of a report, or the reason for an action. */
  text = '';
  category = defaultReportReason;
  /** Whether a ban by the host of an audio room applies to this room or to all lives of that host. */
  scope: 'room' | 'host' = 'room';
  durationSeconds = muteDurations[0]!;
  submitting = false;
  loading = false;

  private isShown = false;
  private readonly commandKey = new RetryKey();

  constructor(
    readonly controller: LiveController,
    private readonly subject: SafetySubject,
    /** Shared by all subjects of a room, so that moderation data is shown at once. */
    private readonly known: { moderation?: RoomModeration } = {},
  ) {
    super();
  }

  /** Undefined until it has loaded, and for users who don't moderate. */
  get moderation(): RoomModeration | undefined {
    return this.known.moderation;
  }

  get message(): LiveMessage | undefined {
    return this.subject.message;
  }

  get person(): LivePerson | undefined {
    return this.subject.person ?? this.subject.message?.user;
  }

  /** Anonymous users have no id, so they can't be moderated. */
  get isKnown(): boolean {
    return this.person !== undefined && this.person.id !== '';
  }

  get canReport(): boolean {
    const { isHosting, userId } = this.controller;
    if (this.message) return this.message.user.id !== userId;
    return this.person === undefined && !isHosting;
  }

  /** The actions that the user may take against the person now. */
  get commands(): readonly ModerationAction[] {
    const { person, moderation } = this;
    const { userId, room, chat } = this.controller;
    if (!chat.canModerate || !person || !this.isKnown || !moderation) return [];
    if (person.id === userId || person.id === room?.host.id) return [];
    const isModerator = moderation.moderators.some(({ id }) => id === person.id);
    if (isModerator && !moderation.canManageModerators) return [];
    const naming = isModerator ? 'demote' : 'promote';
    return ['mute', 'unmute', 'remove', 'ban', ...(moderation.canManageModerators ? ([naming] as const) : [])];
  }

  /** Whether the user may lift the restrictions of this person. */
  canRelease(personId: string): boolean {
    const isModerator = this.moderation?.moderators.some(({ id }) => id === personId);
    return personId !== this.controller.userId && (!isModerator || this.moderation?.canManageModerators === true);
  }

  /** Whether the form asks how far a ban applies. */
  get hasScopes(): boolean {
    const { isHosting, room } = this.controller;
    return isHosting && room?.audioOnly === true && this.form?.kind === 'action' && this.form.action === 'ban';
  }

  /** Whether a report has been started but not sent. */
  get isUnsentReport(): boolean {
    return this.form?.kind === 'report' && this.text.trim() !== '';
  }

  /** Called when the sheet opens. */
  open(): void {
    this.isShown = true;
    this.error = undefined;
    this.notice = undefined;
    if (this.controller.chat.canModerate) void this.load();
  }

  /** Called when the sheet closes. A form without text isn't restored. */
  close(): void {
    this.isShown = false;
    if (this.text.trim() === '' && !this.submitting) this.form = undefined;
  }

  async load(): Promise<void> {
    const { api, room, serverNow } = this.controller;
    if (!room) return;
    this.change({ loading: true, error: undefined });
    try {
      const response = await api.request('GET', `/lives/${encodeURIComponent(room.id)}/moderation`);
      this.known.moderation = readRoomModeration(response, serverNow);
    } catch (error) {
      this.error = reasonOf(error);
    }
    this.change({ loading: false });
  }

  choose(action: ModerationAction, target: ActionForm['target']): void {
    this.begin({ kind: 'action', action, target });
    this.change({ scope: 'room' });
  }

  report(): void {
    this.begin({ kind: 'report' });
  }

  cancel(): void {
    this.change({ form: undefined });
  }

  edit(changes: Partial<Pick<LiveSafety, 'text' | 'category' | 'scope' | 'durationSeconds'>>): void {
    this.change(changes);
  }

  /** Sends the form. If its sheet was closed meanwhile, a snack bar shows the result. */
  async submit(): Promise<void> {
    const { form, controller } = this;
    const { room } = controller;
    if (this.submitting || !form || !room) return;
    if (form.kind === 'action' && this.text.trim().length < moderationReasonLength.min) {
      this.change({ error: tr('Explique o motivo com pelo menos 5 caracteres.') });
      return;
    }
    const showOutcome = outcomeSnackBar(controller.api);
    const subject = form.kind === 'action' ? `${form.target.name}: ` : '';
    this.change({ submitting: true, error: undefined });
    try {
      if (form.kind === 'report') {
        const { category, text: description, message } = this;
        await reportLive(controller.api, room.id, { category, description, ...(message && { eventId: message.id }) });
      } else {
        await this.command(room.id, form);
      }
    } catch (error) {
      const reason = reasonOf(error);
      this.change({ submitting: false, error: reason });
      // After the live's page has closed, the form can't be opened again, so the snack bar offers a retry.
      const again = { label: tr('Tentar novamente'), onPress: () => void this.submit() };
      if (!this.isShown) showOutcome(subject + reason, { action: isFinalRefusal(error) ? undefined : again });
      return;
    }
    const notice = form.kind === 'report' ? tr(reportReceived) : tr('Ação aplicada à sala.');
    this.commandKey.settle();
    this.change({ form: undefined, text: '', notice, submitting: false });
    if (!this.isShown) showOutcome(subject + notice);
    else {
      if (controller.chat.canModerate) await this.load();
      // A user who was refused access can still report the live. A refresh would replace the confirmation with an
      // error.
      if (controller.phase !== 'failed') await controller.sync.refresh();
    }
  }

  private async command(roomId: string, { action, target }: ActionForm): Promise<void> {
    const deed = {
      targetId: target.id,
      action,
      reason: this.text.trim(),
      ...(this.hasScopes && { scope: this.scope }),
      ...(action === 'mute' && { durationSeconds: this.durationSeconds }),
    };
    await this.controller.api.request('POST', `/lives/${encodeURIComponent(roomId)}/moderation`, {
      body: { ...deed, idempotencyKey: this.commandKey.for(deed) },
    });
  }

  private begin(form: SafetyForm): void {
    this.change({ form, text: '', error: undefined, notice: undefined });
  }

  private change(changes: Partial<LiveSafety>): void {
    Object.assign(this, changes);
    this.notify();
  }
}

function reasonOf(error: unknown): string {
  return failureText(error, tr('Não foi possível concluir. Tente novamente.'));
}
