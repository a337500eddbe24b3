import Close from '@mui/icons-material/CloseRounded';
import { LiveCatalogEntry } from '../discovery/live_catalog_entry.ts';
import { useTr } from '../i18n/locale.ts';
import { useApi } from '../scopes.tsx';
import { LoadingPlace } from '../toolkit/lazy_component.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { Spinner } from '../toolkit/progress.tsx';
import { lazyPage } from '../widgets/lazy_page.tsx';
import styles from './lazy_live_room.module.css';
import { GlassButton } from './shared/glass_button.tsx';

const LiveRoomScreen = lazyPage(() => import('./page/live_room_screen.tsx').then((file) => file.LiveRoomScreen));

/** Loads the code of the live's page. Resolves to false if that fails. */
export const loadLiveRoom = (): Promise<boolean> => LiveRoomScreen.preload();

/** Preloads the code of the live's page while the browser is idle. Called by pages that lead to lives. */
export function prepareLiveRoom(): void {
  requestIdleCallback(() => void loadLiveRoom());
}

interface LazyLiveRoomProps {
  liveId: string;
  /** See `LiveRoomScreenProps`. */
  handedOver?: unknown;
}

/** The page of a live. Shows the cover and a close button until its code has loaded. */
export function LazyLiveRoom(props: LazyLiveRoomProps) {
  return (
    <LoadingPlace value={<ComingLive handedOver={props.handedOver} />}>
      <LiveRoomScreen {...props} />
    </LoadingPlace>
  );
}

function ComingLive({ handedOver }: Pick<LazyLiveRoomProps, 'handedOver'>) {
  const tr = useTr();
  const api = useApi();
  const navigator = useNavigator();
  const cover = handedOver instanceof LiveCatalogEntry ? handedOver.imageUrl : undefined;
  return (
    <div className={styles.coming}>
      {cover && <Picture className={styles.cover} src={api.mediaUrl(cover)} decoding="sync" />}
      <Spinner className={styles.spinner} size={24} color="inherit" aria-label={tr('Carregando')} />
      <span className={styles.close}>
        <GlassButton icon={Close} label={tr('Sair da live')} onPress={() => navigator.maybePop()} />
      </span>
    </div>
  );
}
