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

/** Chooses what is on the stage of a live and what stands around it. The two know nothing of each other. */
export function RoomLayout({ room, poster }: { room: LiveRoomPage; poster?: string }) {
  const wide = useMediaQuery(wideScreen);
  // An upright picture that fills a lying screen has lost its head.
  const cover = !useMediaQuery(landscapeScreen) && !wide;
  const complete = useSecondDrawing(room.controller);
  const gifts = useRoomGifts(room.controller);
  useEffect(() => {
    if (!complete) return;
    prepareGiftPanel();
    preparePersonCard();
    prepareSafetySheet();
    prepareSideSheets();
  }, [complete]);
  // Not components: React would make the stage anew with each.
  const inDuo = useSelect(room.controller, ({ features }) => features.battles.inDuo);
  const isAudioRoom = useSelect(room.controller, (controller) => controller.room?.audioOnly === true);
  const [phone, desktop] = isAudioRoom
    ? [phoneSeatsLayout, wideSeatsLayout]
    : inDuo
      ? [phoneDuoLayout, wideDuoLayout]
      : [phoneLayout, wideLayout];
  const layout = wide ? desktop : phone;
  return (
    <StageFrame
      anchors={room.anchors}
      stage={isAudioRoom ? <SeatStage room={room} /> : <PictureStage room={room} cover={cover} poster={poster} />}
      {...layout({ room, complete, gifts })}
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
