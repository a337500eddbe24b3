import { FullscreenGift } from '../../../gifts/playing/gift_overlay.tsx';
import { keyboardInset } from '../../../toolkit/keyboard.ts';
import { useMediaQuery } from '../../../toolkit/media_queries.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { PkStatusPanel } from '../../battles/views/invitation_and_result.tsx';
import { PkStageHeading } from '../../battles/views/pk_stage_heading.tsx';
import { PkScoreboard } from '../../battles/views/scoreboard.tsx';
import { LiveChatComposer } from '../../chat/live_chat_composer.tsx';
import { LiveChatHistory } from '../../chat/live_chat_history.tsx';
import { PkDock } from '../controls/pk_dock.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { ConnectionNotice } from '../stage/connection_notice.tsx';
import { DevicesOff } from '../stage/devices_off.tsx';
import { GiftsAndArrivals } from '../stage/gifts_and_arrivals.tsx';
import { StageLikes } from '../stage/stage_likes.tsx';
import { DuoEvents } from './duo_events.tsx';
import { FoldingControls } from './folding_controls.tsx';
import styles from './phone_duo_layout.module.css';
import type { LayoutParts, Surroundings } from './stage_frame.tsx';

/** Two pictures side by side on a phone, with the names above them, and points and chat below. */
export function phoneDuoLayout({ page, awaitsPicture, gifts }: LayoutParts): Surroundings {
  return {
    form: 'phone',
    scene: 'duo',
    above: <Above page={page} />,
    onStage: (
      <>
        {gifts && <FullscreenGift show={gifts} className={styles.fullscreenGift} />}
        <div className={styles.overPictures}>
          <div className={styles.free}>
            <GiftsAndArrivals page={page} awaitsPicture={awaitsPicture} gifts={gifts} className={styles.shows} />
          </div>
          <DevicesOff controller={page.controller} />
        </div>
        {!awaitsPicture && <DuoEvents page={page} />}
      </>
    ),
    below: <Below page={page} />,
    over: !awaitsPicture && <StageLikes page={page} />,
  };
}

const lowScreen = matchMedia('(height < 520px)');

/** Everything is smaller above an open keyboard and on low screens. */
function useTight(): boolean {
  const isTyping = useSelect(keyboardInset, ({ value }) => value > 0);
  return useMediaQuery(lowScreen) || isTyping;
}

function Above({ page }: { page: LiveRoomPage }) {
  const { controller, actions } = page;
  const shown = useSelect(page, ({ showControls }) => showControls);
  const isTight = useTight();
  return (
    <FoldingControls page={page}>
      <div ref={page.anchors.mark('header')} className={styles.heading}>
        <PkStageHeading
          controller={controller}
          onLeave={() => page.leave()}
          onViewers={actions.openViewers}
          onProfile={actions.openProfile}
          compact={isTight}
          animate={shown}
        />
      </div>
      <PkStatusPanel controller={controller} onOpen={actions.openBattle} />
    </FoldingControls>
  );
}

function Below({ page }: { page: LiveRoomPage }) {
  const { controller } = page;
  const isTight = useTight();
  const isDockOnTop = useSelect(page, (page) => page.isDockOnTop);
  return (
    <>
      <FoldingControls page={page} className={styles.score}>
        <PkScoreboard controller={controller} />
      </FoldingControls>
      <PkDock page={page} className={isDockOnTop ? styles.dockOnTop : styles.dock} />
      <FoldingControls page={page} className={styles.beside}>
        <ConnectionNotice controller={controller} />
        <div className={styles.talk} data-tight={isTight}>
          <div className={styles.lines}>
            <LiveChatHistory page={page} compact />
          </div>
          <div ref={page.anchors.mark('composer')}>
            <LiveChatComposer page={page} form="duo" tight={isTight} />
          </div>
        </div>
      </FoldingControls>
    </>
  );
}
