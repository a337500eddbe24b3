import { TapForSound } from '../../../media/video_view.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';

/**
 * For whoever finds the live silent without having asked for that, as after a call: a tap brings the sound. Hosts of
 * pictures hear nobody but a partner, for whom they have a switch.
 */
export function SilenceNotice({ controller, inRow }: { controller: LiveController; inRow?: boolean }) {
  const isSilenced = useSelect(
    controller,
    ({ hosting, room, isOpen, media }) =>
      (!hosting || room?.audioOnly === true) && isOpen && media.sound.gaveWay && !media.sound.enabled,
  );
  return isSilenced && <TapForSound inRow={inRow} onClick={() => controller.media.sound.toggle()} />;
}
