import { SpecialGiftController } from '../../gifts/chests/special_gift_controller.ts';
import { GiftFestivalController } from '../../gifts/festivals/gift_festival_controller.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { PkStarsController } from '../battles/stars/pk_stars_controller.ts';
import type { LiveController } from '../room/live_controller.ts';
import { balanceRefresherOf } from './balance_elsewhere.ts';

/** Festivals, chests and "PK stars" events around a live, for one visit. They poll only while the live is visible. */
export class FestivalsAndChests {
  readonly festivals: GiftFestivalController;
  readonly special: SpecialGiftController;
  readonly stars: PkStarsController;
  private readonly cleanups: Array<() => void>;
  private wasSending = false;
  private hasWaited = false;

  constructor(
    private readonly controller: LiveController,
    private readonly route: StackRoute,
  ) {
    const { api } = controller;
    const refreshBalance = balanceRefresherOf(controller);
    this.festivals = new GiftFestivalController(api, refreshBalance);
    this.stars = new PkStarsController(api);
    this.special = new SpecialGiftController(api, () => controller.room?.id ?? '', refreshBalance);
    const follow = () => this.follow();
    this.cleanups = [controller.subscribe(follow), route.subscribe(follow), appLifecycle.subscribe(follow)];
    follow();
  }

  private follow(): void {
    const { phase, isOpen, giftSending, room } = this.controller;
    const isVisible = appLifecycle.state === 'resumed' && !this.route.isCovered && isOpen;
    // Starts after the first connection attempt, so that nothing delays the live's picture. A failed attempt counts
    // too.
    this.hasWaited ||= phase !== 'preparing' && phase !== 'connecting';
    const isRunning = this.hasWaited && phase !== 'ended';
    this.festivals.setEnabled(isVisible && isRunning);
    this.stars.setEnabled(isVisible && isRunning);
    this.special.setEnabled(isVisible && phase === 'connected' && room !== undefined && !room.ended);
    // A sent gift may count for a festival.
    if (this.wasSending && !giftSending.sending) void this.festivals.load();
    this.wasSending = giftSending.sending;
  }

  dispose(): void {
    for (const end of this.cleanups) end();
    this.festivals.dispose();
    this.stars.dispose();
    this.special.dispose();
  }
}
