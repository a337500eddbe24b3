/*
 * Lists the quick controls for a live: microphone, camera, sound, camera switch, battle and
 * wallet. The media buttons decide for themselves whether they appear, while the conditions for
 * the others are selected here from the controller. Presses go either to the controller's media or
 * to the page's actions.
 */
import Wallet from '@mui/icons-material/AccountBalanceWalletRounded';
import Bolt from '@mui/icons-material/BoltRounded';
import Cameraswitch from '@mui/icons-material/CameraswitchRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import { GlassButton } from '../../shared/glass_button.tsx';
import type { RoomPage } from '../../shared/room_page_types.ts';
import { CameraButton, MicrophoneButton, SoundButton } from './media_buttons.tsx';

/** The buttons of the unfolded dock. */
export function DockButtons({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller, actions } = page;
  const isHost = useSelect(controller, ({ isHosting }) => isHosting);
  // The same condition as in `CameraButton`, so the camera switch and the camera button come and
  // go together, for example when screen sharing starts.
  const sendsCamera = useSelect(controller, ({ isSentFromHere, media }) => isSentFromHere && !media.screenSharing);
  // Here the battle button needs a host who is already in a duo; the panel "more" also offers it
  // for inviting someone.
  const inDuo = useSelect(controller, ({ features }) => features.battles.inDuo);
  return (
    <>
      <MicrophoneButton controller={controller} />
      <CameraButton controller={controller} label={tr('Vídeo')} />
      <SoundButton controller={controller} />
      {sendsCamera && (
        <GlassButton
          icon={Cameraswitch}
          label={tr('Alternar câmera')}
          onPress={() => void controller.media.switchCamera()}
        />
      )}
      {isHost && inDuo && <GlassButton icon={Bolt} label={tr('Batalha PK')} onPress={actions.openBattle} />}
      <GlassButton icon={Wallet} label={isHost ? tr('Ganhos') : tr('Carteira')} onPress={actions.openWallet} />
    </>
  );
}
