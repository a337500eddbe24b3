/*
 * Builds the slots of an audio room for the stage frame, in a phone form and a wide form. Both
 * start from `seatsLayout`, which supplies the seats scene, the gifts and the lights, and then add
 * where the header, events, notices, seat controls and chat go. The layout functions call no hooks
 * themselves. Subscriptions to the page, controller and keyboard sit in the small components that
 * they place in the slots.
 */
import type { ReactNode } from 'react';
import { FullscreenGift } from '../../../gifts/playing/gift_overlay.tsx';
import { SvipAudioBackground } from '../../../svip/svip_audio_background.tsx';
import { keyboardInset } from '../../../toolkit/keyboard.ts';
import { useMediaQuery } from '../../../toolkit/media_queries.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { SeatControls } from '../../audio_room/views/seat_controls.tsx';
import { LiveChatComposer } from '../../chat/live_chat_composer.tsx';
import { LiveChatHistory } from '../../chat/live_chat_history.tsx';
import { FestivalsAndChestsRow } from '../../gifts/festivals_and_chests_row.tsx';
import { SoloHeader } from '../header/phone_header.tsx';
import type { LiveRoomPage } from '../live_room_page.ts';
import { ConnectionNotice } from '../stage/connection_notice.tsx';
import { GiftsAndArrivals } from '../stage/gifts_and_arrivals.tsx';
import { SilenceNotice } from '../stage/silence_notice.tsx';
import { StageLikes } from '../stage/stage_likes.tsx';
import styles from './audio_room_layout.module.css';
import type { LayoutParts, Surroundings } from './stage_frame.tsx';

/** An audio room on a phone: the seats in the middle, everything else above and below them. */
export function phoneSeatsLayout(parts: LayoutParts): Surroundings {
  const { page } = parts;
  // `seatsLayout` leaves out `form`, so each caller has to add it. A slot named after the spread
  // replaces a shared one of the same name.
  return {
    ...seatsLayout(parts),
    form: 'phone',
    above: <Top page={page} />,
    below: <Talk page={page} />,
  };
}

/** An audio room on a wide screen: the chat beside the seats, and the controls below them. */
export function wideSeatsLayout(parts: LayoutParts): Surroundings {
  const { page } = parts;
  return {
    ...seatsLayout(parts),
    form: 'wide',
    top: (
      <>
        <Header page={page} />
        <Events page={page} />
        <Notices page={page} />
      </>
    ),
    below: <SeatControls page={page} />,
    beside: <Talk page={page} isWide />,
  };
}

/**
 * Gifts that fill the screen are drawn only if `gifts` is given, and likes wait until
 * `awaitsPicture` is false. The light behind the seats doesn't wait.
 */
function seatsLayout({ page, awaitsPicture, gifts }: LayoutParts): Omit<Surroundings, 'form'> {
  return {
    scene: 'seats',
    onStage: (
      <>
        {gifts && <FullscreenGift show={gifts} className={styles.fullscreenGift} />}
        <GiftsAndArrivals page={page} awaitsPicture={awaitsPicture} gifts={gifts} className={styles.shows} />
      </>
    ),
    over: (
      <>
        <Light page={page} />
        {!awaitsPicture && <StageLikes page={page} />}
      </>
    ),
  };
}

function Light({ page }: { page: LiveRoomPage }) {
  const hostId = useSelect(page.controller, (controller) => controller.room?.host.id ?? '');
  return <SvipAudioBackground api={page.controller.api} userId={hostId} />;
}

/**
 * Marks the "header" anchor, which `SoloHeader` leaves to its surroundings. It passes no
 * `awaitsPicture`, so the whole header shows at once and not just the close button.
 */
function Header({ page, middle }: { page: LiveRoomPage; middle?: ReactNode }) {
  return (
    <div className={styles.header} ref={page.anchors.mark('header')}>
      <SoloHeader page={page} middle={middle} />
    </div>
  );
}

/**
 * The width is in `em`, so it follows the text size. A landscape screen of 800 × 360 px matches at
 * 16 px letters (38em is 608 px) but not at 24 px (912 px).
 */
const lyingPhone = matchMedia('(orientation: landscape) and (height < 520px) and (width >= 38em)');

/**
 * On a phone in landscape the header includes the controls, to leave more space for the seats. Large text needs
 * separate rows.
 */
function Top({ page }: { page: LiveRoomPage }) {
  const isTyping = useSelect(keyboardInset, ({ value }) => value > 0);
  const isLying = useMediaQuery(lyingPhone);
  // Placed in exactly one of two spots below: in the middle of the header's second row when the
  // phone is lying, or in a row of its own. Rendering both would show the events and seat controls
  // twice.
  const entries = (
    <div className={styles.entries}>
      <Events page={page} />
      <SeatControls page={page} />
    </div>
  );
  return (
    <div className={styles.top} data-typing={isTyping}>
      <Header page={page} middle={isLying ? entries : undefined} />
      {!isLying && entries}
      <Notices page={page} />
    </div>
  );
}

function Notices({ page: { controller } }: { page: LiveRoomPage }) {
  return (
    <div className={styles.notices}>
      <ConnectionNotice controller={controller} />
      <SilenceNotice controller={controller} inRow />
    </div>
  );
}

function Events({ page }: { page: LiveRoomPage }) {
  return (
    <div className={styles.events}>
      <FestivalsAndChestsRow page={page} />
    </div>
  );
}

/** Hosts speak, so their text field is hidden until they open it. */
function Talk({ page, isWide }: { page: LiveRoomPage; isWide?: boolean }) {
  // Viewers have the composer at all times, hosts only while `isCommenting` is set. The "composer"
  // anchor is marked on the same element, so it comes and goes with the field.
  const isHost = useSelect(page.controller, ({ isHosting }) => isHosting);
  const isCommenting = useSelect(page, ({ isCommenting }) => isCommenting);
  return (
    <div className={styles.talk} data-wide={isWide || undefined} data-appearance="dark">
      <div className={styles.lines}>
        <LiveChatHistory page={page} compact={!isWide} />
      </div>
      {(!isHost || isCommenting) && (
        <div ref={page.anchors.mark('composer')}>
          <LiveChatComposer page={page} form="phone" withoutMore />
        </div>
      )}
    </div>
  );
}
