import { maxChatGiftQuantity } from '../../../contract/request_limits.ts';
import { failureText } from '../../data/api_failure.ts';
import { type JsonMap, jsonAmount, jsonInt, jsonList, jsonMap } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import { GiftChoice, type PendingGift } from '../../gifts/choosing/gift_choice.ts';
import { LiveGift, type LiveGiftCategory, liveGiftCategories } from '../../gifts/live_gift.ts';
import { tr } from '../../i18n/locale.ts';
import { SharedWallet } from '../../wallet/shared_wallet.ts';
import type { ConversationController } from '../conversation/conversation_controller.ts';

/** Choosing a gift for the other user of a conversation. It is sent as a message. */
export class ChatGiftChoice extends GiftChoice {
  catalog: readonly LiveGift[] = [];
  categories: readonly LiveGiftCategory[] = [];
  balance = 0n;
  catalogState: 'loading' | 'ready' | 'failed' = 'loading';
  /** Why the gifts couldn't be loaded. */
  catalogError: string | undefined;

  private sentId: unknown;
  private readonly cleanups: Array<() => void>;

  constructor(
    private readonly conversation: ConversationController,
    private readonly replyToMessageId?: string,
  ) {
    super(conversation.chat.api, maxChatGiftQuantity);
    this.cleanups = [
      conversation.subscribe(() => this.follow()),
      // A recharge may be credited after its panel was closed.
      SharedWallet.of(this.api).subscribe(() => void this.load()),
    ];
    void this.load();
  }

  get pending(): PendingGift | undefined {
    const { pending } = this.conversation.outbox;
    if (!pending) return undefined;
    const { giftId, quantity, source } = pending;
    const known = [this.chosen, ...this.catalog, ...this.owned];
    return {
      gift: known.find((gift) => gift?.id === giftId),
      quantity: jsonInt(quantity),
      source: source === 'inventory' ? 'inventory' : 'wallet',
    };
  }

  override get canSend(): boolean {
    return super.canSend && !this.isTooExpensive;
  }

  override get problem(): string | undefined {
    return super.problem ?? (this.isTooExpensive ? tr('Saldo insuficiente para este presente.') : undefined);
  }

  /**
   * Loads the offered gifts, the user's own gifts and the balance. The known catalog, or the error, stays visible
   * meanwhile.
   */
  async load(): Promise<void> {
    void this.loadInventory();
    try {
      this.acceptCatalog(await this.api.request('GET', '/chat/gifts'));
    } catch (error) {
      if (this.catalogState !== 'ready') this.catalogState = 'failed';
      this.catalogError = failureText(error, tr('Tente novamente.'));
    }
    this.notify();
  }

  protected override get hasArrived(): boolean {
    return this.sentId !== undefined && this.conversation.outbox.arrivedId === this.sentId;
  }

  override dispose(): void {
    for (const end of this.cleanups) end();
    super.dispose();
  }

  protected async deliver(): Promise<string | undefined> {
    const { outbox } = this.conversation;
    const message = outbox.pending ?? this.message;
    this.sentId = message.clientMessageId;
    const hasArrived = await outbox.send(message);
    if (hasArrived) return undefined;
    // The back-end has refused the gift, so prices, balance or stock may have changed.
    if (!this.isPending) void this.load();
    return outbox.sendError ?? tr('Não foi possível concluir. Tente novamente.');
  }

  private get message(): JsonMap {
    const { gift, quantity, source, replyToMessageId } = this;
    return {
      clientMessageId: randomUuid(),
      type: 'gift',
      giftId: gift!.id,
      giftRevision: gift!.revision,
      quantity,
      source,
      ...(replyToMessageId === undefined ? {} : { replyToMessageId }),
    };
  }

  private acceptCatalog(response: JsonMap): void {
    this.catalog = jsonList(response.gifts).map((gift) => new LiveGift(jsonMap(gift)));
    this.categories = liveGiftCategories(response.categories);
    this.balance = jsonAmount(jsonMap(response.wallet).balance);
    this.catalogState = 'ready';
  }
}
