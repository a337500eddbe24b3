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
  page: LiveRoomPage;
  cover: boolean;
  poster?: string;
}

/** The stage of every live with pictures, and its gestures. The video stays mounted and plays on when a duo begins. */
export function PictureStage({ page, cover, poster }: PictureStageProps) {
  const inDuo = useSelect(page.controller, ({ features }) => features.battles.inDuo);
  const [ownBlocked, setOwnBlocked] = useState(false);
  const [opponentBlocked, setOpponentBlocked] = useState(false);
  return (
    <>
      {/* Below the pictures, which pass all touches through except on their sound buttons. */}
      <StageGestures page={page} />
      <div className={styles.pictures}>
        <div className={styles.half}>
          <RoomPicture
            controller={page.controller}
            cover={cover || inDuo}
            poster={poster}
            onSoundBlocked={setOwnBlocked}
          />
        </div>
        {inDuo && <OpponentPicture page={page} onSoundBlocked={setOpponentBlocked} />}
        {(ownBlocked || opponentBlocked) && <TapForSound />}
      </div>
    </>
  );
}

interface OpponentPictureProps {
  page: LiveRoomPage;
  onSoundBlocked: (isBlocked: boolean) => void;
}

function OpponentPicture({ page, onSoundBlocked }: OpponentPictureProps) {
  const tr = useTr();
  const view = useSelect(page.controller, ({ features }) => features.battles.opponent.view, sameShallow);
  const message = useSelect(page.controller, ({ features }) => features.battles.opponent.message);
  const controlsShown = useSelect(page, ({ showControls }) => showControls);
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
