import { GiftStage } from '../../../gifts/playing/gift_overlay.tsx';
import type { GiftShow } from '../../../gifts/playing/gift_show.ts';
import { SvipArrivalOverlay } from '../../../svip/arrivals/arrival_overlay.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveRoomPage } from '../live_room_page.ts';

interface GiftsAndArrivalsProps {
  page: LiveRoomPage;
  gifts: GiftShow | undefined;
  awaitsPicture: boolean;
  /** Sets the area in which they are shown. */
  className: string | undefined;
}

/** Gifts and entrances over the picture. They are hidden with the controls. */
export function GiftsAndArrivals({ page, gifts, awaitsPicture, className }: GiftsAndArrivalsProps) {
  const controlsShown = useSelect(page, (page) => page.showControls);
  const { svipArrivals, api } = page.controller;
  return (
    <>
      {gifts && <GiftStage show={gifts} className={className} hidden={!controlsShown} leavesFullscreen />}
      {!awaitsPicture && (
        <SvipArrivalOverlay queue={svipArrivals} api={api} className={className} hidden={!controlsShown} />
      )}
    </>
  );
}
