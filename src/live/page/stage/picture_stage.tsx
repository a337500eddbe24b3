import VideocamOutlined from '@mui/icons-material/VideocamOutlined';
import { useState } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { Retranslated } from '../../../i18n/retranslated.tsx';
import { TapForSound, VideoView } from '../../../media/video_view.tsx';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import type { LiveRoomPage } from '../live_room_page.ts';
import styles from './picture_stage.module.css';
import { RoomPicture } from './room_picture.tsx';
import { StageGestures } from './stage_gestures.tsx';

interface PictureStageProps {
  room: LiveRoomPage;
  cover: boolean;
  poster?: string;
}

/** The stage of every live with pictures, and its gestures. The video stays mounted and plays on when a duo begins. */
export function PictureStage({ room, cover, poster }: PictureStageProps) {
  const inDuo = useSelect(room.controller, ({ features }) => features.battles.inDuo);
  const [ownBlocked, setOwnBlocked] = useState(false);
  const [opponentBlocked, setOpponentBlocked] = useState(false);
  return (
    <>
      {/* Below the pictures, which pass all touches through except on their sound buttons. */}
      <StageGestures room={room} />
      <div className={styles.pictures}>
        <div className={styles.half}>
          <RoomPicture
            controller={room.controller}
            cover={cover || inDuo}
            poster={poster}
            onSoundBlocked={setOwnBlocked}
          />
        </div>
        {inDuo && <OpponentPicture room={room} onSoundBlocked={setOpponentBlocked} />}
        {(ownBlocked || opponentBlocked) && <TapForSound />}
      </div>
    </>
  );
}

interface OpponentPictureProps {
  room: LiveRoomPage;
  onSoundBlocked: (isBlocked: boolean) => void;
}

function OpponentPicture({ room, onSoundBlocked }: OpponentPictureProps) {
  const tr = useTr();
  const view = useSelect(
    room.controller,
    ({ features: { battles } }) => (battles.opponentHasVideo ? battles.opponentVideoView() : undefined),
    sameShallow,
  );
  const message = useSelect(room.controller, ({ features }) => features.battles.opponentMessage);
  const controlsShown = useSelect(room, ({ showControls }) => showControls);
  return (
    <div className={styles.half} data-opponent>
      {/* Behind the opponent's video, which may be missing while the sound plays. */}
      <div className={styles.waiting}>
        <VideocamOutlined className={styles.icon} />
        {(!view || message !== undefined) && controlsShown && (
          <p>
            <Retranslated text={message ?? tr('Conectando o outro palco…')} />
          </p>
        )}
      </div>
      {view && <VideoView view={view} onSoundBlocked={onSoundBlocked} />}
    </div>
  );
}
