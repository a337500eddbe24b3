/*
 * Provides the switches for sound, microphone and camera. Each button selects its state from the
 * controller and sends a press back to the controller's media, keeping no state of its own, so it
 * shows a change only when the controller does. Microphone and camera render nothing when this
 * device does not send them.
 */
import MicOff from '@mui/icons-material/MicOffRounded';
import Mic from '@mui/icons-material/MicRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import VolumeOff from '@mui/icons-material/VolumeOffRounded';
import VolumeUp from '@mui/icons-material/VolumeUpRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import { GlassButton } from '../../shared/glass_button.tsx';

interface MediaButtonProps {
  controller: LiveController;
}

/** Switches the sound of the live. For its host, these are the sounds of gifts, or the opponent. */
export function SoundButton({ controller }: MediaButtonProps) {
  const tr = useTr();
  // Each selector here returns a single plain value rather than a new object, so unchanged results
  // compare as equal without a special comparison.
  const enabled = useSelect(controller, ({ media }) => media.sound.enabled);
  const isHost = useSelect(controller, ({ isHosting }) => isHosting);
  const inDuo = useSelect(controller, ({ features }) => features.battles.inDuo);
  return (
    <GlassButton
      icon={enabled ? VolumeUp : VolumeOff}
      label={isHost ? hostSoundLabel(tr, inDuo) : tr('Áudio')}
      active={enabled}
      onPress={() => controller.media.sound.toggle()}
    />
  );
}

/** Labels the sound switch of a host. */
export function hostSoundLabel(tr: ReturnType<typeof useTr>, inDuo: boolean): string {
  // Shared with the panel "more", so that the dock and the panel name the host's switch alike. In
  // a duo the opponent's sound takes precedence over the gifts.
  return inDuo ? tr('Som do oponente') : tr('Som dos presentes');
}

/** Visible only when the live is sent from this device. */
export function MicrophoneButton({ controller }: MediaButtonProps) {
  const tr = useTr();
  const enabled = useSelect(controller, ({ media }) => media.microphoneEnabled);
  const isOffered = useSelect(controller, ({ isSentFromHere }) => isSentFromHere);
  // Must stay below the `useSelect` calls: hooks have to run in the same order on every render,
  // also when the button is hidden.
  if (!isOffered) return null;
  return (
    <GlassButton
      icon={enabled ? Mic : MicOff}
      label={tr('Microfone')}
      active={enabled}
      onPress={() => controller.media.toggleMicrophone()}
    />
  );
}

/** Visible only when a camera sends from this device. `label` is translated. */
export function CameraButton({ controller, label }: MediaButtonProps & { label: string }) {
  const enabled = useSelect(controller, ({ media }) => media.cameraEnabled);
  // Depends on sending, not on the camera being on. A camera that is switched off keeps its
  // button, or it could not be switched on again here; screen sharing removes it.
  const isOffered = useSelect(controller, ({ isSentFromHere, media }) => isSentFromHere && !media.screenSharing);
  if (!isOffered) return null;
  return (
    <GlassButton
      icon={enabled ? Videocam : VideocamOff}
      label={label}
      active={enabled}
      onPress={() => controller.media.toggleCamera()}
    />
  );
}
