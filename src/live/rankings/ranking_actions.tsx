/*
 * Creates the two actions that open the donors and ranking sheets, and holds the lists behind them
 * in a closure. Both lists outlive their sheets, so a reopened sheet starts from what was loaded
 * before.
 */
import type { RoomActions, RoomPage } from '../page/room_page.ts';
import { openSideSheet } from '../page/side_sheet.tsx';
import { LiveRanking, offeredPeriods } from './live_ranking.ts';
import { DonorsSheet, RankingSheet } from './live_rankings_sheet.tsx';
import { RoomDonors } from './room_donors.ts';

/** The ways from a live to its donors and to the ranking of all lives. */
export function rankingActions(room: RoomPage): Pick<RoomActions, 'openSupporters' | 'openRankings'> {
  const { controller } = room;
  const ranking = new LiveRanking(controller.api);
  // Created on the first opening, since it needs the id of a room that may not be there yet.
  let donors: RoomDonors | undefined;
  return {
    openSupporters() {
      if (!controller.room) return;
      const list = donors ?? new RoomDonors(controller.api, controller.room.id, controller.social.supporters);
      donors = list;
      void list.refresh();
      void openSideSheet(room, (route) => <DonorsSheet room={room} route={route} donors={list} />);
    },
    openRankings() {
      // Runs before the sheet opens, so its first render already has a chosen period.
      ranking.open(offeredPeriods(controller.social));
      void openSideSheet(room, (route) => <RankingSheet room={room} route={route} ranking={ranking} />);
    },
  };
}
