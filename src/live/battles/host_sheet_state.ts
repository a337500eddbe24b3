import type { PkDuration } from '../../../contract/request_limits.ts';
import { connectionFailure, failureText } from '../../data/api_failure.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { ServerState } from '../../data/server_state.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LiveRoom } from '../room/live_room.ts';

interface Attempt {
  readonly key: string;
  readonly roomId: string;
  /** The battle that was known when the attempt began. */
  readonly battleId: string | undefined;
}

/** The lives that can be invited. During a duo only the partner can be invited, so no list is loaded then. */
class Candidates extends ServerState<readonly LiveRoom[] | undefined> {
  constructor(private readonly controller: LiveController) {
    super(controller.api, connectionFailure('Não foi possível carregar os criadores.'));
  }

  protected async read(): Promise<readonly LiveRoom[] | undefined> {
    const { battles } = this.controller.features;
    return battles.duoPartner ? this.value : battles.pkCandidates();
  }
}

/** The state of the host's battle sheet: who can be invited, the length of the round, and errors. */
export class HostSheetState extends Notifier {
  private readonly found: Candidates;
  private actionError: string | undefined;
  private wasFree: boolean;
  private chosenDuration: PkDuration = 180;
  /**
   * An invitation without a response may have arrived. Retries reuse its idempotency key until the outcome is known.
   */
  private attempt: Attempt | undefined;
  /** The value of `battleState` before an action whose response was lost. */
  private unconfirmedState: string | undefined;
  private isOpen = true;
  private battleId: string | undefined;
  private readonly unsubscribe: () => void;

  constructor(
    private readonly controller: LiveController,
    /** Called when a round has begun or the host has left the duo. */
    private readonly onDone: () => void,
  ) {
    super();
    this.wasFree = this.isFree;
    this.battleId = this.battles.pk?.id;
    this.unsubscribe = controller.subscribe(() => this.follow());
    this.found = new Candidates(controller);
    this.found.subscribe(() => this.notify());
    void this.load();
  }

  /** Hosts who can be invited; during a duo only the partner. Undefined until they are loaded. */
  get candidates(): readonly LiveRoom[] | undefined {
    const { duoPartner } = this.battles;
    return duoPartner ? [duoPartner] : this.found.value;
  }

  get loading(): boolean {
    return this.found.loading;
  }

  /** Why the last action failed, or else why the candidates couldn't be loaded. */
  get error(): string | undefined {
    return this.actionError ?? this.found.error;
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
    this.actionError = undefined;
    return this.found.load();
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
    this.unsubscribe();
    this.found.dispose();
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

  private get battleState(): string {
    const { pk, inDuo } = this.battles;
    return `${pk?.id} ${pk?.status} ${inDuo}`;
  }

  private async act(action: () => Promise<void>): Promise<void> {
    const before = this.battleState;
    const showOutcome = outcomeSnackBar(this.controller.api);
    this.actionError = undefined;
    this.found.failure = undefined;
    this.notify();
    try {
      await action();
      if (this.isOpen && this.battles.pk?.active) this.onDone();
    } catch (error) {
      this.actionError = failureText(error, tr('Não foi possível concluir. Tente novamente.'));
      this.unconfirmedState = isFinalRefusal(error) ? undefined : before;
      if (this.isOpen) return this.follow();
      // After a lost response, the battle's state shows whether the action took effect.
      if (this.unconfirmedState !== undefined) await this.battles.refreshPk();
      if (this.battleState === before) showOutcome(this.actionError);
    }
  }

  private follow(): void {
    const { pk } = this.battles;
    // A new battle means that the invitation arrived, or that another battle replaced it. The key isn't needed any
    // more.
    if (this.attempt && pk && pk.id !== this.attempt.battleId) this.attempt = undefined;
    if (this.unconfirmedState !== undefined && this.unconfirmedState !== this.battleState) {
      // The action took effect although its response was lost.
      this.unconfirmedState = undefined;
      this.actionError = undefined;
      if (pk?.active) this.onDone();
    }
    if (pk && pk.id !== this.battleId) {
      // The error was about an earlier invitation.
      this.actionError = undefined;
      this.battleId = pk.id;
    }
    // The list was loaded during an invitation, and lacks the other host of that invitation.
    const { isFree } = this;
    if (isFree && !this.wasFree) {
      this.found.cancelLoad();
      void this.found.load({ quiet: true });
    }
    this.wasFree = isFree;
    this.notify();
  }
}
