import { ChestButton } from '../../gifts/chests/chest_button.tsx';
import { ChestDialog } from '../../gifts/chests/chest_dialog.tsx';
import { PromotionBanner } from '../../gifts/chests/chest_elsewhere_banner.tsx';
import type { SpecialChest } from '../../gifts/chests/special_chest.ts';
import { festivalTitle } from '../../gifts/festivals/festival_title.ts';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { useRenderInterval } from '../../toolkit/app_lifecycle.ts';
import { keyboardInset } from '../../toolkit/keyboard.ts';
import { useOnScreen } from '../../toolkit/on_screen.ts';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { openPkStars } from '../battles/stars/open_pk_stars.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import { type BannerEvent, EventBanner } from './festival_banner.tsx';
import styles from './festivals_and_chests_row.module.css';
import { openFestival } from './open_festival.tsx';

/** How long the banner of an event may stay after its end. */
const endCheckInterval = 5_000;

interface EventProps {
  page: RoomPage;
}

/** Events and chests of a live, below its header. */
export function FestivalsAndChestsRow({ page }: EventProps) {
  return (
    <div className={styles.row}>
      <FestivalBanner page={page} />
      <RoomChest page={page} />
      <ChestElsewhere page={page} />
    </div>
  );
}

export function FestivalBanner({ page }: EventProps) {
  return <EventBanner events={useBannerEvents(page)} />;
}

/** The button for a chest that can be opened in this live. */
export function RoomChest({ page }: EventProps) {
  const { special } = page.giftEvents;
  const showChest = (chest: SpecialChest) =>
    void page.openDialog((route) => <ChestDialog special={special} chest={chest} onClose={() => route.close()} />);
  return !useTyping() && <ChestButton special={special} onOpen={showChest} />;
}

export function ChestElsewhere({ page }: EventProps) {
  const visit = (liveId: string) => void page.visit(liveId).catch((error) => page.notice(error));
  return (
    !useTyping() && <PromotionBanner special={page.giftEvents.special} api={page.controller.api} onVisit={visit} />
  );
}

/** Chests are hidden while the on-screen keyboard is open, because there is no space for them. */
const useTyping = () => useSelect(keyboardInset, (inset) => inset.value > 0);

/** Festivals first, then "PK stars" events. */
function useBannerEvents(page: RoomPage): BannerEvent[] {
  const tr = useTr();
  const { festivals, stars } = page.giftEvents;
  const session = useSession();
  const running = useSelect(
    festivals,
    (festivals) => festivals.events.filter((event) => festivals.isActive(event)),
    sameShallow,
  );
  const contests = useSelect(stars, (stars) => stars.upcoming, sameShallow);
  // Renders again, because the controllers don't notify when an event ends.
  useRenderInterval(useOnScreen() ? endCheckInterval : undefined);
  return [
    ...running.map(({ id, kind, title }) => ({
      id,
      kind,
      title: festivalTitle(title),
      onOpen: () => {
        if (session.user) void openFestival(page, festivals, id, session.user);
      },
    })),
    ...contests.map(({ id }) => ({
      id,
      kind: 'stars' as const,
      title: tr('Estrelas de PK'),
      onOpen: () => openPkStars(page, stars, id),
    })),
  ];
}
