import Close from '@mui/icons-material/CloseRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { GlassButton } from '../../shared/glass_button.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';

/** The button over the picture that leaves or ends a running live. */
export function CloseButton({ room }: { room: RoomPage }) {
  const tr = useTr();
  const hosting = useSelect(room.controller, (controller) => controller.hosting);
  const leaving = useSelect(room, (room) => room.leaving);
  return (
    <GlassButton
      icon={Close}
      label={hosting ? tr('Encerrar transmissão') : tr('Sair da live')}
      onPress={leaving ? undefined : () => room.leave()}
    />
  );
}
