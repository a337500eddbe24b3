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
import { TopDonors } from '../header/top_donors.tsx';
import { WideHeader } from '../header/wide_header.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { ConnectionNotice } from '../stage/connection_notice.tsx';
import { GiftsAndArrivals } from '../stage/gifts_and_arrivals.tsx';
import { StageLikes } from '../stage/stage_likes.tsx';
import type { LayoutParts, Surroundings } from './stage_frame.tsx';
import { TitleRow } from './title_row.tsx';
import styles from './wide_layout.module.css';

/** The picture in a card, with the chat beside it. */
export function wideLayout({ room, complete, gifts }: LayoutParts): Surroundings {
  return {
    form: 'wide',
    top: <TopRow room={room} />,
    onStage: (
      <>
        {/* Below the name of its sender. */}
        {gifts && <FullscreenGift show={gifts} className={styles.fullscreenGift} />}
        <GiftsAndArrivals room={room} complete={complete} gifts={gifts} className={styles.shows} />
        <StageControls room={room} />
        {/* Inside the card, so that it scrolls with the picture. */}
        <StageLikes room={room} />
      </>
    ),
    below: (
      <>
        <TitleRow room={room} />
        {complete && <GiftShelf room={room} />}
      </>
    ),
    beside: complete && <ChatPanel room={room} />,
  };
}

export function TopRow({ room }: { room: LiveRoomPage }) {
  const tr = useTr();
  const isHost = useSelect(room.controller, (controller) => controller.hosting);
  const leaving = useSelect(room, (room) => room.leaving);
  return (
    <div className={styles.topRow}>
      <Button startIcon={<ArrowBack />} color="inherit" disabled={leaving} onClick={() => room.leave()}>
        {isHost ? tr('Encerrar transmissão') : tr('Voltar para descobrir')}
      </Button>
      <span>{tr('UM ENCONTRO ACONTECENDO AGORA')}</span>
    </div>
  );
}

function StageControls({ room }: { room: LiveRoomPage }) {
  const shown = useSelect(room, (room) => room.showControls);
  return (
    <>
      <div className={styles.stageControls} inert={!shown}>
        <div className={styles.stageTop} ref={room.anchors.mark('header')}>
          <WideHeader room={room} />
          <div className={styles.donors}>
            <TopDonors room={room} />
            <RankingButton room={room} />
          </div>
          <FestivalsAndChestsRow room={room} />
          <PkStatusPanel controller={room.controller} onOpen={room.actions.openBattle} />
        </div>
        <div className={styles.stageBottom} ref={room.anchors.mark('controlsRow')}>
          <LiveTag controller={room.controller} />
          <span className={styles.space} />
          <StageButtons room={room} />
        </div>
      </div>
      <div className={styles.stageConnection}>
        <ConnectionNotice controller={room.controller} />
      </div>
    </>
  );
}
