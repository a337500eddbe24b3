import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { randomUuid } from '../../data/uuid.ts';
import { GiftChoice } from '../../gifts/choosing/gift_choice.ts';
import type { GiftInventoryItem } from '../../gifts/owned_gifts.ts';
import { specialGiftPolicyLabel } from '../../gifts/special_gift_policy.ts';
import { tr } from '../../i18n/locale.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LiveRoom } from '../room/live_room.ts';

/** The choice of a gift for a host: that of the room or, during a duo, either of the two. */
export class LiveGiftChoice extends GiftChoice {
  private targetId: string | undefined;
  private readonly unsubscribe: () => void;

  constructor(
    private readonly controller: LiveController,
    giftId?: string,
  ) {
    super(controller.api, Number.MAX_SAFE_INTEGER);
    const { attempt } = controller.giftSending;
    this.chosen = attempt?.gift ?? this.catalog.find(({ id }) => id === giftId);
    this.chosenSource = attempt?.source ?? 'wallet';
    this.chosenQuantity = attempt?.quantity ?? 1;
    this.targetId = attempt?.targetRoomId ?? this.defaultTarget?.id;
    this.unsubscribe = controller.subscribe(() => this.follow());
    this.follow();
    void controller.sync.refresh();
    void this.loadInventory();
  }

  get catalog() {
    return this.controller.giftCatalog.gifts;
  }

  get categories() {
    return this.controller.giftCatalog.categories;
  }

  get balance(): bigint {
    return this.controller.facts.balance;
  }

  get pending() {
    return this.controller.giftSending.attempt;
  }

  /** The lives that can receive the gift; two during a duo. */
  get rooms(): readonly LiveRoom[] {
    const { room, features } = this.controller;
    const partner = features.battles.duoPartner;
    return [room, partner].filter((room) => room !== undefined);
  }

  get target(): LiveRoom | undefined {
    const targetId = this.pending?.targetRoomId ?? this.targetId;
    return this.rooms.find(({ id }) => id === targetId);
  }

  isOwn(room: LiveRoom): boolean {
    return room.host.id === this.controller.userId;
  }

  chooseTarget(room: LiveRoom): void {
    if (this.isLocked || this.isOwn(room)) return;
    this.targetId = room.id;
    this.notify();
  }

  override get canSend(): boolean {
    const { isOpen, room, giftSending } = this.controller;
    // A gift that was sent before the sheet was reopened may still be in flight.
    return super.canSend && isOpen && !room?.ended && !giftSending.sending && !this.targetProblem;
  }

  override get problem(): string | undefined {
    return super.problem ?? this.targetProblem;
  }

  override get notice(): string | undefined {
    const { pk } = this.controller.features.battles;
    return pk?.active ? tr('1 diamante = 1 ponto para o criador escolhido durante o PK.') : undefined;
  }

  override dispose(): void {
    this.unsubscribe();
    super.dispose();
  }

  /** Special gifts open a chest for the whole room and can be paid only with diamonds. */
  protected override canBeGiven(item: GiftInventoryItem): boolean {
    return super.canBeGiven(item) && !item.gift.isSpecial;
  }

  protected async deliver(): Promise<string | undefined> {
    const { giftSending } = this.controller;
    const { quantity, source } = this;
    const gift = this.gift!;
    try {
      await giftSending.send(
        giftSending.attempt ?? { gift, quantity, source, targetRoomId: this.target!.id, idempotencyKey: randomUuid() },
      );
      return undefined;
    } catch (error) {
      // After a final refusal, the user's collection may have changed.
      if (!this.isPending) void this.loadInventory();
      const wantsSvip = error instanceof ApiFailure && error.code === 'SPECIAL_GIFT_SVIP_REQUIRED';
      if (wantsSvip) return specialGiftPolicyLabel(gift);
      return failureText(error, tr('Não foi possível confirmar. Tente novamente para consultar o mesmo envio.'));
    }
  }

  private get defaultTarget(): LiveRoom | undefined {
    return this.rooms.find((room) => !this.isOwn(room)) ?? this.rooms[0];
  }

  private get targetProblem(): string | undefined {
    const { target } = this;
    // Shows no error about the receiver once the gift is sent, while the sheet closes.
    if (this.isPending || this.sending || this.sent) return undefined;
    if (!target) return tr('Este destino não está disponível. Feche e escolha novamente.');
    return this.isOwn(target) ? tr('Você não pode enviar presentes para sua própria live.') : undefined;
  }
}
