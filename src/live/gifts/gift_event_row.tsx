/*
 * Shows the festival banner of a live and opens the festival whose id the banner reports.
 * `openFestival` also needs the signed-in user, so without one a tap does nothing.
 */
import { useSession } from '../../scopes.tsx';
import type { LiveRoomPage } from '../page/live_room_page.ts';
import { EventBanner } from './festivals/event_banner.tsx';
import { openFestival } from './festivals/open_festival.tsx';
import styles from './gift_event_row.module.css';

/** What goes on around the live, below its header. */
export function GiftEventRow({ room }: { room: LiveRoomPage }) {
  const { festivals } = room.giftEvents;
  const session = useSession();
  const open = (id: string) => {
    if (session.user) void openFestival(room, festivals, id, session.user);
  };
  return (
    <div className={styles.row}>
      <EventBanner festivals={festivals} onOpen={open} />
    </div>
  );
}
