/*
 * Puts a live's festival banner, chest button and promotion banner in one row, all fed by the
 * controllers in `room.giftEvents`. Taps go back through the room: a festival goes to
 * `openFestival`, a chest opens as a dialog route, and a promotion visits another live.
 */
import { ChestButton } from '../../gifts/chests/chest_button.tsx';
import { ChestDialog } from '../../gifts/chests/chest_dialog.tsx';
import { PromotionBanner } from '../../gifts/chests/promotion_banner.tsx';
import type { SpecialChest } from '../../gifts/chests/special_chest.ts';
import { EventBanner } from '../../gifts/festivals/event_banner.tsx';
import { useSession } from '../../scopes.tsx';
import { keyboardInset } from '../../toolkit/keyboard.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { LiveRoomPage } from '../page/live_room_page.ts';
import styles from './festival_row.module.css';
import { openFestival } from './open_festival.tsx';

/** What goes on around the live, below its header. */
export function GiftEventRow({ room }: { room: LiveRoomPage }) {
  const { festivals, special } = room.giftEvents;
  const session = useSession();
  // The selector returns a boolean, so an inset that grows from 200 to 300 while the keyboard
  // slides in leaves the value at true.
  const typing = useSelect(keyboardInset, (inset) => inset.value > 0);
  const showFestival = (id: string) => {
    // Without a signed-in user a tap does nothing, because `openFestival` takes the user as an
    // argument.
    if (session.user) void openFestival(room, festivals, id, session.user);
  };
  const showChest = (chest: SpecialChest) =>
    void room.openDialog((route) => <ChestDialog special={special} chest={chest} onClose={() => route.close()} />);
  return (
    <div className={styles.row}>
      <EventBanner festivals={festivals} onOpen={showFestival} />
      {/* Above a keyboard there is no room for them. */}
      {!typing && <ChestButton special={special} onOpen={showChest} />}
      {!typing && (
        <PromotionBanner
          special={special}
          api={room.controller.api}
          onVisit={(liveId) => room.visit(liveId).catch((error) => room.notice(error))}
        />
      )}
    </div>
  );
}
