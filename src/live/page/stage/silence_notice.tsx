import { TapForSound } from '../../../media/video_view.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';

/**
 * A button that turns the sound on again after something else has turned it off, such as a call. Hosts of lives with
 * pictures need it only beside a partner, whom they wouldn't hear.
 */
export function SilenceNotice({ controller, inRow }: { controller: LiveController; inRow?: boolean }) {
  const isSilenced = useSelect(
    controller,
    ({ isHosting, room, isOpen, media, features }) =>
      (!isHosting || room?.audioOnly === true || features.battles.inDuo) &&
      isOpen &&
      media.sound.isMutedAutomatically &&
      !media.sound.enabled,
  );
  return isSilenced && <TapForSound inRow={inRow} onClick={() => controller.media.sound.toggle()} />;
}
