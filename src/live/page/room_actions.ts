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
export function roomActions(room: RoomPage): RoomActions {
  const openPerson = personOpener(room);
  return {
    openMore: () => void openMorePanel(room),
    openWallet: () => void openWallet(room),
    openGifts: (giftId) => void openGifts(room, giftId),
    openRecharge: roomRecharge(room),
    openEffects: () => void openEffects(room),
    openBattle: () => void openBattleControls(room),
    ...safetyOf(room),
    openProfile: (userId, person) => void openPerson(userId, person),
    ...openSideSheets(room),
  };
}

function openEffects(room: RoomPage): Promise<void> {
  room.dismissChatFocus();
  return showLiveEffects(room, room.controller);
}

/** A host without a partner can't give gifts, and sees the earnings of the live instead. */
function openGifts(room: RoomPage, giftId?: string): Promise<void> {
  const { hosting, features } = room.controller;
  return hosting && !features.battles.inDuo ? openWallet(room) : openGiftPicker(room, giftId);
}

/** Undefined in the public demonstration, which sells nothing. */
function roomRecharge(room: RoomPage): RoomActions['openRecharge'] {
  const { api, sync } = room.controller;
  if (api.effectiveDemo.enabled) return undefined;
  const place: Pick<RoomPage, 'openSheet'> = {
    openSheet: (render, options) => room.openSheet(render, { ...options, outlastsLive: true }),
  };
  return async ({ overGifts = false, onCredited } = {}) => {
    room.dismissChatFocus();
    await openRecharge(place, {
      height: overGifts ? 'low' : 'fitting',
      closeButton: overGifts,
      onCredited: () => {
        void sync.refresh();
        onCredited?.();
      },
    });
    void sync.refresh();
  };
}
