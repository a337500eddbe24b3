import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import { startTransition, useCallback, useEffect, useState } from 'react';
import { prepareGiftPanel } from '../../../gifts/choosing/gift_panel.tsx';
import { FullscreenGift, GiftStage } from '../../../gifts/overlay/gift_overlay.tsx';
import type { GiftShow } from '../../../gifts/overlay/gift_show.ts';
import { useGiftShow } from '../../../gifts/overlay/use_gift_show.ts';
import { useTr } from '../../../i18n/locale.ts';
import { SvipArrivalOverlay } from '../../../svip/arrivals/arrival_overlay.tsx';
import { Button } from '../../../toolkit/button.tsx';
import { useMedia } from '../../../toolkit/screen_settings.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { GiftEventRow } from '../../gifts/festival_row.tsx';
import { GiftShelf } from '../../gifts/gift_shelf.tsx';
import { preparePersonCard } from '../../people/open_person.ts';
import { RankEntry } from '../../rankings/rank_entry.tsx';
import type { LiveController } from '../../room/live_controller.ts';
import { prepareSafetySheet } from '../../safety/open_safety.tsx';
import { StageButtons } from '../controls/stage_buttons.tsx';
import { LiveTag } from '../header/live_tag.tsx';
import { TopDonors } from '../header/top_donors.tsx';
import { WideHeader } from '../header/wide_header.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { prepareSideSheets } from '../sheets/side_sheets.tsx';
import { ConnectionNotice } from '../stage/connection_notice.tsx';
import { RoomStage } from '../stage/room_stage.tsx';
import { StageGestures } from '../stage/stage_gestures.tsx';
import { StageLikes } from '../stage/stage_likes.tsx';
import { ChatPanel } from './chat_panel.tsx';
import { PhoneControls } from './phone_controls.tsx';
import styles from './room_layout.module.css';
import { lyingScreen, wideScreen } from './room_shape.ts';
import { UnderStage } from './under_stage.tsx';

/**
 * On phones the picture fills the page and the controls lie over it; on a wide screen it stands in a card, with the
 * conversation beside it. Both are one tree, so that it plays on when a tablet is turned or a window is resized.
 */
export function RoomLayout({ room, poster }: { room: LiveRoomPage; poster?: string }) {
  const wide = useMedia(wideScreen);
  // An upright picture that fills a lying screen has lost its head.
  const cover = !useMedia(lyingScreen) && !wide;
  const complete = useSecondDrawing(room.controller);
  const gifts = useRoomGifts(room.controller);
  useEffect(() => {
    if (!complete) return;
    prepareGiftPanel();
    preparePersonCard();
    prepareSafetySheet();
    prepareSideSheets();
  }, [complete]);
  const controlsShown = useSelect(room, (room) => room.showControls);
  const gift = gifts && <GiftStage show={gifts} className={styles.gifts} hidden={!controlsShown} leavesFullscreen />;
  const { svipArrivals, api } = room.controller;
  const arrival = complete && (
    <SvipArrivalOverlay queue={svipArrivals} api={api} className={styles.gifts} hidden={!controlsShown} />
  );
  return (
    <div className={wide ? styles.wide : styles.phone} onScroll={wide ? () => room.anchors.moved() : undefined}>
      {wide && <TopRow room={room} />}
      <div className={styles.columns}>
        <div className={styles.stageColumn}>
          <div className={styles.stage} ref={room.anchors.mark('stage')}>
            {/* Below the picture, which lets every touch through but those on its sound button. */}
            <StageGestures room={room} />
            <RoomStage controller={room.controller} cover={cover} poster={poster} />
            {/* Below the controls of a phone: whatever is given, the chat goes on. */}
            {gifts && !wide && <FullscreenGift show={gifts} />}
            {wide && gift}
            {wide && arrival}
            {wide && <WideStageControls room={room} />}
            {/* Within the card it scrolls along with the picture. */}
            {wide && <StageLikes room={room} />}
          </div>
          {wide && <UnderStage room={room} />}
          {wide && complete && <GiftShelf room={room} />}
        </div>
        {wide ? complete && <ChatPanel room={room} /> : <PhoneControls room={room} complete={complete} />}
      </div>
      {/* Over the shades that the controls of a phone lie on. */}
      {!wide && gift}
      {!wide && arrival}
      {!wide && complete && <StageLikes room={room} />}
      {gifts && wide && <FullscreenGift show={gifts} className={styles.wideGift} />}
    </div>
  );
}

function useRoomGifts(controller: LiveController): GiftShow | undefined {
  return useGiftShow(
    useCallback(
      () => ({
        api: controller.api,
        queue: controller.giftPlayback,
        source: controller,
        showsGifts: () => controller.isOpen && controller.phase !== 'ended',
        hearsGifts: () => controller.media.sound.enabled,
      }),
      [controller],
    ),
  );
}

/** Whoever waits for a picture on a bad line wants to write or to read meanwhile. */
const longestLead = 600;

/**
 * The picture comes first: drawing everything else would keep a phone from asking for it. Once it is on its way, there is
 * nothing to do but to wait, and time for the rest.
 */
function useSecondDrawing(controller: LiveController): boolean {
  const isComing = useSelect(controller, ({ media, phase }) => media.hasVideo || phase !== 'connecting');
  const [begun, setBegun] = useState(isComing);
  useEffect(() => {
    if (begun) return;
    const begin = () => startTransition(() => setBegun(true));
    if (isComing) return begin();
    const timer = setTimeout(begin, longestLead);
    return () => clearTimeout(timer);
  }, [begun, isComing]);
  return begun;
}

function TopRow({ room }: { room: LiveRoomPage }) {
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

function WideStageControls({ room }: { room: LiveRoomPage }) {
  const shown = useSelect(room, (room) => room.showControls);
  return (
    <>
      <div className={styles.stageControls} inert={!shown}>
        <div className={styles.stageTop} ref={room.anchors.mark('header')}>
          <WideHeader room={room} />
          <div className={styles.donors}>
            <TopDonors room={room} />
            <RankEntry room={room} />
          </div>
          <GiftEventRow room={room} />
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
