import { ApiFailure, connectionFailure } from '../../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import type { GiftSource } from '../../gifts/choosing/gift_choice.ts';
import { LiveGift } from '../../gifts/live_gift.ts';
import { UnconfirmedGifts } from '../../gifts/unconfirmed_gifts.ts';
import { tr } from '../../i18n/locale.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { logFailure, logStep } from '../../toolkit/step_log.ts';
import type { RoomChat } from '../chat/room_chat.ts';
import type { LiveCore } from '../room/live_core.ts';
import type { LiveRoom } from '../room/live_models.ts';
import type { RoomEvents } from '../room/room_events.ts';
import type { RoomSocial } from '../room/room_social.ts';
import type { RoomSync } from '../room/room_sync.ts';
import type { GiftCatalog } from './gift_catalog.ts';

/** The one gift on its way: kept until the back-end has answered, so that a retry can't pay twice. */
export interface LiveGiftAttempt {
  readonly gift: LiveGift;
  readonly quantity: number;
  readonly targetRoomId: string;
  readonly idempotencyKey: string;
  readonly source: GiftSource;
}

export interface GiftOrder {
  readonly gift: LiveGift;
  readonly quantity: number;
  readonly idempotencyKey: string;
  readonly source: GiftSource;
  /** This room when absent; else the partner of a duo or PK. */
  readonly targetRoomId?: string;
}

/** The members that a gift concerns. */
interface GiftSendingMembers {
  readonly giftCatalog: GiftCatalog;
  readonly chat: RoomChat;
  readonly events: RoomEvents;
  readonly social: RoomSocial;
  readonly sync: RoomSync;
}

/** Sends gifts, one at a time. Gifts cost money: until the back-end has answered, only the same one can be sent again. */
export class GiftSending {
  /** The gift whose answer is still out. */
  attempt: LiveGiftAttempt | undefined;
  sending = false;
  /** The key of the gift that was last confirmed here. */
  arrivedKey: string | undefined;
  private readonly kept: UnconfirmedGifts;
  private place: string | undefined;

  constructor(
    private readonly core: LiveCore,
    private readonly members: GiftSendingMembers,
  ) {
    this.kept = new UnconfirmedGifts(core.api.base, core.userId);
    this.kept.addListener(() => this.recall());
  }

  /** From now on gifts are for this live. One that was sent from another tab, or before a reload, is taken over. */
  visit(liveId: string): void {
    this.place = `live/${liveId}`;
    this.recall();
  }

  dispose(): void {
    this.kept.dispose();
  }

  private recall(): void {
    if (this.place === undefined || this.sending) return;
    const kept = readAttempt(this.kept.read(this.place));
    if (kept?.idempotencyKey === this.attempt?.idempotencyKey) return;
    this.attempt = kept;
    if (kept && this.core.phase === 'ended') this.liveEnded();
    this.core.notify();
  }

  /** Nothing more can be sent to a live that is over. What nobody has confirmed may be paid for: its giver is told. */
  liveEnded(): void {
    const { attempt } = this;
    this.keep(undefined);
    if (attempt && !this.sending) void this.askLast(attempt);
  }

  private async askLast(attempt: LiveGiftAttempt): Promise<void> {
    try {
      await this.request(attempt);
      showSnackBar(tr('Presente enviado.'));
    } catch (error) {
      if (isFinalRefusal(error)) showSnackBar(tr('A live terminou antes do seu presente. Nada foi cobrado.'));
      else logStep('gift: never confirmed', error);
    }
  }

  async send(order: GiftOrder): Promise<void> {
    const { room, attempt } = this.check(order);
    const current = this.core.currentJoin();
    const isHere = () => current() && this.core.room?.id === room.id && this.core.phase !== 'ended';
    this.keep(attempt);
    this.sending = true;
    this.core.notify();
    try {
      const answer = await this.request(attempt);
      this.settle(attempt);
      this.arrivedKey = attempt.idempotencyKey;
      if (isHere()) await this.takeAnswer(answer, attempt.targetRoomId === room.id);
    } catch (error) {
      if (isFinalRefusal(error)) this.settle(attempt);
      const catalogIsOld = error instanceof ApiFailure && ['GIFT_CHANGED', 'GIFT_UNAVAILABLE'].includes(error.code);
      if (catalogIsOld && isHere())
        await this.members.giftCatalog.refresh().catch(logFailure('gift catalog: not renewed'));
      throw error;
    } finally {
      this.sending = false;
      this.core.notify();
    }
  }

  private request({ gift, quantity, idempotencyKey, targetRoomId, source }: LiveGiftAttempt): Promise<JsonMap> {
    const { id: giftId, revision } = gift;
    return this.core.api.request('POST', `/lives/${encodeURIComponent(this.core.room?.id ?? '')}/gifts`, {
      body: { giftId, giftRevision: revision || 1, quantity, idempotencyKey, targetRoomId, source },
    });
  }

  /** The gifts that others sent to this room, as far as the chat lists them. */
  get received(): readonly LiveMessage[] {
    const roomId = this.core.room?.id;
    return this.members.chat.messages.filter((message) => {
      const target = message.gift.targetRoomId ?? undefined;
      return message.isGift && message.user.id !== this.core.userId && (target === undefined || target === roomId);
    });
  }

  private async takeAnswer(answer: JsonMap, toThisRoom: boolean): Promise<void> {
    try {
      this.members.events.apply(answer);
      if (toThisRoom) this.members.chat.add(new LiveMessage(jsonMap(answer.message)));
    } catch (error) {
      logStep('gift: unreadable answer', error);
      // The gift is paid for and sent. An unreadable answer must not look like a failure that asks for a second try.
    }
    void this.members.social.refresh({ force: true });
    await this.members.sync.refresh();
  }

  private settle(attempt: LiveGiftAttempt): void {
    const kept = readAttempt(this.place && this.kept.read(this.place)) ?? this.attempt;
    if (kept?.idempotencyKey === attempt.idempotencyKey) this.keep(undefined);
  }

  private keep(attempt: LiveGiftAttempt | undefined): void {
    if (this.place !== undefined) {
      if (attempt) this.kept.keep(this.place, JSON.stringify(attempt, amountAsText));
      else this.kept.forget(this.place);
    }
    this.attempt = attempt;
  }

  private check(order: GiftOrder): { room: LiveRoom; attempt: LiveGiftAttempt } {
    // Another tab may have sent one a moment ago.
    this.recall();
    const pending = this.attempt;
    if (pending && pending.idempotencyKey !== order.idempotencyKey) {
      throw new ApiFailure('Confirme o envio pendente antes de enviar outro presente.', 'GIFT_PENDING', 0);
    }
    const { room } = this.core;
    if (!this.core.isOpen || !room || room.ended) throw connectionFailure('Esta sala já foi encerrada.');
    // A retry repeats the first request to the letter, whatever the panel shows by now.
    const attempt = pending ?? { ...order, targetRoomId: order.targetRoomId ?? room.id };
    if (attempt.gift.isSpecial && attempt.source !== 'wallet') {
      const message = 'Presentes especiais são enviados com diamantes da carteira.';
      throw new ApiFailure(message, 'SPECIAL_GIFT_WALLET_ONLY', 0);
    }
    if (!pending) this.checkTarget(room, attempt.targetRoomId);
    if (this.sending) throw connectionFailure('Aguarde a confirmação do presente anterior.');
    return { room, attempt };
  }

  private checkTarget(room: LiveRoom, targetRoomId: string): void {
    const { battles } = this.core.features;
    const partner = battles.duoPartner;
    const target = [room, partner].find((candidate) => candidate?.id === targetRoomId);
    if (!target) throw connectionFailure('O destino deste presente não está mais disponível.');
    if (target.host.id === this.core.userId) {
      throw connectionFailure('Você não pode enviar presentes para sua própria live.');
    }
  }
}

function amountAsText(_: string, value: unknown): unknown {
  return typeof value === 'bigint' ? `${value}` : value;
}

function readAttempt(text = 'null'): LiveGiftAttempt | undefined {
  try {
    const kept: unknown = JSON.parse(text);
    return isJsonMap(kept) ? ({ ...kept, gift: new LiveGift(jsonMap(kept.gift)) } as LiveGiftAttempt) : undefined;
  } catch {
    return undefined;
  }
}
