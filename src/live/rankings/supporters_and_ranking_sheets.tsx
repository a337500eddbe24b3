/*
 * Shows two side sheets over a live, the givers of this room and the ranking of hosts, through one
 * shared sheet that draws the rows and the states for loading, empty and failed. The shared sheet
 * reads its state from the `RankedPeople` it is given and asks that list to refresh. The two outer
 * sheets add the title, the text above the rows and what happens when a person is tapped. Only the
 * supporters have further pages to load.
 */
import type { ReactNode } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { Button } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import type { RoomPage } from '../shared/room_page_types.ts';
import { SideSheet } from '../shared/side_sheet.tsx';
import type { LiveRanking } from './live_ranking.ts';
import type { RankedPeople } from './ranked_people.ts';
import { placeKey } from './ranked_people.ts';
import { RankedRow } from './ranked_row.tsx';
import { RankingPeriods, RankingTerms } from './ranking_periods.tsx';
import type { RoomSupporters } from './room_supporters.ts';
import styles from './supporters_and_ranking_sheets.module.css';

interface LiveRankingsSheetProps {
  page: RoomPage;
  route: StackRoute;
  list: RankedPeople;
  title: string;
  /** Shown above the rows, and scrolls with them. */
  children: ReactNode;
  onOpenPerson: (userId: string) => void;
  /** Loads the next rows. */
  onMore?: () => void;
}

/** A sheet over a live that lists users by diamonds. */
function LiveRankingsSheet({ page, route, list, title, children, onOpenPerson, onMore }: LiveRankingsSheetProps) {
  const tr = useTr();
  const people = useSelect(list, (list) => list.people);
  // Marks the buttons as busy, and decides what an empty list shows: the spinner while loading,
  // else the text that there are no gifts yet.
  const loading = useSelect(list, (list) => list.loading);
  // Not enough for the button on its own: without `onMore`, as in the ranking, it stays hidden.
  const hasMore = useSelect(list, (list) => list.hasMore);
  // Replaces the empty text but not the rows: if a refresh fails, the people already loaded stay
  // visible above the message.
  const error = useSelect(list, (list) => list.error);
  // When false, neither the refresh button nor the button to try again is shown, though an error
  // still is.
  const isOffered = useSelect(list, (list) => list.isOffered);
  return (
    <SideSheet
      route={route}
      title={title}
      action={
        isOffered && <RefreshButton label={tr('Atualizar')} busy={loading} onRefresh={() => void list.refresh()} />
      }
    >
      {children}
      {people.length > 0 && (
        <ol className={styles.rows}>
          {people.map((ranked) => (
            <li key={placeKey(ranked)}>
              <RankedRow
                page={page}
                ranked={ranked}
                onOpen={(id) => {
                  // Closes this sheet first, so that the person doesn't open on top of it.
                  route.close();
                  onOpenPerson(id);
                }}
              />
            </li>
          ))}
        </ol>
      )}
      {people.length === 0 && !error && (
        <div className={styles.nothing}>
          {loading ? <LoadingSpinner /> : tr('Ainda não há presentes neste período.')}
        </div>
      )}
      {error && (
        <p className={styles.failure} role="alert">
          <Retranslated text={error} />
          {isOffered && (
            <Button size="small" disabled={loading} onClick={() => void list.refresh()}>
              {tr('Tentar novamente')}
            </Button>
          )}
        </p>
      )}
      {hasMore && onMore && (
        <Button className={styles.more} busy={loading} busyLabel={tr('Carregando…')} onClick={onMore}>
          {tr('Ver mais doadores')}
        </Button>
      )}
    </SideSheet>
  );
}

interface SupportersSheetProps {
  page: RoomPage;
  route: StackRoute;
  /**
   * The concrete class rather than `RankedPeople`, because the sheet calls `loadMore()`.
   */
  supporters: RoomSupporters;
}

/** Everybody who has sent gifts in this live. */
export function SupportersSheet({ page, route, supporters }: SupportersSheetProps) {
  const tr = useTr();
  return (
    <LiveRankingsSheet
      page={page}
      route={route}
      list={supporters}
      title={tr('Doadores desta sala')}
      onOpenPerson={(id) => page.actions.openProfile(id)}
      onMore={() => void supporters.loadMore()}
    >
      <p className={styles.about}>{tr('Apoios enviados nesta transmissão.')}</p>
    </LiveRankingsSheet>
  );
}

interface RankingSheetProps {
  page: RoomPage;
  route: StackRoute;
  ranking: LiveRanking;
}

/** The hosts of all lives by received diamonds, in this hour or week. */
export function RankingSheet({ page, route, ranking }: RankingSheetProps) {
  const tr = useTr();
  // Selected here as well as in the list, so that the explanation changes with the period. Any
  // value but 'hourly' shows the weekly text.
  const period = useSelect(ranking, (ranking) => ranking.period);
  return (
    <LiveRankingsSheet
      page={page}
      route={route}
      list={ranking}
      title={tr('Rank por horas')}
      onOpenPerson={(id) => page.openPage(`/pessoa/${encodeURIComponent(id)}`)}
    >
      <RankingPeriods ranking={ranking} />
      <p className={styles.about}>
        {period === 'hourly'
          ? tr('Presentes recebidos no PK nesta hora. O placar reinicia a cada período.')
          : tr('Total de presentes recebidos no PK durante a semana.')}
      </p>
      <RankingTerms ranking={ranking} />
    </LiveRankingsSheet>
  );
}
