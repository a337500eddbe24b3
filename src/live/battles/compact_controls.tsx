/*
 * Draws the dock buttons for a battle on a phone and picks them by whether the live is sent from
 * here, whether the camera is in use for it, and whether the user hosts. A single selection reads
 * all of this from the room's controller. Presses go back to the controller's media or to the
 * page's actions, and nothing is held locally, so the icons follow the controller's state.
 */
import Wallet from '@mui/icons-material/AccountBalanceWalletRounded';
import Bolt from '@mui/icons-material/BoltRounded';
import Cameraswitch from '@mui/icons-material/CameraswitchRounded';
import MicOff from '@mui/icons-material/MicOffRounded';
import Mic from '@mui/icons-material/MicRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import VolumeOff from '@mui/icons-material/VolumeOffRounded';
import VolumeUp from '@mui/icons-material/VolumeUpRounded';
import { useTr } from '../../i18n/locale.ts';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { hostSoundLabel } from '../page/controls/more_panel.tsx';
import { GlassButton } from '../page/pieces/room_pieces.tsx';
import type { RoomPage } from '../page/room_page.ts';

/** The buttons in the dock of a battle on phones. */
export function CompactControls({ room }: { room: RoomPage }) {
  const tr = useTr();
  const { controller, actions } = room;
  // The selector builds a new object on each call, so `sameShallow` has to compare the fields; by
  // identity, each notification would count as a change. A controller without the battles feature
  // yields `inDuo: false`.
  const { hosting, sentFromHere, sendsCamera, microphone, camera, sound, inDuo } = useSelect(
    controller,
    (controller) => ({
      hosting: controller.hosting,
      sentFromHere: controller.sentFromHere,
      sendsCamera: controller.sentFromHere && !controller.media.screenSharing,
      microphone: controller.media.microphoneEnabled,
      camera: controller.media.cameraEnabled,
      sound: controller.media.sound.enabled,
      inDuo: controller.features.battles?.inDuo === true,
    }),
    sameShallow,
  );
  // Sharing the screen removes both camera buttons but leaves the microphone, because
  // `sendsCamera` is stricter than `sentFromHere`. The sound button has no condition, so viewers
  // get it as well. The battle button needs a host in a duo and an `openBattle` action; the wallet
  // button needs just its action and is labelled as earnings for a host.
  return (
    <>
      {sentFromHere && (
        <GlassButton
          icon={microphone ? Mic : MicOff}
          label={tr('Microfone')}
          active={microphone}
          onPress={() => controller.media.toggleMicrophone()}
        />
      )}
      {sendsCamera && (
        <GlassButton
          icon={camera ? Videocam : VideocamOff}
          label={tr('Vídeo')}
          active={camera}
          onPress={() => controller.media.toggleCamera()}
        />
      )}
      <GlassButton
        icon={sound ? VolumeUp : VolumeOff}
        label={hosting ? hostSoundLabel(tr, inDuo) : tr('Áudio')}
        active={sound}
        onPress={() => controller.media.sound.toggle()}
      />
      {sendsCamera && (
        <GlassButton
          icon={Cameraswitch}
          label={tr('Alternar câmera')}
          onPress={() => void controller.media.switchCamera()}
        />
      )}
      {hosting && inDuo && actions.openBattle && (
        <GlassButton icon={Bolt} label={tr('Batalha PK')} onPress={actions.openBattle} />
      )}
      {actions.openWallet && (
        <GlassButton icon={Wallet} label={hosting ? tr('Ganhos') : tr('Carteira')} onPress={actions.openWallet} />
      )}
    </>
  );
}
