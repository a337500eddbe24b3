import { useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { useNavigator, usePopGuard, useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { DemoRoomNotice } from '../../widgets/demo_notices.tsx';
import { LiveController } from '../live_controller.ts';
import { EndedSummary } from '../room/ended_summary.tsx';
import { LiveRoomPage } from '../room/live_room_page.ts';
import { RoomLayout } from '../room/room_layout.tsx';
import { StageLikes } from '../room/stage_likes.tsx';
import styles from './live_room_screen.module.css';

interface LiveRoomScreenProps {
  liveId: string;
  /** What was pushed with the route. The host brings the controller of the live that has just begun. */
  handedOver?: unknown;
}

/** The page of one live, watching or hosting. */
export function LiveRoomScreen({ liveId, handedOver }: LiveRoomScreenProps) {
  const tr = useTr();
  const room = useRoomPage(liveId, handedOver);
  if (!room) return <p className={styles.nobody}>{tr('Entre para participar da live.')}</p>;
  return <Room key={room.controller.userId} room={room} />;
}

/** One stay in the room, for as long as the page is there and the same person signed in. */
function useRoomPage(liveId: string, handedOver: unknown): LiveRoomPage | undefined {
  const session = useSession();
  const navigator = useNavigator();
  const route = useRoute();
  const userId = useSelect(session, (session) => session.user?.id);
  const [room, setRoom] = useState<LiveRoomPage>();
  // Before the first painting, so that the way to the picture begins at once.
  useLayoutEffect(() => {
    if (userId === undefined) return;
    const isReady = isRunningRoom(handedOver, liveId, userId);
    const controller = isReady ? handedOver : new LiveController(session.api, userId);
    const room = new LiveRoomPage(controller, navigator, route);
    setRoom(room);
    if (!isReady) void controller.watch(liveId);
    return () => {
      room.dispose();
      setRoom(undefined);
    };
  }, [liveId, handedOver, userId, session, navigator, route]);
  return room;
}

function isRunningRoom(value: unknown, liveId: string, userId: string): value is LiveController {
  return value instanceof LiveController && value.isOpen && value.userId === userId && value.room?.id === liveId;
}

function Room({ room }: { room: LiveRoomPage }) {
  usePopGuard(false, () => room.goBack());
  const { controller } = room;
  const ended = useSelect(controller, (controller) => controller.phase === 'ended');
  const demo = useSelect(controller, (controller) => controller.room?.demo);
  const wide = useSyncExternalStore(watchWidth, () => wideScreen.matches);
  if (ended) return <EndedSummary room={room} />;
  return (
    <div className={styles.page}>
      {demo && <DemoRoomNotice room={demo} />}
      <div className={styles.content}>
        <RoomLayout room={room} wide={wide} />
        <StageLikes room={room} />
      </div>
    </div>
  );
}

const wideScreen = matchMedia('(width >= 1000px)');

function watchWidth(listener: () => void): () => void {
  wideScreen.addEventListener('change', listener);
  return () => wideScreen.removeEventListener('change', listener);
}
