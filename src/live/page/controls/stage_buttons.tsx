import Bolt from '@mui/icons-material/BoltRounded';
import MicOff from '@mui/icons-material/MicOffRounded';
import Mic from '@mui/icons-material/MicRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import VolumeOff from '@mui/icons-material/VolumeOffRounded';
import VolumeUp from '@mui/icons-material/VolumeUpRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { GlassButton } from '../pieces/room_pieces.tsx';
import type { RoomPage } from '../room_page.ts';

/** Sound, microphone and camera under the picture of the wide layout. */
export function StageButtons({ room }: { room: RoomPage }) {
  const tr = useTr();
  const { controller, actions } = room;
  const isHost = useSelect(controller, (controller) => controller.hosting);
  const sentFromHere = useSelect(controller, (controller) => controller.sentFromHere);
  const sharesScreen = useSelect(controller, (controller) => controller.media.screenSharing);
  const sound = useSelect(controller, (controller) => controller.media.sound.enabled);
  const microphone = useSelect(controller, (controller) => controller.media.microphoneEnabled);
  const camera = useSelect(controller, (controller) => controller.media.cameraEnabled);
  return (
    <>
      {isHost && actions.openBattle && (
        <GlassButton icon={Bolt} label={tr('Batalha PK')} onPress={actions.openBattle}>
          PK
        </GlassButton>
      )}
      <GlassButton
        icon={sound ? VolumeUp : VolumeOff}
        label={isHost ? tr('Som dos presentes') : tr('Áudio')}
        active={sound}
        onPress={() => controller.media.sound.toggle()}
      />
      {sentFromHere && (
        <GlassButton
          icon={microphone ? Mic : MicOff}
          label={tr('Microfone')}
          active={microphone}
          onPress={() => controller.media.toggleMicrophone()}
        />
      )}
      {sentFromHere && !sharesScreen && (
        <GlassButton
          icon={camera ? Videocam : VideocamOff}
          label={tr('Câmera')}
          active={camera}
          onPress={() => controller.media.toggleCamera()}
        />
      )}
    </>
  );
}
