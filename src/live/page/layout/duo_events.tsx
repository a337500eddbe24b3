import { useSelect } from '../../../toolkit/use_select.ts';
import { ChestElsewhere, FestivalBanner, RoomChest } from '../../gifts/festivals_and_chests_row.tsx';
import { RankingButton } from '../header/ranking_button.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import styles from './duo_events.module.css';

/** The buttons for rankings and events in a duo. They lie over the pictures, which need all the space. */
export function DuoEvents({ page }: { page: LiveRoomPage }) {
  const shown = useSelect(page, ({ showControls }) => showControls);
  return (
    <div className={styles.entries} inert={!shown}>
      <div className={styles.spare}>
        <RankingButton page={page} />
        <FestivalBanner page={page} />
      </div>
      <RoomChest page={page} />
      <div className={styles.spare}>
        <ChestElsewhere page={page} />
      </div>
    </div>
  );
}
