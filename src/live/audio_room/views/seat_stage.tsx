import type { MouseEvent } from 'react';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { useStageTaps } from '../../shared/stage_taps.ts';
import type { AudioRoomSeat } from '../seats_and_requests.ts';
import { AudioRoomStage } from './audio_room_stage.tsx';
import styles from './seat_stage.module.css';

/** The stage of an audio room with its speakers. A double tap beside them sends a heart. */
export function SeatStage({ page }: { page: RoomPage }) {
  const { controller, actions } = page;
  const state = useSelect(controller, ({ features }) => features.seats.state);
  const host = useSelect(controller, (controller) => controller.room?.host);
  const hostSpeaks = useSelect(controller, ({ isHosting, media }) => !isHosting || media.microphoneEnabled);
  // Shown until the back-end has sent the seats.
  const alone: AudioRoomSeat | undefined = host && {
    index: 0,
    isHost: true,
    microphoneEnabled: hostSpeaks,
    away: false,
    user: host,
  };
  const seats = state.seats.length > 0 ? state.seats : alone ? [alone] : [];
  const taps = useStageTaps(page, (_, follows) => follows && controller.likeSending.send());
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keyboard users and screen readers have the like button
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      className={styles.stage}
      onMouseDown={(event) => isOnPerson(event) || taps.onMouseDown(event)}
      onClick={(event) => isOnPerson(event) || taps.onClick(event)}
    >
      <AudioRoomStage
        controller={controller}
        seats={seats}
        onPerson={(person) => {
          const moderates = controller.chat.canModerate && person.id !== controller.userId;
          actions.openProfile(person.id, moderates ? person : undefined);
        }}
      />
    </div>
  );
}

const isOnPerson = ({ target }: MouseEvent) => target instanceof Element && target.closest('button') !== null;
