import Close from '@mui/icons-material/CloseRounded';
import { useEffect, useLayoutEffect } from 'react';
import { LiveCatalogEntry } from '../discovery/live_catalog_entry.ts';
import { useTr } from '../i18n/locale.ts';
import { useApi, useMemberIfAny } from '../scopes.tsx';
import { announceOwnLive } from '../session/own_live.ts';
import { LoadingPlace } from '../toolkit/lazy_component.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { Spinner } from '../toolkit/progress.tsx';
import { logFailure } from '../toolkit/step_log.ts';
import { lazyPage } from '../widgets/lazy_page.tsx';
import styles from './lazy_live_room.module.css';
import type { LiveController } from './room/live_controller.ts';
import { GlassButton } from './shared/glass_button.tsx';

const LiveRoomScreen = lazyPage(() => import('./page/live_room_screen.tsx').then((file) => file.LiveRoomScreen));

/** Preloads the code of the live's page while the browser is idle. Called by pages that lead to lives. */
export function prepareLiveRoom(): void {
  requestIdleCallback(() => void LiveRoomScreen.preload());
}

interface LazyLiveRoomProps {
  liveId: string;
  /** See `LiveRoomScreenProps`. */
  handedOver?: unknown;
}

/** The page of a live. Shows the cover and a close button until its code has loaded. */
export function LazyLiveRoom(props: LazyLiveRoomProps) {
  const { handedOver } = props;
  useEffect(() => () => endIfNotTakenOver(handedOver), [handedOver]);
  return (
    <LoadingPlace value={<ComingLive handedOver={props.handedOver} />}>
      <LiveRoomScreen {...props} />
    </LoadingPlace>
  );
}

/** A host who leaves before the code has loaded would otherwise still be seen and heard. */
function endIfNotTakenOver(handedOver: unknown): void {
  if (!isController(handedOver) || !handedOver.isOpen) return;
  handedOver.ending.request().catch(logFailure('live: not ended after its page was left early'));
  handedOver.dispose();
}

/** Doesn't use `instanceof`, because the class would be loaded with the first page. */
function isController(value: unknown): value is LiveController {
  return typeof value === 'object' && value !== null && 'publishing' in value;
}

function ComingLive({ handedOver }: Pick<LazyLiveRoomProps, 'handedOver'>) {
  const tr = useTr();
  const api = useApi();
  const navigator = useNavigator();
  const calls = useMemberIfAny()?.calls;
  // The live's page does the same once its code has loaded.
  useLayoutEffect(() => {
    if (!calls || !isController(handedOver) || !handedOver.room) return;
    const { media, room, userId } = handedOver;
    // A private call must not be heard in the live.
    const stopMuting = calls.registerMediaRelease((video) => media.muteForPrivateCall(video));
    const stopAnnouncing = announceOwnLive(userId, room.id);
    return () => {
      stopAnnouncing();
      stopMuting();
    };
  }, [calls, handedOver]);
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
