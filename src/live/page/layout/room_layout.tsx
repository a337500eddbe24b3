import { startTransition, useCallback, useEffect, useState } from 'react';
import { prepareGiftPanel } from '../../../gifts/choosing/gift_panel.tsx';
import type { GiftShow } from '../../../gifts/playing/gift_show.ts';
import { useGiftShow } from '../../../gifts/playing/use_gift_show.ts';
import { useMediaQuery } from '../../../toolkit/media_queries.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { SeatStage } from '../../audio_room/views/seat_stage.tsx';
import { preparePersonCard } from '../../people/open_person.ts';
import type { LiveController } from '../../room/live_controller.ts';
import { prepareSafetySheet } from '../../safety/open_safety.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { prepareSideSheets } from '../sheets/open_side_sheets.tsx';
import { PictureStage } from '../stage/picture_stage.tsx';
import { phoneSeatsLayout, wideSeatsLayout } from './audio_room_layout.tsx';
import { phoneDuoLayout } from './phone_duo_layout.tsx';
import { phoneLayout } from './phone_layout.tsx';
import { landscapeScreen, wideScreen } from './room_shape.ts';
import { StageFrame } from './stage_frame.tsx';
import { wideDuoLayout } from './wide_duo_layout.tsx';
import { wideLayout } from './wide_layout.tsx';

/** Chooses the stage and the layout around it, independently of each other. */
export function RoomLayout({ page, poster }: { page: LiveRoomPage; poster?: string }) {
  const wide = useMediaQuery(wideScreen);
  // In landscape, a portrait video that fills the screen would be cut to its middle and lose the head.
  const cover = !useMediaQuery(landscapeScreen) && !wide;
  const awaitsPicture = useAwaitsPicture(page.controller);
  const gifts = useRoomGifts(page.controller);
  useEffect(() => {
    if (awaitsPicture) return;
    prepareGiftPanel();
    preparePersonCard();
    prepareSafetySheet();
    prepareSideSheets();
  }, [awaitsPicture]);
  // Functions instead of components: React would remount the stage with each change of component.
  const inDuo = useSelect(page.controller, ({ features }) => features.battles.inDuo);
  const isAudioRoom = useSelect(page.controller, (controller) => controller.room?.audioOnly === true);
  const [phone, desktop] = isAudioRoom
    ? [phoneSeatsLayout, wideSeatsLayout]
    : inDuo
      ? [phoneDuoLayout, wideDuoLayout]
      : [phoneLayout, wideLayout];
  const layout = wide ? desktop : phone;
  return (
    <StageFrame
      anchors={page.anchors}
      stage={isAudioRoom ? <SeatStage page={page} /> : <PictureStage page={page} cover={cover} poster={poster} />}
      {...layout({ page, awaitsPicture, gifts })}
    />
  );
}

function useRoomGifts(controller: LiveController): GiftShow | undefined {
  return useGiftShow(
    useCallback(
      () => ({
        api: controller.api,
        queue: controller.giftPlayback,
        source: controller,
        showsGifts: () => controller.isRunning,
        hearsGifts: () => controller.media.sound.enabled,
      }),
      [controller],
    ),
  );
}

/** Limited, so that users on a slow connection can read and write while they wait for the picture. */
const maxHeadStart = 600;

/** See `LayoutParts`. Drawing everything at once would delay the requests for the picture on phones. */
function useAwaitsPicture(controller: LiveController): boolean {
  const isConnecting = useSelect(controller, ({ media, phase }) => phase === 'connecting' && !media.hasVideo);
  const [awaitsPicture, setAwaitsPicture] = useState(isConnecting);
  useEffect(() => {
    if (!awaitsPicture) return;
    const drawRest = () => startTransition(() => setAwaitsPicture(false));
    if (!isConnecting) return drawRest();
    const timer = setTimeout(drawRest, maxHeadStart);
    return () => clearTimeout(timer);
  }, [awaitsPicture, isConnecting]);
  return awaitsPicture;
}
