import Explore from '@mui/icons-material/ExploreRounded';
import type { ReactNode } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { keyboardInset } from '../../../toolkit/keyboard.ts';
import { useMediaQuery } from '../../../toolkit/media_queries.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { CloseButton } from './close_button.tsx';
import { FollowButton } from './follow_button.tsx';
import { HeaderPill } from './header_pill.tsx';
import { HostChip } from './host_chip.tsx';
import styles from './phone_header.module.css';
import { RankingButton } from './ranking_button.tsx';
import { TopSupporters } from './top_supporters.tsx';
import { ViewerChip } from './viewer_chip.tsx';

interface SoloHeaderProps {
  page: RoomPage;
  /** See `LayoutParts`. Meanwhile, the header has only the close button. */
  awaitsPicture?: boolean;
  /** Fills the free space of the second row. */
  middle?: ReactNode;
}

/**
 * The header of a live on phones: white, on the dark shade of the page. The page marks it as the "header" anchor. Each
 * number is a component of its own, so that only that number renders again.
 */
export function SoloHeader({ page, awaitsPicture, middle }: SoloHeaderProps) {
  const typing = useSelect(keyboardInset, ({ value }) => value > 0);
  return (
    <div className={styles.header} data-typing={typing}>
      <div className={styles.row}>
        {!awaitsPicture && <FirstRow page={page} />}
        <span className={styles.close}>
          <CloseButton page={page} />
        </span>
      </div>
      {!awaitsPicture && <SecondRow page={page} middle={middle} />}
    </div>
  );
}

function FirstRow({ page }: { page: RoomPage }) {
  const { follow, supporters } = usePlaces(page);
  return (
    <>
      <div className={styles.host}>
        <HostChip page={page} />
        {follow === 'beside' && <FollowButton page={page} />}
      </div>
      {supporters === 'beside' && <TopSupporters page={page} />}
      <ViewerChip page={page} />
    </>
  );
}

function SecondRow({ page, middle }: Omit<SoloHeaderProps, 'awaitsPicture'>) {
  const tr = useTr();
  const { explore } = page.actions;
  const { follow, supporters } = usePlaces(page);
  const keepsLikeSlot = useLikeSlot(page);
  const isCrowded = follow === 'below' && supporters === 'below';
  return (
    <div className={styles.row} data-crowded={isCrowded || undefined}>
      {follow === 'below' && <FollowButton page={page} />}
      {supporters === 'below' && <TopSupporters page={page} />}
      <RankingButton page={page} />
      {middle ?? <span className={styles.gap} />}
      {keepsLikeSlot && <span ref={page.anchors.mark('likeSlot')} className={styles.likeSlot} />}
      <HeaderPill icon={Explore} label={tr('Explorar')} onPress={explore}>
        <span data-spare="first">{tr('Explorar')}</span>
      </HeaderPill>
    </div>
  );
}

/** Minimum widths at which these fit beside the host's whole name. In `em`, because larger text needs more space. */
const fitsFollow = matchMedia('(width >= 22em)');
const fitsSupporters = matchMedia('(width >= 24em)');
const fitsFollowAndSupporters = matchMedia('(width >= 34em)');

type Place = 'beside' | 'below' | undefined;

/** The rows for the follow button and the supporters. Undefined if they aren't shown. */
function usePlaces({ controller }: RoomPage): { follow: Place; supporters: Place } {
  const hasSupporters = useSelect(controller, ({ social }) => social.supporters.length > 0);
  const offersFollow = useSelect(controller, (controller) => controller.watchesSomebody);
  const followBeside = useMediaQuery(fitsFollow);
  const supportersBeside = useMediaQuery(offersFollow ? fitsFollowAndSupporters : fitsSupporters);
  const place = (isBeside: boolean) => (isBeside ? 'beside' : 'below');
  return {
    follow: offersFollow ? place(followBeside) : undefined,
    supporters: hasSupporters ? place(supportersBeside) : undefined,
  };
}

const heightForLikes = 320;

/** With the keyboard open on a low screen, the picture has no space for the like button, so the header shows it. */
function useLikeSlot(page: RoomPage): boolean {
  const isCrowded = useSelect(
    keyboardInset,
    ({ value }) => value > 0 && document.documentElement.clientHeight - value <= heightForLikes,
  );
  const showControls = useSelect(page, (page) => page.showControls);
  const isOffered = useSelect(
    page.controller,
    (controller) => controller.watchesSomebody && !controller.room?.audioOnly,
  );
  return isCrowded && showControls && isOffered;
}
