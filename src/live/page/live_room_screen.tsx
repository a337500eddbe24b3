import { useLayoutEffect, useState } from 'react';
import { LiveCatalogEntry } from '../../discovery/live_catalog_entry.ts';
import { useTr } from '../../i18n/locale.ts';
import { useCalls, useSession } from '../../scopes.tsx';
import { DemoRoomNotice } from '../../session/demo_notices.tsx';
import { useNavigator, usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { PkNews } from '../battles/views/invitation_and_result.tsx';
import { GiftNews } from '../gifts/gift_news.tsx';
import { LiveController } from '../room/live_controller.ts';
import { EndedSummary } from './ended/ended_summary.tsx';
import { LiveHeadStart } from './head_start.ts';
import { RoomLayout } from './layout/room_layout.tsx';
import { LiveRoomPage } from './live_room_page.ts';
import styles from './live_room_screen.module.css';

interface LiveRoomScreenProps {
  liveId: string;
  /**
   * The argument of the route: the running `LiveController` when a host has just started the live, or the
   * `LiveCatalogEntry` when a viewer comes from a list. The entry's picture is shown until the live's picture arrives.
   */
  handedOver?: unknown;
}

/** The page of a live, for its host and its viewers. */
export function LiveRoomScreen({ liveId, handedOver }: LiveRoomScreenProps) {
  const tr = useTr();
  const page = useRoomPage(liveId, handedOver);
  const poster = entryOf(handedOver)?.imageUrl;
  if (!page) return <p className={styles.nobody}>{tr('Entre para participar da live.')}</p>;
  return <Room page={page} poster={poster && page.controller.api.mediaUrl(poster)} />;
}

/** Creates the page's state. It is disposed when the page closes or another user signs in. */
function useRoomPage(liveId: string, handedOver: unknown): LiveRoomPage | undefined {
  const session = useSession();
  const navigator = useNavigator();
  const route = useRoute();
  const calls = useCalls();
  const userId = useSelect(session, (session) => session.user?.id);
  const [page, setPage] = useState<LiveRoomPage>();
  // A layout effect runs before the first paint, so that the requests for the picture start at once.
  useLayoutEffect(() => {
    if (userId === undefined) return;
    const expected = entryOf(handedOver);
    const running = isRunningRoom(handedOver, liveId, userId) ? handedOver : LiveHeadStart.take(liveId, userId);
    const controller = running ?? new LiveController(session.api, userId);
    const opened = new LiveRoomPage(controller, navigator, route, expected);
    setPage(opened);
    if (!running) void controller.watch(liveId, { hostId: expected?.host.id || undefined });
    // A private call must not be heard in the live.
    const stopMuting = calls.registerMediaRelease((video) => controller.media.muteForPrivateCall(video));
    return () => {
      stopMuting();
      opened.dispose();
      setPage(undefined);
    };
  }, [liveId, handedOver, userId, session, navigator, route, calls]);
  return page;
}

function entryOf(handedOver: unknown): LiveCatalogEntry | undefined {
  return handedOver instanceof LiveCatalogEntry ? handedOver : undefined;
}

function isRunningRoom(value: unknown, liveId: string, userId: string): value is LiveController {
  return value instanceof LiveController && value.isOpen && value.userId === userId && value.room?.id === liveId;
}

function Room({ page, poster }: { page: LiveRoomPage; poster?: string }) {
  usePopGuard(false, () => page.goBack());
  const { controller } = page;
  const ended = useSelect(controller, (controller) => controller.phase === 'ended');
  const wasRefused = useSelect(page, (page) => page.wasRefused);
  const demo = useSelect(controller, (controller) => controller.room?.demo);
  if (ended || wasRefused) return <EndedSummary page={page} />;
  return (
    <main className={styles.page}>
      {demo && <DemoRoomNotice room={demo} />}
      <div className={styles.content}>
        <RoomLayout page={page} poster={poster} />
        <Waiting page={page} />
        <GiftNews controller={controller} />
        <PkNews controller={controller} />
      </div>
    </main>
  );
}

function Waiting({ page }: { page: LiveRoomPage }) {
  const tr = useTr();
  const waiting = useSelect(page, (page) => page.waiting);
  return (
    <div role="status">
      {waiting && (
        <span className={styles.waiting}>
          <Spinner size={26} color="inherit" aria-label={tr('Carregando')} />
        </span>
      )}
    </div>
  );
}
