import { TapForSound } from '../../../media/video_view.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';

/**
 * A button that turns the sound on again after something else has turned it off, such as a call. Hosts of lives with
 * pictures don't need it: they hear only a partner, and have a switch for that.
 */
export function SilenceNotice({ controller, inRow }: { controller: LiveController; inRow?: boolean }) {
  const isSilenced = useSelect(
    controller,
    ({ isHosting, room, isOpen, media }) =>
      (!isHosting || room?.audioOnly === true) && isOpen && media.sound.isMutedAutomatically && !media.sound.enabled,
  );
  return isSilenced && <TapForSound inRow={inRow} onClick={() => controller.media.sound.toggle()} />;
}
