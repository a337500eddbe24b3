import { connectionFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import type { LiveVideoView } from '../../media/video_view.tsx';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveCore } from '../room/live_core.ts';
import { LiveRoom } from '../room/live_room.ts';
import { LiveDuo, PkBattle } from './pk_battle.ts';
import { PkReceiver } from './pk_receiver.ts';
import type { PkDuration } from './round_lengths.ts';

const ticksToRefresh = 5;
/** What keeps failing is tried again after this pause, for as long as the two lives are together. */
const retryDelay = 4_000;

const noSound: LiveVideoView = { stream: undefined, cover: true, mirror: false, muted: true };

interface Opponent {
  /** Of the battle or duo whose media these are. */
  readonly key: string;
  readonly receiver: PkReceiver;
  retry?: ReturnType<typeof setTimeout>;
}

/**
 * The battle and the duo that concern a live, and the picture and sound of the other one. What is said about them comes
 * by several roads and in any order; nothing older than what is known is taken.
 */
export class RoomBattles {
  pk: PkBattle | undefined;
  duo: LiveDuo | undefined;
  /** Something that the host asked for is on its way; one thing at a time. */
  pkBusy = false;

  private pkServerTime: number | undefined;
  /** Its result was closed. */
  private dismissedPkId: string | undefined;
  private ticker: ReturnType<typeof setInterval> | undefined;
  private ticks = 0;
  private refreshing: Promise<void> | undefined;
  private opponent: Opponent | undefined;

  constructor(
    private readonly core: LiveCore,
    /** Whether the room is heard. */
    private readonly isHeard: () => boolean,
  ) {}

  /** Another live is on the screen beside this one. */
  get inDuo(): boolean {
    return this.duo?.active === true || this.pk?.active === true;
  }

  /** The battle, until its result is closed. */
  get visiblePk(): PkBattle | undefined {
    return this.pk?.id === this.dismissedPkId ? undefined : this.pk;
  }

  get duoPartner(): LiveRoom | undefined {
    const pair = this.duo?.active ? this.duo : this.pk?.active ? this.pk : undefined;
    return pair?.otherRoom(this.roomId);
  }

  get pkSeconds(): number {
    return this.pk?.remainingSeconds(this.core.serverNow) ?? 0;
  }

  get opponentHasVideo(): boolean {
    return this.opponent?.receiver.hasVideo === true;
  }

  /** Why the other picture isn't there. */
  get opponentMessage(): string | undefined {
    return this.opponent?.receiver.message;
  }

  opponentVideoView(): LiveVideoView {
    return this.opponent?.receiver.videoView() ?? noSound;
  }

  private get roomId(): string {
    return this.core.room?.id ?? '';
  }

  /** An object with "pk", "duo" and "serverTime", from whatever source. */
  apply(events: JsonMap): void {
    if (!this.core.isOpen) return;
    const serverTime = readInstant(events.serverTime);
    let next: PkBattle | undefined;
    let duo: LiveDuo | undefined;
    try {
      next = isJsonMap(events.pk) ? new PkBattle(events.pk) : undefined;
      duo = isJsonMap(events.duo) ? new LiveDuo(events.duo) : undefined;
    } catch (error) {
      logStep('battle: unreadable', error);
      return;
    }
    if (this.isOld(next, serverTime)) return;
    if (serverTime !== undefined && !(this.pkServerTime !== undefined && serverTime < this.pkServerTime)) {
      this.pkServerTime = serverTime;
      this.core.syncClock(serverTime);
    }
    if ('duo' in events) this.duo = duo?.active && duo.containsRoom(this.roomId) ? duo : undefined;
    this.pk = next?.containsRoom(this.roomId) ? next : undefined;
    const isUnderWay = this.pk?.terminal === false;
    if (isUnderWay) this.dismissedPkId = undefined;
    if (isUnderWay || this.duo) this.ticker ??= setInterval(() => this.tick(), 1_000);
    else this.stopTicking();
    this.syncOpponent();
  }

  /** Whether what has arrived tells less than what is known. */
  private isOld(next: PkBattle | undefined, serverTime: number | undefined): boolean {
    const { pk, pkServerTime } = this;
    const isSame = next !== undefined && next.id === pk?.id;
    const areTimed = serverTime !== undefined && pkServerTime !== undefined;
    if (areTimed && serverTime < pkServerTime && !(isSame && next.revision > pk.revision)) return true;
    if (!pk) return false;
    if (!next) return !pk.terminal && !(areTimed && serverTime > pkServerTime);
    if (!isSame) return pk.invitedAt !== undefined && next.invitedAt !== undefined && next.invitedAt < pk.invitedAt;
    return (
      next.revision < pk.revision ||
      (pk.active && next.pending) ||
      (pk.terminal && !next.terminal) ||
      next.challengerScore < pk.challengerScore ||
      next.opponentScore < pk.opponentScore
    );
  }

  private tick(): void {
    if (!this.core.isOpen) return;
    this.ticks++;
    if (this.ticks % ticksToRefresh === 0 || (this.pk?.active && this.pkSeconds === 0)) void this.refreshPk();
    this.core.notify();
  }

  private stopTicking(): void {
    clearInterval(this.ticker);
    this.ticker = undefined;
  }

  /** Never fails: the next tick asks again. */
  refreshPk(): Promise<void> {
    this.refreshing ??= this.askForPk().finally(() => {
      this.refreshing = undefined;
    });
    return this.refreshing;
  }

  private async askForPk(): Promise<void> {
    const { core } = this;
    if (!core.isOpen || !core.room || core.room.ended) return;
    const current = core.currentJoin();
    try {
      const answer = await core.api.request('GET', this.path());
      if (!current()) return;
      this.apply(answer);
      core.notify();
    } catch (error) {
      logStep('battle: not refreshed', error);
    }
  }

  // What hosts do. Each fails with what is to be told.

  /** Who can be invited. */
  async pkCandidates(): Promise<LiveRoom[]> {
    const { core } = this;
    if (!core.isOpen || !core.hosting || !core.room) return [];
    const { lives } = await core.api.request('GET', `${this.path()}/candidates`);
    return jsonList(lives).map((live) => new LiveRoom(jsonMap(live)));
  }

  invitePk(targetRoomId: string, durationSeconds: PkDuration, idempotencyKey: string): Promise<void> {
    return this.act(() => `${this.path()}/invite`, { targetRoomId, durationSeconds, idempotencyKey });
  }

  respondPk(accept: boolean): Promise<void> {
    return this.act(() => `${this.path(this.pk?.id)}/respond`, { accept });
  }

  async cancelPk(): Promise<void> {
    if (this.pk?.active) throw connectionFailure('A rodada continua até o tempo terminar.');
    await this.act(() => `${this.path(this.pk?.id)}/cancel`);
  }

  async leaveDuo(): Promise<void> {
    if (!this.duo?.active || this.pk?.active) {
      throw connectionFailure('Aguarde a rodada terminar para sair da dupla.');
    }
    await this.act(() => `${this.mediaOwner()}/leave`);
  }

  private async act(path: () => string, body: JsonMap = {}): Promise<void> {
    const { core } = this;
    if (!core.isOpen || !core.hosting || !core.room || core.room.ended || this.pkBusy) {
      throw connectionFailure('A ação não está disponível nesta transmissão.');
    }
    const current = core.currentJoin();
    this.pkBusy = true;
    core.notify();
    try {
      const answer = await core.api.request('POST', path(), { body });
      if (current()) this.apply(answer);
    } catch (error) {
      if (current()) void this.refreshPk();
      throw error;
    } finally {
      this.pkBusy = false;
      core.notify();
    }
  }

  /** Closes the result of a battle that is over. */
  dismissPkResult(): void {
    if (this.pk?.terminal) this.dismissedPkId = this.pk.id;
    this.core.notify();
  }

  private path(battleId?: string): string {
    const pk = `/lives/${encodeURIComponent(this.roomId)}/pk`;
    return battleId === undefined ? pk : `${pk}/${encodeURIComponent(battleId)}`;
  }

  // The other picture

  setSound(enabled: boolean): Promise<void> {
    return this.opponent?.receiver.setSound(enabled) ?? Promise.resolve();
  }

  /** Whose media the other picture is: the duo's, which outlives its rounds, else the battle's. */
  private mediaOwner(): string {
    const { duo, pk } = this;
    return duo?.active
      ? `/lives/${encodeURIComponent(this.roomId)}/duo/${encodeURIComponent(duo.id)}`
      : this.path(pk?.id);
  }

  private syncOpponent(): void {
    const { core } = this;
    const isWanted = core.isOpen && core.phase !== 'failed' && core.peerId !== undefined && !core.room?.ended;
    const key = isWanted && this.inDuo ? this.mediaOwner() : undefined;
    if (this.opponent?.key === key) return;
    this.stopOpponent();
    if (key === undefined) return;
    const opponent: Opponent = { key, receiver: new PkReceiver(core.api, `${key}/media`, () => core.serverNow) };
    this.opponent = opponent;
    opponent.receiver.addListener(() => this.opponentChanged(opponent));
    void opponent.receiver.start(this.isHeard());
  }

  private opponentChanged(opponent: Opponent): void {
    if (!this.core.isOpen || opponent !== this.opponent) return;
    const hasFailed = opponent.receiver.message !== undefined;
    if (!hasFailed) {
      clearTimeout(opponent.retry);
      opponent.retry = undefined;
    } else {
      opponent.retry ??= setTimeout(() => void this.retry(opponent), retryDelay);
    }
    this.core.notify();
  }

  /** Asks first whether the two are still together. */
  private async retry(opponent: Opponent): Promise<void> {
    const isCurrent = () => opponent === this.opponent && this.core.isOpen;
    if (!isCurrent()) return;
    await this.refreshPk();
    if (!isCurrent() || !this.inDuo || opponent.receiver.message === undefined) return;
    this.stopOpponent();
    this.syncOpponent();
    this.core.notify();
  }

  /** The media failed. The clock of the battle goes on. */
  stopOpponent(): void {
    const { opponent } = this;
    this.opponent = undefined;
    clearTimeout(opponent?.retry);
    opponent?.receiver.dispose();
  }

  /** The peer is gone: the other picture ends too. */
  stop(): void {
    this.stopTicking();
    this.stopOpponent();
  }
}
