import { ChatCallController } from './calls/call_controller.ts';
import { NativeCallActions } from './calls/native/native_call_actions.ts';
import { NativeCallNotifications } from './calls/native/native_call_notifications.ts';
import { nativeCallsEnabled } from './calls/native/native_calls_setting.ts';
import { ChatController } from './chat/chat_controller.ts';
import { checkUnconfirmedGifts } from './live/gifts/unconfirmed_live_gifts.ts';
import { endLiveBeforeSignOut, endUnendedRooms } from './live/room/room_ending.ts';
import { PushController } from './push/push_controller.ts';
import { onSignIn } from './session/on_sign_in.ts';
import type { SessionController } from './session/session_controller.ts';
import { pollPurchases } from './shop/purchase_polling.ts';
import { DeviceStore } from './wallet/app_store/device_store.ts';
import { pollRecharge } from './wallet/recharge/recharge_polling.ts';

/**
 * The app's long-lived controllers that only signed-in users need. Guests never load this code. Once created, they stay
 * for all following users.
 */
export interface MemberControllers {
  chat: ChatController;
  store: DeviceStore;
  calls: ChatCallController;
  push: PushController;
}

/** Controllers are notified of a session change in the order of their creation. */
export function createMemberControllers(session: SessionController, openNotifications: () => void): MemberControllers {
  const chat = new ChatController(session);
  const store = new DeviceStore(session);
  const calls = new ChatCallController(chat);
  const push = new PushController(session, openNotifications, { calls: joinCallDevice(chat, calls) });
  endUnendedRooms(session);
  endLiveBeforeSignOut(session);
  checkUnconfirmedGifts(session);
  onSignIn(session, pollRecharge);
  onSignIn(session, pollPurchases);
  return { chat, store, calls, push };
}

/** Only a native app can ring for calls. Builds without this feature don't contain its code. */
function joinCallDevice(chat: ChatController, calls: ChatCallController): NativeCallNotifications | undefined {
  if (!nativeCallsEnabled || !window.orvikHost) return undefined;
  const notifications = new NativeCallNotifications();
  calls.mediaOwner.device = new NativeCallActions(chat, calls, notifications);
  return notifications;
}
