/*
 * Lays out the header of a phone live in one or two rows. The host, the viewer count and the close
 * button stay in the first row, while the follow button and the donors move between the rows as
 * media queries decide. The second row exists only if something needs it: a button that moved
 * down, the slot for likes or an explore action. `useLikeSlot` combines the keyboard, page and
 * controller state for that slot.
 */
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

/** What finds room beside the host's whole name. Larger text needs more of it: these widths grow with the letters. */
const fitsFollow = matchMedia('(width >= 22em)');
const fitsDonors = matchMedia('(width >= 24em)');
const fitsFollowAndDonors = matchMedia('(width >= 34em)');

/** The top of a live on phones. Each number in it draws itself. */
export function SoloHeader({ room }: SoloHeaderProps) {
  const tr = useTr();
  const { explore } = room.actions;
  const hasDonors = useSelect(room.controller, (controller) => controller.social.supporters.length > 0);
  const offersFollow = useSelect(room.controller, (controller) => controller.watchesSomebody);
  const followBeside = useMedia(fitsFollow);
  // The donors need more width when the follow button shares their row. At 30em with follow
  // offered, follow stays beside the host (30 ≥ 22) and the donors go below (30 < 34). Without
  // follow, the donors stay beside too (30 ≥ 24).
  const donorsBeside = useMedia(offersFollow ? fitsFollowAndDonors : fitsDonors);
  const keepsLikeSlot = useLikeSlot(room);
  // Both flags also decide whether the second row is rendered, so they must be false for something
  // that isn't offered. Otherwise an empty row would take height.
  const followBelow = offersFollow && !followBeside;
  const donorsBelow = hasDonors && !donorsBeside;
  return (
    <div className={styles.header}>
      <div className={styles.row}>
        <div className={styles.host}>
          <HostChip room={room} />
          {followBeside && <FollowButton room={room} />}
        </div>
        {donorsBeside && <TopDonors room={room} />}
        <ViewerChip room={room} />
        <CloseButton room={room} />
      </div>
      {(followBelow || donorsBelow || keepsLikeSlot || explore) && (
        <div className={styles.row}>
          {followBelow && <FollowButton room={room} />}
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

const heightForLikes = 320;

/** With the keyboard open on a low screen, the picture has no free place left for the like button: it goes up here. */
function useLikeSlot(room: RoomPage): boolean {
  // A window 640 high with a keyboard of 330 leaves 310, which is within the limit of 320 and
  // counts as crowded. With the keyboard closed the value is 0, so a low window alone doesn't
  // count.
  const isCrowded = useSelect(keyboardInset, ({ value }) => value > 0 && innerHeight - value <= heightForLikes);
  const showControls = useSelect(room, (room) => room.showControls);
  // Before the room has loaded, `audioOnly` is undefined and the live counts as one with a
  // picture.
  const isOffered = useSelect(
    room.controller,
    (controller) => controller.watchesSomebody && !controller.room?.audioOnly,
  );
  return isCrowded && showControls && isOffered;
}
