import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import type { RoomActions, RoomPage, RoomSheetOptions } from '../shared/room_page_types.ts';
import { LiveSafety } from './live_safety.ts';

const LiveSafetySheet = lazyComponent(() => import('./live_safety_sheet.tsx').then((file) => file.LiveSafetySheet));

/** Preloads the code of the sheet while the browser is idle, so that it opens at once. */
export function prepareSafetySheet(): void {
  requestIdleCallback(() => void LiveSafetySheet.preload());
}

/** Opens reports and moderation for this room. Half-written forms are kept as long as the returned functions. */
export function safetyOf(room: RoomPage): Pick<RoomActions, 'openSafety' | 'unsentReport'> {
  const begun = new Map<string, LiveSafety>();
  const known = {};
  return {
    openSafety(subject = {}) {
      const { message, person } = subject;
      const key = message ? `message ${message.id}` : person ? `person ${person.id}` : 'live';
      const safety = begun.get(key) ?? new LiveSafety(room.controller, subject, known);
      begun.set(key, safety);
      void show(room, safety);
    },
    unsentReport() {
      const safety = [...begun.values()].findLast(({ isUnsentReport }) => isUnsentReport);
      return safety && (() => show(room, safety, { alsoAfterEnd: true }));
    },
  };
}

async function show(room: RoomPage, safety: LiveSafety, options?: RoomSheetOptions): Promise<void> {
  room.dismissChatFocus();
  safety.open();
  await room.openSheet((route) => <LiveSafetySheet route={route} safety={safety} />, options);
  safety.close();
}
