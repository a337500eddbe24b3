/*
 * Shows a golden header pill that opens the rankings, but only while the controller's `social`
 * lists at least one ranking period.
 */
import Trophy from '@mui/icons-material/EmojiEventsRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { HeaderPill } from './header_pill.tsx';

/** Opens the ranking of all lives, if the back-end offers one. */
export function RankingButton({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { openRankings } = page.actions;
  const isOffered = useSelect(page.controller, ({ social }) => social.rankingPeriods.length > 0);
  // An empty list hides the button. The return has to stay below the hooks, which React needs in
  // the same order on each render.
  if (!isOffered) return null;
  return (
    <HeaderPill icon={Trophy} golden label={tr('Rank por horas')} onPress={openRankings}>
      <span data-spare="last">{tr('Rank por horas')}</span>
    </HeaderPill>
  );
}
