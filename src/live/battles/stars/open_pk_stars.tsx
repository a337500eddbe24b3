/*
 * Loads the event sheet's code through a dynamic import, so that pages that can open it need not
 * bundle it, and opens it for one event id without waiting for it to close.
 */
import { lazyComponent } from '../../../toolkit/lazy_component.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import type { PkStarsController } from './pk_stars_controller.ts';

const PkStarsSheet = lazyComponent(() => import('./pk_stars_sheet.tsx').then((file) => file.PkStarsSheet));

/** Opens a "PK stars" event in a sheet over the live. */
export function openPkStars(page: RoomPage, controller: PkStarsController, eventId: string): void {
  void page.openSheet((route) => <PkStarsSheet controller={controller} eventId={eventId} route={route} />, {
    compact: true,
    scrollsInternally: true,
  });
}
