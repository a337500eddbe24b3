/*
 * Renders the buttons as a fragment, so the caller's container arranges them. Sound, microphone
 * and camera are there for hosts and viewers alike and work on the page's controller, while battle
 * and effects open through the page's actions and appear under a condition.
 */
import Bolt from '@mui/icons-material/BoltRounded';
import Face from '@mui/icons-material/FaceRetouchingNaturalRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { GlassButton } from '../../shared/glass_button.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { CameraButton, MicrophoneButton, SoundButton } from './media_buttons.tsx';

/** Buttons for sound, microphone, camera and effects under the picture. The wide layout has no panel "more". */
export function StageButtons({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller, actions } = page;
  const isHost = useSelect(controller, (controller) => controller.isHosting);
  // Independent of `isHost`: a viewer whose controller supports effects gets that button too.
  const canWearEffects = useSelect(controller, ({ features }) => features.effects.supported);
  return (
    <>
      {isHost && (
        <GlassButton icon={Bolt} label={tr('Batalha PK')} onPress={actions.openBattle}>
          PK
        </GlassButton>
      )}
      <SoundButton controller={controller} />
      <MicrophoneButton controller={controller} />
      <CameraButton controller={controller} label={tr('Câmera')} />
      {canWearEffects && <GlassButton icon={Face} label={tr('Efeitos')} onPress={actions.openEffects} />}
    </>
  );
}
