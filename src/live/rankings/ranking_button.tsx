/*
 * Shows a header button for the ranking, and follows the controller so that it appears or
 * disappears as the offered periods change.
 */
import Trophy from '@mui/icons-material/EmojiEventsRounded';
import { useTr } from '../../i18n/locale.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { HeaderPill } from '../page/header/header_pill.tsx';
import type { RoomPage } from '../page/room_page_types.ts';
import { offeredPeriods } from './live_ranking.ts';

/** Opens the ranking of all lives, if the back-end offers one. */
export function RankingButton({ room }: { room: RoomPage }) {
  const tr = useTr();
  const { openRankings } = room.actions;
  // Selects a boolean rather than the periods, so the value stays equal while at least one is
  // offered.
  const isOffered = useSelect(room.controller, ({ social }) => offeredPeriods(social).length > 0);
  if (!isOffered) return null;
  return (
    <HeaderPill icon={Trophy} golden label={tr('Rank por horas')} onPress={openRankings}>
      <span data-spare="last">{tr('Rank por horas')}</span>
    </HeaderPill>
  );
}
