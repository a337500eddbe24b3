import { failureText } from '../../data/api_failure.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import type { LivePerson } from '../../people/live_person.ts';
import { firstReportCategory, reportLive, reportReceived } from '../../people/report_reasons.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { LiveController } from '../room/live_controller.ts';
import { type ModerationAction, muteDurations, shortestReason } from './moderation_rules.ts';
import { type RoomModeration, readRoomModeration } from './room_moderation.ts';

/** What somebody wants to report or to see to: a line, a person, or without either the live itself. */
export interface SafetySubject {
  message?: LiveMessage;
  person?: LivePerson;
}

interface ActionForm {
  kind: 'action';
  action: ModerationAction;
  targetId: string;
}

type SafetyForm = { kind: 'report' } | ActionForm;

/**
 * Reports and moderation about one subject. It lives as long as the page is in the room, so that a form whose sheet was
 * closed half-way is found as it was left.
 */
export class LiveSafety extends Notifier {
  /** Nothing while the menu is shown. */
  form: SafetyForm | undefined;
  error: string | undefined;
  /** The confirmation of what was sent last. */
  notice: string | undefined;
  /** Details of a report, or the reason of an action. */
  text = '';
  category = firstReportCategory;
  /** How far a ban reaches that the host of an audio room pronounces. */
  scope: 'room' | 'host' = 'room';
  durationSeconds = muteDurations[0]!;
  submitting = false;
  loading = false;

  private isShown = false;
  private lastDeed: { content: string; key: string } | undefined;

  constructor(
    readonly controller: LiveController,
    private readonly subject: SafetySubject,
    /** What was loaded for one subject serves the others at once. */
    private readonly known: { moderation?: RoomModeration } = {},
  ) {
    super();
  }

  /** Absent until it has been loaded, and for everybody who doesn't moderate. */
  get moderation(): RoomModeration | undefined {
    return this.known.moderation;
  }

  get message(): LiveMessage | undefined {
    return this.subject.message;
  }

  get person(): LivePerson | undefined {
    return this.subject.person ?? this.subject.message?.user;
  }

  /** Who hides, hides from everybody: there is nobody whom a command could reach. */
  get isKnown(): boolean {
    return this.person !== undefined && this.person.id !== '';
  }

  get canReport(): boolean {
    const { hosting, userId } = this.controller;
    if (this.message) return this.message.user.id !== userId;
    return this.person === undefined && !hosting;
  }

  /** What the user may do about the person now. */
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

  /** Whether the user may lift what restricts this person. */
  canRelease(personId: string): boolean {
    const isModerator = this.moderation?.moderators.some(({ id }) => id === personId);
    return personId !== this.controller.userId && (!isModerator || this.moderation?.canManageModerators === true);
  }

  /** A ban can reach beyond this room. */
  get hasScopes(): boolean {
    const { hosting, room } = this.controller;
    return hosting && room?.audioOnly === true && this.form?.kind === 'action' && this.form.action === 'ban';
  }

  /** A report that was begun and not sent. */
  get isUnsentReport(): boolean {
    return this.form?.kind === 'report' && this.text.trim() !== '';
  }

  /** The sheet has opened. */
  open(): void {
    this.isShown = true;
    this.error = undefined;
    this.notice = undefined;
    if (this.controller.chat.canModerate) void this.load();
  }

  /** The sheet is gone. A form in which nothing was written doesn't come back. */
  close(): void {
    this.isShown = false;
    if (this.text.trim() === '' && !this.submitting) this.form = undefined;
  }

  async load(): Promise<void> {
    const { api, room, serverNow } = this.controller;
    if (!room) return;
    this.change({ loading: true, error: undefined });
    try {
      const answer = await api.request('GET', `/lives/${encodeURIComponent(room.id)}/moderation`);
      this.known.moderation = readRoomModeration(answer, serverNow);
    } catch (error) {
      this.error = reasonOf(error);
    }
    this.change({ loading: false });
  }

  choose(action: ModerationAction, targetId: string): void {
    this.begin({ kind: 'action', action, targetId });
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

  /** Sends the form. Whoever has closed it meanwhile, or left the live, is told what became of it where they are. */
  async submit(): Promise<void> {
    const { form, controller } = this;
    const { room } = controller;
    if (this.submitting || !form || !room) return;
    if (form.kind === 'action' && this.text.trim().length < shortestReason) {
      this.change({ error: tr('Explique o motivo com pelo menos 5 caracteres.') });
      return;
    }
    const tell = outcomeSnackBar(controller.api);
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
      // With the live's page the form is gone too: this is the last chance to send it.
      const again = { label: tr('Tentar novamente'), onPress: () => void this.submit() };
      if (!this.isShown) tell(reason, { action: isFinalRefusal(error) ? undefined : again });
      return;
    }
    const notice = form.kind === 'report' ? tr(reportReceived) : tr('Ação aplicada à sala.');
    // The same deed given again later is a new one.
    this.lastDeed = undefined;
    this.change({ form: undefined, text: '', notice, submitting: false });
    if (!this.isShown) tell(notice);
    else {
      if (controller.chat.canModerate) await this.load();
      // Whoever was refused the room may still report it, and should read that it has arrived.
      if (controller.phase !== 'failed') await controller.sync.refresh();
    }
  }

  /** The same deed keeps its key, so that a second attempt counts once. */
  private async command(roomId: string, { action, targetId }: ActionForm): Promise<void> {
    const deed = {
      targetId,
      action,
      reason: this.text.trim(),
      ...(this.hasScopes && { scope: this.scope }),
      ...(action === 'mute' && { durationSeconds: this.durationSeconds }),
    };
    const content = JSON.stringify(deed);
    if (this.lastDeed?.content !== content) this.lastDeed = { content, key: randomUuid() };
    await this.controller.api.request('POST', `/lives/${encodeURIComponent(roomId)}/moderation`, {
      body: { ...deed, idempotencyKey: this.lastDeed.key },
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
