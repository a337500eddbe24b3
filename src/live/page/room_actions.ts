import { openMorePanel } from './more_panel.tsx';
import type { RoomActions, RoomPage } from './room_page.ts';
import { openWallet } from './wallet_sheet.tsx';

/** Where this room leads; a feature that comes later adds its line. */
export function roomActions(room: RoomPage): RoomActions {
  return {
    openMore: () => void openMorePanel(room),
    openWallet: () => void openWallet(room),
  };
}
