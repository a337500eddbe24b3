import ScreenShare from '@mui/icons-material/ScreenShareRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import { useRef } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { type LiveVideoView, VideoView } from '../../../media/video_view.tsx';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import { AmbientLight } from './ambient_light.tsx';
import styles from './room_picture.module.css';
import { SilenceNotice } from './silence_notice.tsx';

interface RoomPictureProps {
  controller: LiveController;
  /** Fill the stage with the picture, cropping it; otherwise it is shown whole. */
  cover: boolean;
  /** Shown until the first picture. */
  poster?: string;
  onSoundBlocked: (isBlocked: boolean) => void;
}

/** The picture of the live, or what stands in its place. It takes no touches, but for the button that brings the sound. */
export function RoomPicture({ controller, cover, poster, onSoundBlocked }: RoomPictureProps) {
  const isHost = useSelect(controller, (controller) => controller.hosting);
  const sharesScreen = useSelect(controller, (controller) => controller.hosting && controller.media.screenSharing);
  const isOnAir = useSelect(controller, ({ phase }) => phase !== 'failed');
  const cameraOff = useSelect(
    controller,
    (controller) => controller.hosting && !controller.media.screenSharing && !controller.media.cameraEnabled,
  );
  // The host may have gone: nobody goes on looking at their last picture. Their own comes straight from the camera.
  const isWaiting = useSelect(
    controller,
    ({ phase, hosting }) => phase === 'connecting' || phase === 'failed' || (phase === 'interrupted' && !hosting),
  );
  const view = useLastView(controller, cover);
  return (
    <div className={styles.place} data-waiting={isWaiting}>
      <Backdrop controller={controller} cover={cover} poster={poster} />
      {view && !view.cover && !sharesScreen && <AmbientLight />}
      {view && !sharesScreen && <VideoView view={view} onSoundBlocked={onSoundBlocked} />}
      <SilenceNotice controller={controller} />
      {sharesScreen && isOnAir && <ScreenNotice />}
      {isHost && cameraOff && (
        <div className={styles.cover}>
          <VideocamOff className={styles.coverIcon} />
        </div>
      )}
    </div>
  );
}

/** The last picture stays while the connection is made anew, and while the page of a room that was left goes away. */
function useLastView(controller: LiveController, cover: boolean): LiveVideoView | undefined {
  const last = useRef<LiveVideoView | undefined>(undefined);
  const view = useSelect(
    controller,
    ({ isOpen, media }) => {
      if (isOpen && media.hasVideo) return media.videoView(cover);
      // Whoever has gone or switched everything off leaves an empty one.
      return last.current?.stream?.getTracks().length ? last.current : undefined;
    },
    sameShallow,
  );
  last.current = view;
  return view;
}

/** What one sees until the picture comes: the cover where it will stand, and its colours or the host's around it. */
function Backdrop({ controller, cover, poster }: Omit<RoomPictureProps, 'onSoundBlocked'>) {
  const avatar = useSelect(controller, ({ room, api }) => room?.host.avatarUrl && api.mediaUrl(room.host.avatarUrl));
  const colours = poster ?? avatar;
  return (
    <div className={styles.backdrop}>
      {colours && !(poster && cover) && <img className={styles.colours} src={colours} alt="" draggable={false} />}
      {poster && (
        <img
          className={styles.poster}
          data-cover={cover || undefined}
          src={poster}
          alt=""
          // It comes with the page, not a moment later.
          decoding="sync"
          draggable={false}
        />
      )}
    </div>
  );
}

function ScreenNotice() {
  const tr = useTr();
  return (
    <div className={styles.notice}>
      <ScreenShare className={styles.noticeIcon} />
      <h2>{tr('Sua tela está ao vivo')}</h2>
      <p>{tr('Abra o jogo para continuar. Volte aqui para acompanhar o chat ou encerrar a live.')}</p>
    </div>
  );
}
