import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import type { RoomActions, RoomPage, RoomSheetOptions } from '../shared/room_page_types.ts';
import { LiveSafety } from './live_safety.ts';

const LiveSafetySheet = lazyComponent(() => import('./live_safety_sheet.tsx').then((file) => file.LiveSafetySheet));

/** Preloads the code of the sheet while the browser is idle, so that it opens at once. */
export function prepareSafetySheet(): void {
  requestIdleCallback(() => void LiveSafetySheet.preload());
}

/** Opens reports and moderation for this room. Half-written forms are kept as long as the returned functions. */
export function safetyOf(page: RoomPage): Pick<RoomActions, 'openSafety' | 'unsentReport'> {
  const begun = new Map<string, LiveSafety>();
  const known = {};
  return {
    openSafety(subject = {}) {
      const { message, person } = subject;
      const key = message ? `message ${message.id}` : person ? `person ${person.id}` : 'live';
      const safety = begun.get(key) ?? new LiveSafety(page.controller, subject, known);
      begun.set(key, safety);
      void show(page, safety);
    },
    unsentReport() {
      const safety = [...begun.values()].findLast(({ isUnsentReport }) => isUnsentReport);
      return safety && (() => show(page, safety, { alsoAfterEnd: true }));
    },
  };
}

async function show(page: RoomPage, safety: LiveSafety, options?: RoomSheetOptions): Promise<void> {
  page.dismissChatFocus();
  safety.open();
  await page.openSheet((route) => <LiveSafetySheet route={route} safety={safety} />, options);
  safety.close();
}
