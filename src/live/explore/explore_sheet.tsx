import People from '@mui/icons-material/PeopleAltRounded';
import type { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import type { LiveRoom } from '../room/live_room.ts';
import { RoomAvatar } from '../shared/room_avatar.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import { SideSheet } from '../shared/side_sheet.tsx';
import type { ExploreList } from './explore_list.ts';
import styles from './explore_sheet.module.css';

interface ExploreSheetProps {
  page: RoomPage;
  route: StackRoute;
  running: ExploreList;
}

/** Lists other lives. Choosing one leaves this live. */
export function ExploreSheet({ page, route, running }: ExploreSheetProps) {
  const tr = useTr();
  const known = useSelect(running, (running) => running.value);
  const error = useSelect(running, (running) => running.error);
  const here = useSelect(page.controller, (controller) => controller.room?.id);
  const lives = known?.filter(({ live }) => live.id !== here);
  const visit = (entry: LiveCatalogEntry) => {
    route.close();
    page.visit(entry.id, entry).catch((error) => page.notice(error));
  };
  return (
    <SideSheet route={route} title={tr('Explore outras lives')}>
      {!lives && !error && <LoadingSpinner />}
      {!lives && error && (
        <p className={styles.nothing} role="alert">
          {error}
        </p>
      )}
      {lives?.length === 0 && <p className={styles.nothing}>{tr('Você está no único encontro ao vivo agora.')}</p>}
      <ul className={styles.lives}>
        {lives?.map(({ live, entry }) => (
          <li key={live.id}>
            <PressArea className={styles.live} onClick={() => visit(entry)}>
              <Live page={page} live={live} cover={entry.imageUrl} />
            </PressArea>
          </li>
        ))}
      </ul>
    </SideSheet>
  );
}

function Live({ page, live, cover }: { page: RoomPage; live: LiveRoom; cover: string | undefined }) {
  return (
    <>
      {cover && <Picture className={styles.cover} src={page.controller.api.mediaUrl(cover)} loading="lazy" />}
      <span className={styles.texts}>
        <bdi className={styles.liveTitle}>{live.title}</bdi>
        <span className={styles.host}>
          <span aria-hidden>
            <RoomAvatar page={page} person={live.host} size={32} />
          </span>
          <bdi className={styles.name}>{live.host.name}</bdi>
          <span className={styles.viewers}>
            <People />
            {live.viewerCount}
          </span>
        </span>
      </span>
    </>
  );
}
