import ScreenShare from '@mui/icons-material/ScreenShareRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import { useRef } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { type LiveVideoView, VideoView } from '../../../media/video_view.tsx';
import { Picture } from '../../../toolkit/picture.tsx';
import { sameShallow, useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import { AmbientLight } from './ambient_light.tsx';
import styles from './room_picture.module.css';
import { SilenceNotice } from './silence_notice.tsx';

interface RoomPictureProps {
  controller: LiveController;
  /** Crops the video to fill the stage. Otherwise the whole video is visible. */
  cover: boolean;
  /** Image address of the cover, which is shown until the first video frame. */
  poster?: string;
  onSoundBlocked: (isBlocked: boolean) => void;
}

/** The video of the live, or what replaces it. Only its button for blocked sound reacts to touches. */
export function RoomPicture({ controller, cover, poster, onSoundBlocked }: RoomPictureProps) {
  const isHost = useSelect(controller, (controller) => controller.isHosting);
  const sharesScreen = useSelect(controller, (controller) => controller.isHosting && controller.media.screenSharing);
  const isOnAir = useSelect(controller, ({ phase }) => phase !== 'failed');
  const cameraOff = useSelect(
    controller,
    (controller) => controller.isHosting && !controller.media.screenSharing && !controller.media.cameraEnabled,
  );
  // While interrupted, viewers see a blurred picture, because the host may have left. Hosts see their own camera
  // directly.
  const isWaiting = useSelect(
    controller,
    ({ phase, isHosting }) => phase === 'connecting' || phase === 'failed' || (phase === 'interrupted' && !isHosting),
  );
  const view = useLastView(controller, cover);
  return (
    <div className={styles.place} data-waiting={isWaiting}>
      <Backdrop controller={controller} cover={cover} poster={poster} />
      {view && !view.cover && !sharesScreen && <AmbientLight />}
      {view && !sharesScreen && <VideoView view={view} onSoundBlocked={onSoundBlocked} />}
      {sharesScreen && isOnAir && <ScreenNotice />}
      {isHost && cameraOff && (
        <div className={styles.cover}>
          <VideocamOff className={styles.coverIcon} />
        </div>
      )}
      <SilenceNotice controller={controller} />
    </div>
  );
}

/** Keeps the last video frame while reconnecting, and while the page of a left room closes. */
function useLastView(controller: LiveController, cover: boolean): LiveVideoView | undefined {
  const last = useRef<LiveVideoView | undefined>(undefined);
  const view = useSelect(
    controller,
    ({ isOpen, media }) => {
      if (isOpen && media.hasVideo) return media.videoView(cover);
      // The stream has no tracks when the host has left or has turned everything off.
      return last.current?.stream?.getTracks().length ? last.current : undefined;
    },
    sameShallow,
  );
  last.current = view;
  return view;
}

/**
 * Shown until the picture arrives: the cover in the picture's place, and around it the blurred cover or the host's
 * portrait.
 */
function Backdrop({ controller, cover, poster }: Omit<RoomPictureProps, 'onSoundBlocked'>) {
  const avatar = useSelect(controller, ({ room, api }) => room?.host.avatarUrl && api.mediaUrl(room.host.avatarUrl));
  const colours = poster ?? avatar;
  return (
    <div className={styles.backdrop}>
      {colours && !(poster && cover) && <Picture className={styles.colours} src={colours} />}
      {poster && (
        <Picture
          className={styles.poster}
          data-cover={cover || undefined}
          src={poster}
          // Decodes synchronously, so that the cover appears with the page.
          decoding="sync"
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
