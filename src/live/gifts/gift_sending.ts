import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { type JsonMap, jsonMap } from '../../data/json.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LiveRoom } from '../room/live_room.ts';
import {
  checkGiftOutcome,
  checkGiftWhenEnded,
  type LiveGiftAttempt,
  requestGift,
  UnconfirmedLiveGifts,
  wasNotGiven,
} from './unconfirmed_live_gifts.ts';

/** Sends gifts, one at a time. Gifts cost money: while one is unconfirmed, only that one can be sent, under its key. */
export class GiftSending {
  /** The gift that is in flight or unconfirmed. */
  attempt: LiveGiftAttempt | undefined;
  sending = false;
  /** The idempotency key of the last gift that was confirmed here. */
  arrivedKey: string | undefined;
  private readonly kept: UnconfirmedLiveGifts;
  private liveId: string | undefined;
  /** After a sign-out, unconfirmed gifts stay stored, so that their sender is told after the next sign-in. */
  private readonly isSameSession: () => boolean;

  constructor(private readonly controller: LiveController) {
    this.kept = new UnconfirmedLiveGifts(controller.api.base, controller.userId);
    this.kept.subscribe(() => this.recall());
    this.isSameSession = controller.api.watchSession();
  }

  /** Sets the live that gifts are sent to, and restores an unconfirmed gift of another tab or from before a reload. */
  visit(liveId: string): void {
    this.liveId = liveId;
    this.recall();
  }

  dispose(): void {
    if (this.liveId !== undefined && this.attempt && this.isSameSession())
      void checkGiftWhenEnded(this.controller.api, this.kept, this.liveId);
    this.kept.dispose();
  }

  private recall(): void {
    if (this.liveId === undefined || this.sending) return;
    const kept = this.kept.of(this.liveId);
    if (kept?.idempotencyKey === this.attempt?.idempotencyKey) return;
    this.attempt = kept;
    if (this.controller.phase === 'ended') void this.liveEnded();
    this.controller.notify();
  }

  /** No further gifts can be sent. An unconfirmed one may have been paid, so its sender is told about the outcome. */
  async liveEnded(): Promise<void> {
    const { attempt, liveId } = this;
    if (!attempt || liveId === undefined || this.sending || !this.isSameSession()) return;
    await checkGiftOutcome(this.controller.api, this.kept, liveId, attempt);
    this.recall();
  }

  async send(wanted: LiveGiftAttempt): Promise<void> {
    const { room, attempt } = this.check(wanted);
    const isCurrent = this.controller.currentJoin();
    const isHere = () => isCurrent() && this.controller.room?.id === room.id && this.controller.phase !== 'ended';
    this.storeAttempt(attempt);
    this.sending = true;
    this.controller.notify();
    try {
      const response = await requestGift(this.controller.api, room.id, attempt);
      this.settle(attempt);
      this.arrivedKey = attempt.idempotencyKey;
      if (isHere()) await this.handleResponse(response, attempt.targetRoomId === room.id);
    } catch (error) {
      if (wasNotGiven(error)) this.settle(attempt);
      const catalogIsOld = error instanceof ApiFailure && ['GIFT_CHANGED', 'GIFT_UNAVAILABLE'].includes(error.code);
      if (catalogIsOld && isHere())
        await this.controller.giftCatalog.refresh().catch(logFailure('gift catalog: not refreshed'));
      throw error;
    } finally {
      this.sending = false;
      if (this.controller.phase === 'ended') void this.liveEnded();
      this.controller.notify();
    }
  }

  /** The gifts in the chat that others sent to this room. */
  get received(): readonly LiveMessage[] {
    const roomId = this.controller.room?.id;
    return this.controller.chat.messages.filter((message) => {
      const target = message.gift.targetRoomId ?? undefined;
      return (
        message.isGift && message.user.id !== this.controller.userId && (target === undefined || target === roomId)
      );
    });
  }

  private async handleResponse(response: JsonMap, toThisRoom: boolean): Promise<void> {
    try {
      this.controller.facts.apply(response);
      if (toThisRoom) this.controller.chat.add(new LiveMessage(jsonMap(response.message)));
    } catch (error) {
      logStep('gift: unreadable response', error);
      // The gift is paid and sent. An unreadable response must not look like an error, or the user would pay again.
    }
    void this.controller.social.refresh({ force: true });
    await this.controller.sync.refresh();
  }

  private settle(attempt: LiveGiftAttempt): void {
    if (!this.isSameSession()) return;
    if (this.liveId !== undefined) this.kept.settle(this.liveId, attempt);
    if (this.attempt?.idempotencyKey === attempt.idempotencyKey) this.attempt = undefined;
  }

  private storeAttempt(attempt: LiveGiftAttempt): void {
    if (this.liveId !== undefined) this.kept.storeAttempt(this.liveId, attempt);
    this.attempt = attempt;
  }

  private check(wanted: LiveGiftAttempt): { room: LiveRoom; attempt: LiveGiftAttempt } {
    // Another tab may have sent a gift meanwhile.
    this.recall();
    const pending = this.attempt;
    if (pending && pending.idempotencyKey !== wanted.idempotencyKey) {
      throw new ApiFailure('Confirme o envio pendente antes de enviar outro presente.', 'GIFT_PENDING', 0);
    }
    const { room } = this.controller;
    if (!this.controller.isOpen || !room || room.ended) throw connectionFailure('Esta sala já foi encerrada.');
    // A retry repeats the first request exactly, even if the picker has changed.
    const attempt = pending ?? wanted;
    if (attempt.gift.isSpecial && attempt.source !== 'wallet') {
      const message = 'Presentes especiais são enviados com diamantes da carteira.';
      throw new ApiFailure(message, 'SPECIAL_GIFT_WALLET_ONLY', 0);
    }
    if (!pending) this.checkTarget(room, attempt.targetRoomId);
    if (this.sending) throw connectionFailure('Aguarde a confirmação do presente anterior.');
    return { room, attempt };
  }

  private checkTarget(room: LiveRoom, targetRoomId: string): void {
    const { battles } = this.controller.features;
    const partner = battles.duoPartner;
    const target = [room, partner].find((candidate) => candidate?.id === targetRoomId);
    if (!target) throw connectionFailure('O destino deste presente não está mais disponível.');
    if (target.host.id === this.controller.userId) {
      throw connectionFailure('Você não pode enviar presentes para sua própria live.');
    }
  }
}
