import People from '@mui/icons-material/PeopleAltRounded';
import { localizedInteger } from '../../../i18n/format.ts';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { GlassButton } from '../../shared/glass_button.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { compactAmount } from '../pieces/compact_amount.ts';
import { HeaderPill } from './header_pill.tsx';

interface ViewerChipProps {
  page: RoomPage;
  /** Shows the whole number instead of a shortened one. */
  exact?: boolean;
}

/** The number of viewers. A component of its own, because it changes often and only it should render again. */
export function ViewerChip({ page, exact }: ViewerChipProps) {
  const tr = useTr();
  const { openViewers } = page.actions;
  const count =
    useSelect(page.controller, (controller) => controller.room?.viewerCount) ?? page.expected?.viewerCount ?? 0;
  const shown = exact ? localizedInteger(String(count)) : compactAmount(count);
  const Button = exact ? GlassButton : HeaderPill;
  return (
    <Button icon={People} label={`${tr('Ver espectadores')}: ${shown}`} onPress={openViewers}>
      {shown}
    </Button>
  );
}
