import type { PkDuration } from '../../../contract/request_limits.ts';
import { connectionFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from '../room/live_controller.ts';
import { LiveRoom } from '../room/live_room.ts';
import { OpponentMedia } from './opponent_media.ts';
import { LiveDuo, PkBattle } from './pk_battle.ts';

const ticksToRefresh = 5;

/**
 * The battle and the duo of a live. Updates come from polls, socket events and responses in any order; stale ones are
 * dropped.
 */
export class RoomBattles {
  pk: PkBattle | undefined;
  duo: LiveDuo | undefined;
  /** True while an action of the host is in flight. Only one runs at a time. */
  pkBusy = false;

  readonly opponent: OpponentMedia;

  private pkServerTime: number | undefined;
  /** The battle whose result the user has closed. */
  private dismissedPkId: string | undefined;
  private ticker: ReturnType<typeof setInterval> | undefined;
  private ticks = 0;
  private refreshing: Promise<void> | undefined;

  constructor(private readonly controller: LiveController) {
    this.opponent = new OpponentMedia(controller, this);
  }

  /** Whether another live is shown beside this one. */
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
    return this.pk?.remainingSeconds(this.controller.serverNow) ?? 0;
  }

  private get roomId(): string {
    return this.controller.room?.id ?? '';
  }

  /** Takes an object with "pk", "duo" and "serverTime" from a poll, an event or a response. */
  apply(events: JsonMap): void {
    if (!this.controller.isOpen) return;
    const serverTime = readInstant(events.serverTime);
    let next: PkBattle | undefined;
    let duo: LiveDuo | undefined;
    try {
      next = isJsonMap(events.pk) ? new PkBattle(events.pk) : undefined;
      duo = isJsonMap(events.duo) ? new LiveDuo(events.duo) : undefined;
    } catch (error) {
      logStep('battle: unreadable update', error);
      return;
    }
    if (this.isOld(next, serverTime)) return;
    if (serverTime !== undefined && !(this.pkServerTime !== undefined && serverTime < this.pkServerTime)) {
      this.pkServerTime = serverTime;
      this.controller.syncClock(events.serverTime);
    }
    if ('duo' in events) this.duo = duo?.active && duo.containsRoom(this.roomId) ? duo : undefined;
    this.pk = next?.containsRoom(this.roomId) ? next : undefined;
    const isUnderWay = this.pk?.terminal === false;
    if (isUnderWay) this.dismissedPkId = undefined;
    if (isUnderWay || this.duo) this.ticker ??= setInterval(() => this.tick(), 1_000);
    else this.stopTicking();
    this.opponent.sync();
  }

  /** Whether the update is stale. */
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
    if (!this.controller.isOpen) return;
    this.ticks++;
    if (this.ticks % ticksToRefresh === 0 || (this.pk?.active && this.pkSeconds === 0)) void this.refreshPk();
    this.controller.notify();
  }

  private stopTicking(): void {
    clearInterval(this.ticker);
    this.ticker = undefined;
  }

  /** Never rejects: the next tick polls again. */
  refreshPk(): Promise<void> {
    this.refreshing ??= this.requestPk().finally(() => {
      this.refreshing = undefined;
    });
    return this.refreshing;
  }

  private async requestPk(): Promise<void> {
    const { controller } = this;
    if (!controller.isOpen || !controller.room || controller.room.ended) return;
    const isCurrent = controller.currentJoin();
    try {
      const response = await controller.api.request('GET', this.path());
      if (!isCurrent()) return;
      this.apply(response);
      controller.notify();
    } catch (error) {
      logStep('battle: not refreshed', error);
    }
  }

  // What hosts do. Each method rejects with the message to show.

  /** The lives that can be invited. */
  async pkCandidates(): Promise<LiveRoom[]> {
    const { controller } = this;
    if (!controller.isOpen || !controller.isHosting || !controller.room) return [];
    const { lives } = await controller.api.request('GET', `${this.path()}/candidates`);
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
    await this.act(() => `${this.pairPath}/leave`);
  }

  private async act(path: () => string, body: JsonMap = {}): Promise<void> {
    const { controller } = this;
    if (!controller.isOpen || !controller.isHosting || !controller.room || controller.room.ended || this.pkBusy) {
      throw connectionFailure('A ação não está disponível nesta transmissão.');
    }
    const isCurrent = controller.currentJoin();
    this.pkBusy = true;
    controller.notify();
    try {
      const response = await controller.api.request('POST', path(), { body });
      if (isCurrent()) this.apply(response);
    } catch (error) {
      if (isCurrent()) void this.refreshPk();
      throw error;
    } finally {
      this.pkBusy = false;
      controller.notify();
    }
  }

  /** Hides the result of a battle that has ended. */
  dismissPkResult(): void {
    if (this.pk?.terminal) this.dismissedPkId = this.pk.id;
    this.controller.notify();
  }

  private path(battleId?: string): string {
    const pk = `/lives/${encodeURIComponent(this.roomId)}/pk`;
    return battleId === undefined ? pk : `${pk}/${encodeURIComponent(battleId)}`;
  }

  /** The path of the media of the duo, which outlasts its rounds, or else of the battle. Undefined without either. */
  get opponentMediaPath(): string | undefined {
    return this.inDuo ? `${this.pairPath}/media` : undefined;
  }

  private get pairPath(): string {
    const { duo, pk } = this;
    return duo?.active
      ? `/lives/${encodeURIComponent(this.roomId)}/duo/${encodeURIComponent(duo.id)}`
      : this.path(pk?.id);
  }

  /** Called when the connection to the room has ended. */
  stop(): void {
    this.stopTicking();
    this.opponent.stop();
  }
}
