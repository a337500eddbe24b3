/*
 * Reads the role from the controller and the departure state from the page, so one button serves
 * hosts and viewers with different labels.
 */
import Close from '@mui/icons-material/CloseRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { GlassButton } from '../../shared/glass_button.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';

/** The button over the picture that leaves or ends a running live. */
export function CloseButton({ page }: { page: RoomPage }) {
  const tr = useTr();
  const isHosting = useSelect(page.controller, (controller) => controller.isHosting);
  // While this is truthy the button gets no press handler, so another press can't call
  // `page.leave()` again.
  const leaving = useSelect(page, (page) => page.leaving);
  return (
    <GlassButton
      icon={Close}
      label={isHosting ? tr('Encerrar transmissão') : tr('Sair da live')}
      onPress={leaving ? undefined : () => page.leave()}
    />
  );
}
