import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import { FullscreenGift } from '../../../gifts/playing/gift_overlay.tsx';
import { useTr } from '../../../i18n/locale.ts';
import { Button } from '../../../toolkit/button.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import { PkStatusPanel } from '../../battles/views/invitation_and_result.tsx';
import { ChatPanel } from '../../chat/chat_panel.tsx';
import { FestivalsAndChestsRow } from '../../gifts/festivals_and_chests_row.tsx';
import { GiftShelf } from '../../gifts/gift_shelf.tsx';
import { StageButtons } from '../controls/stage_buttons.tsx';
import { LiveTag } from '../header/live_tag.tsx';
import { RankingButton } from '../header/ranking_button.tsx';
import { TopSupporters } from '../header/top_supporters.tsx';
import { WideHeader } from '../header/wide_header.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { ConnectionNotice } from '../stage/connection_notice.tsx';
import { DevicesOff } from '../stage/devices_off.tsx';
import { GiftsAndArrivals } from '../stage/gifts_and_arrivals.tsx';
import { StageLikes } from '../stage/stage_likes.tsx';
import type { LayoutParts, Surroundings } from './stage_frame.tsx';
import { TitleRow } from './title_row.tsx';
import styles from './wide_layout.module.css';

/** The picture in a card, with the chat beside it. */
export function wideLayout({ page, awaitsPicture, gifts }: LayoutParts): Surroundings {
  return {
    form: 'wide',
    top: <TopRow page={page} />,
    onStage: (
      <>
        {/* Below the name of its sender. */}
        {gifts && <FullscreenGift show={gifts} className={styles.fullscreenGift} />}
        <div className={styles.devicesOff}>
          <DevicesOff controller={page.controller} />
        </div>
        <GiftsAndArrivals page={page} awaitsPicture={awaitsPicture} gifts={gifts} className={styles.shows} />
        <StageControls page={page} />
        {/* Inside the card, so that it scrolls with the picture. */}
        <StageLikes page={page} />
      </>
    ),
    below: (
      <>
        <TitleRow page={page} />
        {!awaitsPicture && <GiftShelf page={page} />}
      </>
    ),
    beside: !awaitsPicture && <ChatPanel page={page} />,
  };
}

export function TopRow({ page }: { page: LiveRoomPage }) {
  const tr = useTr();
  const isHost = useSelect(page.controller, (controller) => controller.isHosting);
  const leaving = useSelect(page, (page) => page.leaving);
  return (
    <div className={styles.topRow}>
      <Button startIcon={<ArrowBack />} color="inherit" disabled={leaving} onClick={() => page.leave()}>
        {isHost ? tr('Encerrar transmissão') : tr('Voltar para descobrir')}
      </Button>
      <span>{tr('UM ENCONTRO ACONTECENDO AGORA')}</span>
    </div>
  );
}

function StageControls({ page }: { page: LiveRoomPage }) {
  const shown = useSelect(page, (page) => page.showControls);
  return (
    <>
      <div className={styles.stageControls} inert={!shown}>
        <div className={styles.stageTop} ref={page.anchors.mark('header')}>
          <WideHeader page={page} />
          <div className={styles.supporters}>
            <TopSupporters page={page} />
            <RankingButton page={page} />
          </div>
          <FestivalsAndChestsRow page={page} />
          <PkStatusPanel controller={page.controller} onOpen={page.actions.openBattle} />
        </div>
        <div className={styles.stageBottom} ref={page.anchors.mark('controlsRow')}>
          <LiveTag controller={page.controller} />
          <span className={styles.space} />
          <StageButtons page={page} />
        </div>
      </div>
      <div className={styles.stageConnection}>
        <ConnectionNotice controller={page.controller} />
      </div>
    </>
  );
}
