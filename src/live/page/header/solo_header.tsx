import Explore from '@mui/icons-material/ExploreRounded';
import { useTr } from '../../../i18n/locale.ts';
import { keyboardInset } from '../../../toolkit/keyboard.ts';
import { useMedia } from '../../../toolkit/screen_settings.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage, SoloHeaderProps } from '../room_parts.ts';
import { GlassButton } from '../room_pieces.tsx';
import { CloseButton } from './close_button.tsx';
import { FollowButton } from './follow_button.tsx';
import { HostChip } from './host_chip.tsx';
import styles from './solo_header.module.css';
import { TopDonors } from './top_donors.tsx';
import { ViewerChip } from './viewer_chip.tsx';

/** The top of a live on phones. Each number in it draws itself. */
export function SoloHeader({ room }: SoloHeaderProps) {
  const tr = useTr();
  const { explore } = room.actions;
  const isTight = useTightScreen();
  const hasDonors = useSelect(room.controller, (controller) => controller.social.supporters.length > 0);
  const keepsLikeSlot = useLikeSlot(room);
  const donorsBelow = isTight && hasDonors;
  return (
    <div className={styles.header}>
      <div className={styles.row}>
        <div className={styles.host}>
          <HostChip room={room} />
          <FollowButton room={room} />
        </div>
        {!isTight && <TopDonors room={room} />}
        <ViewerChip room={room} />
        <CloseButton room={room} />
      </div>
      {(donorsBelow || keepsLikeSlot || explore) && (
        <div className={styles.row}>
          {donorsBelow && <TopDonors room={room} />}
          <span className={styles.gap} />
          {keepsLikeSlot && <span ref={room.anchors.mark('likeSlot')} className={styles.likeSlot} />}
          {explore && (
            <GlassButton icon={Explore} label={tr('Explorar')} onPress={explore}>
              {tr('Explorar')}
            </GlassButton>
          )}
        </div>
      )}
    </div>
  );
}

const narrowScreen = matchMedia('(width < 380px)');

/** No room for everything in one row: a narrow phone, or large text. */
function useTightScreen(): boolean {
  return useMedia(narrowScreen) || textScale() > 1.25;
}

function textScale(): number {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16;
}

const heightForLikes = 320;

/** With the keyboard open on a low screen, the picture has no free place left for the like button: it goes up here. */
function useLikeSlot(room: RoomPage): boolean {
  const isCrowded = useSelect(keyboardInset, ({ value }) => value > 0 && innerHeight - value <= heightForLikes);
  const showControls = useSelect(room, (room) => room.showControls);
  const isOffered = useSelect(
    room.controller,
    (controller) => controller.watchesSomebody && !controller.room?.audioOnly,
  );
  return isCrowded && showControls && isOffered;
}
