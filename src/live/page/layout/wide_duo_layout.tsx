import { FullscreenGift } from '../../../gifts/playing/gift_overlay.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { PkStatusPanel } from '../../battles/views/invitation_and_result.tsx';
import { PkStageHeading } from '../../battles/views/pk_stage_heading.tsx';
import { PkScoreboard } from '../../battles/views/scoreboard.tsx';
import { ChatPanel } from '../../chat/chat_panel.tsx';
import { GiftShelf } from '../../gifts/gift_shelf.tsx';
import { PkDock } from '../controls/pk_dock.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { ConnectionNotice } from '../stage/connection_notice.tsx';
import { DevicesOff } from '../stage/devices_off.tsx';
import { GiftsAndArrivals } from '../stage/gifts_and_arrivals.tsx';
import { StageLikes } from '../stage/stage_likes.tsx';
import { DuoEvents } from './duo_events.tsx';
import { FoldingControls } from './folding_controls.tsx';
import type { LayoutParts, Surroundings } from './stage_frame.tsx';
import { TitleRow } from './title_row.tsx';
import styles from './wide_duo_layout.module.css';
import { TopRow } from './wide_layout.tsx';

/** Two pictures in one card, with names and points around it and the chat beside it. */
export function wideDuoLayout({ page, awaitsPicture, gifts }: LayoutParts): Surroundings {
  return {
    form: 'wide',
    scene: 'duo',
    top: <TopRow page={page} />,
    above: <Above page={page} />,
    onStage: (
      <>
        {/* Below the name of its sender. */}
        {gifts && <FullscreenGift show={gifts} className={styles.fullscreenGift} />}
        <div className={styles.devicesOff}>
          <DevicesOff controller={page.controller} />
        </div>
        <GiftsAndArrivals page={page} awaitsPicture={awaitsPicture} gifts={gifts} className={styles.shows} />
        {!awaitsPicture && <DuoEvents page={page} />}
        <StageLikes page={page} />
      </>
    ),
    below: (
      <>
        <FoldingControls page={page} className={styles.contest} inPlace>
          <PkScoreboard controller={page.controller} />
        </FoldingControls>
        <PkDock page={page} />
        <ConnectionNotice controller={page.controller} />
        <TitleRow page={page} />
        {!awaitsPicture && <GiftShelf page={page} />}
      </>
    ),
    beside: !awaitsPicture && <ChatPanel page={page} />,
  };
}

function Above({ page }: { page: LiveRoomPage }) {
  const { controller, actions } = page;
  const shown = useSelect(page, ({ showControls }) => showControls);
  return (
    <FoldingControls page={page} className={styles.contest} inPlace>
      <div ref={page.anchors.mark('header')}>
        <PkStageHeading
          controller={controller}
          onViewers={actions.openViewers}
          onProfile={actions.openProfile}
          animate={shown}
        />
      </div>
      <PkStatusPanel controller={controller} onOpen={actions.openBattle} />
    </FoldingControls>
  );
}
