import { failureText } from '../../data/api_failure.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LiveRoom } from '../room/live_room.ts';
import type { PkDuration } from './round_lengths.ts';

interface Attempt {
  readonly key: string;
  readonly roomId: string;
  /** The battle that was known when the attempt began. */
  readonly battleId: string | undefined;
}

/** The state of the host's battle sheet: who can be invited, the length of the round, and errors. */
export class HostSheetState extends Notifier {
  loading = false;
  error: string | undefined;

  private found: readonly LiveRoom[] | undefined;
  private readonly loads = new StaleGuard();
  private wasFree: boolean;
  private chosenDuration: PkDuration = 180;
  /**
   * An invitation without a response may have arrived. Retries reuse its idempotency key until the outcome is known.
   */
  private attempt: Attempt | undefined;
  /** The value of `standing` before an action whose response was lost. */
  private unanswered: string | undefined;
  private isOpen = true;
  private readonly stopFollowing: () => void;

  constructor(
    private readonly controller: LiveController,
    /** Called when a round has begun or the host has left the duo. */
    private readonly onDone: () => void,
  ) {
    super();
    this.wasFree = this.isFree;
    this.stopFollowing = controller.addListener(() => this.follow());
    void this.load();
  }

  /** Hosts who can be invited; during a duo only the partner. Undefined until they are loaded. */
  get candidates(): readonly LiveRoom[] | undefined {
    const { duoPartner } = this.battles;
    return duoPartner ? [duoPartner] : this.found;
  }

  get duration(): PkDuration {
    return this.chosenDuration;
  }

  chooseDuration(duration: PkDuration): void {
    this.chosenDuration = duration;
    this.attempt = undefined;
    this.notify();
  }

  /** The previous list stays visible while a new one loads. */
  load(): Promise<void> {
    this.error = undefined;
    return this.find();
  }

  private async find(): Promise<void> {
    const current = this.loads.begin();
    this.loading = true;
    this.notify();
    try {
      const found = this.battles.duoPartner ? this.found : await this.battles.pkCandidates();
      if (!current()) return;
      this.found = found;
    } catch (error) {
      if (!current()) return;
      this.error = failureText(error, tr('Não foi possível carregar os criadores.'));
    }
    this.loading = false;
    this.notify();
  }

  invite(room: LiveRoom): Promise<void> {
    if (this.attempt?.roomId !== room.id) {
      this.attempt = { key: randomUuid(), roomId: room.id, battleId: this.battles.pk?.id };
    }
    const { key } = this.attempt;
    return this.act(async () => {
      await this.battles.invitePk(room.id, this.duration, key);
      if (this.attempt?.key === key) this.attempt = undefined;
    });
  }

  respond(accept: boolean): Promise<void> {
    return this.act(() => this.battles.respondPk(accept));
  }

  cancel(): Promise<void> {
    return this.act(() => this.battles.cancelPk());
  }

  async leaveDuo(): Promise<void> {
    await this.act(() => this.battles.leaveDuo());
    if (this.isOpen && !this.battles.inDuo) this.onDone();
  }

  dispose(): void {
    this.isOpen = false;
    this.stopFollowing();
    this.clearListeners();
  }

  private get battles() {
    return this.controller.features.battles;
  }

  /** Whether the host is in no duo and has no open invitation. */
  private get isFree(): boolean {
    const { pk, inDuo } = this.battles;
    return !inDuo && pk?.terminal !== false;
  }

  private get standing(): string {
    const { pk, inDuo } = this.battles;
    return `${pk?.id} ${pk?.status} ${inDuo}`;
  }

  private async act(action: () => Promise<void>): Promise<void> {
    const before = this.standing;
    const tell = outcomeSnackBar(this.controller.api);
    this.error = undefined;
    this.notify();
    try {
      await action();
      if (this.isOpen && this.battles.pk?.active) this.onDone();
    } catch (error) {
      this.error = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
      this.unanswered = isFinalRefusal(error) ? undefined : before;
      if (this.isOpen) return this.follow();
      // After a lost response, the battle's state shows whether the action took effect.
      if (this.unanswered !== undefined) await this.battles.refreshPk();
      if (this.standing === before) tell(this.error);
    }
  }

  private follow(): void {
    const { pk } = this.battles;
    // A new battle means that the invitation arrived, or that another battle replaced it. The key isn't needed any
    // more.
    if (this.attempt && pk && pk.id !== this.attempt.battleId) this.attempt = undefined;
    if (this.unanswered !== undefined && this.unanswered !== this.standing) {
      // The action took effect although its response was lost.
      this.unanswered = undefined;
      this.error = undefined;
      if (pk?.active) this.onDone();
    }
    // The list was loaded during an invitation, and lacks the other host of that invitation.
    const { isFree } = this;
    if (isFree && !this.wasFree) void this.find();
    this.wasFree = isFree;
    this.notify();
  }
}
