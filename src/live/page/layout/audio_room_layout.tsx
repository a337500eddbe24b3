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
  const { room } = parts;
  return {
    ...seatsLayout(parts),
    form: 'phone',
    above: <Top room={room} />,
    below: <Talk room={room} />,
  };
}

/** An audio room on a wide screen: the chat beside the seats, and the controls below them. */
export function wideSeatsLayout(parts: LayoutParts): Surroundings {
  const { room } = parts;
  return {
    ...seatsLayout(parts),
    form: 'wide',
    top: (
      <>
        <Header room={room} />
        <Events room={room} />
        <Notices room={room} />
      </>
    ),
    below: <SeatControls room={room} />,
    beside: <Talk room={room} isWide />,
  };
}

function seatsLayout({ room, complete, gifts }: LayoutParts): Omit<Surroundings, 'form'> {
  return {
    scene: 'seats',
    onStage: (
      <>
        {gifts && <FullscreenGift show={gifts} className={styles.fullscreenGift} />}
        <GiftsAndArrivals room={room} complete={complete} gifts={gifts} className={styles.shows} />
      </>
    ),
    over: (
      <>
        <Light room={room} />
        {complete && <StageLikes room={room} />}
      </>
    ),
  };
}

function Light({ room }: { room: LiveRoomPage }) {
  const hostId = useSelect(room.controller, (controller) => controller.room?.host.id ?? '');
  return <SvipAudioBackground api={room.controller.api} userId={hostId} />;
}

function Header({ room, middle }: { room: LiveRoomPage; middle?: ReactNode }) {
  return (
    <div className={styles.header} ref={room.anchors.mark('header')}>
      <SoloHeader room={room} middle={middle} />
    </div>
  );
}

const lyingPhone = matchMedia('(orientation: landscape) and (height < 520px) and (width >= 38em)');

/**
 * On a phone in landscape the header includes the controls, to leave more space for the seats. Large text needs
 * separate rows.
 */
function Top({ room }: { room: LiveRoomPage }) {
  const isTyping = useSelect(keyboardInset, ({ value }) => value > 0);
  const isLying = useMediaQuery(lyingPhone);
  const entries = (
    <div className={styles.entries}>
      <Events room={room} />
      <SeatControls room={room} />
    </div>
  );
  return (
    <div className={styles.top} data-typing={isTyping}>
      <Header room={room} middle={isLying ? entries : undefined} />
      {!isLying && entries}
      <Notices room={room} />
    </div>
  );
}

function Notices({ room: { controller } }: { room: LiveRoomPage }) {
  return (
    <div className={styles.notices}>
      <ConnectionNotice controller={controller} />
      <SilenceNotice controller={controller} inRow />
    </div>
  );
}

function Events({ room }: { room: LiveRoomPage }) {
  return (
    <div className={styles.events}>
      <FestivalsAndChestsRow room={room} />
    </div>
  );
}

/** Hosts speak, so their text field is hidden until they open it. */
function Talk({ room, isWide }: { room: LiveRoomPage; isWide?: boolean }) {
  const isHost = useSelect(room.controller, ({ hosting }) => hosting);
  const isCommenting = useSelect(room, ({ isCommenting }) => isCommenting);
  return (
    <div className={styles.talk} data-wide={isWide || undefined} data-appearance="dark">
      <div className={styles.lines}>
        <LiveChatHistory room={room} compact={!isWide} />
      </div>
      {(!isHost || isCommenting) && (
        <div ref={room.anchors.mark('composer')}>
          <LiveChatComposer room={room} form="phone" withoutMore />
        </div>
      )}
    </div>
  );
}
