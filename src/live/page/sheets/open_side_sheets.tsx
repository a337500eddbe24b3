/*
 * Opens the sheets for viewers, supporters, rankings and other lives, and the dialog for sharing.
 * Their components load lazily, while their data is requested at the press, before the sheet is
 * drawn. The lists are held in the closure of `openSideSheets`, so calling it again for the same
 * live would start with new ones.
 */
import type { ReactNode } from 'react';
import { lazyComponent } from '../../../toolkit/lazy_component.tsx';
import type { StackRoute } from '../../../toolkit/navigator.tsx';
import { ExploreList } from '../../explore/explore_list.ts';
import { LiveRanking } from '../../rankings/live_ranking.ts';
import { RoomSupporters } from '../../rankings/room_supporters.ts';
import type { RoomActions, RoomPage } from '../../shared/room_page_types.ts';
import { liveLink } from '../../sharing/live_link.ts';
import styles from './open_side_sheets.module.css';

const ViewersSheet = lazyComponent(() => import('../../people/viewers_sheet.tsx').then((file) => file.ViewersSheet));
const SupportersSheet = lazyComponent(() =>
  import('../../rankings/supporters_and_ranking_sheets.tsx').then((file) => file.SupportersSheet),
);
/**
 * Comes from the same module as the supporters, so loading either brings the code of both.
 */
const RankingSheet = lazyComponent(() =>
  import('../../rankings/supporters_and_ranking_sheets.tsx').then((file) => file.RankingSheet),
);
const ExploreSheet = lazyComponent(() => import('../../explore/explore_sheet.tsx').then((file) => file.ExploreSheet));
const ShareLive = lazyComponent(() => import('../../sharing/share_live.tsx').then((file) => file.ShareLive));

/** Preloads the code of the sheets while the browser is idle, so that they open at once. */
export function prepareSideSheets(): void {
  requestIdleCallback(() => {
    for (const sheet of [ViewersSheet, SupportersSheet, RankingSheet, ExploreSheet, ShareLive]) void sheet.preload();
  });
}

/** Opens the sheets beside a live. Their data is kept while the user is in the live. */
export function openSideSheets(
  page: RoomPage,
): Pick<RoomActions, 'openViewers' | 'openSupporters' | 'openRankings' | 'explore' | 'share'> {
  const { controller } = page;
  const ranking = new LiveRanking(controller.api);
  const otherLives = new ExploreList(controller.api);
  let supporters: RoomSupporters | undefined;

  // Shared by the four sheets: the chat field loses its focus first, and the wrapper supplies the
  // styling of the place, as `compact` leaves out the sheet's own spacing.
  const open = (render: (route: StackRoute) => ReactNode) => {
    page.dismissChatFocus();
    void page.openSheet((route) => <div className={styles.place}>{render(route)}</div>, { compact: true });
  };
  return {
    openViewers() {
      void controller.sync.refresh();
      open((route) => <ViewersSheet page={page} route={route} />);
    },
    openSupporters() {
      if (!controller.room) return;
      // Made at the first press, since the room's id isn't known before it has loaded. The
      // supporters known to the controller are passed only then; later presses refresh the same
      // list.
      const list = supporters ?? new RoomSupporters(controller.api, controller.room.id, controller.social.supporters);
      supporters = list;
      void list.refresh();
      open((route) => <SupportersSheet page={page} route={route} supporters={list} />);
    },
    openRankings() {
      // Hands over the periods as the controller knows them at this press.
      ranking.open(controller.social.rankingPeriods);
      open((route) => <RankingSheet page={page} route={route} ranking={ranking} />);
    },
    explore() {
      void otherLives.load();
      open((route) => <ExploreSheet page={page} route={route} running={otherLives} />);
    },
    share() {
      // Held in a constant, so the dialog keeps showing this live even if `controller.room`
      // changes.
      const live = controller.room;
      if (!live) return;
      const link = liveLink(controller.api, live.id);
      // The dialog shows the error. This only avoids an unhandled rejection before it opens.
      link.catch(() => {});
      // `catch` gave a separate promise, so `link` itself still rejects for the dialog. It is
      // requested before the dialog opens, which shortens the wait there.
      void page.openDialog((route) => <ShareLive page={page} route={route} live={live} link={link} />);
    },
  };
}
