/*
 * Binds the buttons of a live to one `RoomPage`, so that callers need no page of their own. Most
 * handlers drop the promise of the sheet they open; recharging hands its promise on, so a caller
 * can wait until the sheet is closed. The handlers for safety and the side sheets are built
 * elsewhere and merged in.
 */
import { openRecharge } from '../../wallet/recharge/open_recharge.tsx';
import { openBattleControls } from '../battles/host_sheet.tsx';
import { showLiveEffects } from '../effects/open_effects.tsx';
import { openGiftPicker } from '../gifts/live_gift_picker.tsx';
import { personOpener } from '../people/open_person.ts';
import { safetyOf } from '../safety/open_safety.tsx';
import type { RoomActions, RoomPage } from '../shared/room_page_types.ts';
import { openMorePanel } from './controls/live_controls.tsx';
import { openSideSheets } from './sheets/open_side_sheets.tsx';
import { openWallet } from './sheets/wallet_sheet.tsx';

/** What the buttons of a live do. */
export function roomActions(page: RoomPage): RoomActions {
  const openPerson = personOpener(page);
  return {
    openMore: () => void openMorePanel(page),
    openWallet: () => void openWallet(page),
    openGifts: (giftId) => void openGifts(page, giftId),
    openRecharge: roomRecharge(page),
    openEffects: () => void openEffects(page),
    openBattle: () => void openBattleControls(page),
    ...safetyOf(page),
    openProfile: (userId, person) => void openPerson(userId, person),
    ...openSideSheets(page),
  };
}

function openEffects(page: RoomPage): Promise<void> {
  page.dismissChatFocus();
  return showLiveEffects(page, page.controller);
}

/** A host without a partner can't give gifts, and sees the earnings of the live instead. */
function openGifts(page: RoomPage, giftId?: string): Promise<void> {
  const { isHosting, features } = page.controller;
  // A host outside a duo gets the wallet, and `giftId` is dropped; in a duo the host gets the
  // picker like a viewer.
  return isHosting && !features.battles.inDuo ? openWallet(page) : openGiftPicker(page, giftId);
}

/** Undefined in the public demonstration, which sells nothing. */
function roomRecharge(page: RoomPage): RoomActions['openRecharge'] {
  const { api, sync } = page.controller;
  // Read once, when the actions are built, not at each press.
  if (api.effectiveDemo.enabled) return undefined;
  const place: Pick<RoomPage, 'openSheet'> = {
    // Set after the spread, so it wins over whatever options the recharge sheet passes.
    openSheet: (render, options) => page.openSheet(render, { ...options, outlastsLive: true }),
  };
  return async ({ overGifts = false, onCredited } = {}) => {
    page.dismissChatFocus();
    await openRecharge(place, {
      height: overGifts ? 'low' : 'fitting',
      closeButton: overGifts,
      // Refreshes while the sheet is still open, before the caller hears of the credit.
      onCredited: () => {
        void sync.refresh();
        onCredited?.();
      },
    });
    void sync.refresh();
  };
}
