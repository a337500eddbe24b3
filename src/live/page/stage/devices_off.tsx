import MicOff from '@mui/icons-material/MicOffRounded';
import VideocamOff from '@mui/icons-material/VideocamOffRounded';
import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import styles from './devices_off.module.css';

/** Tells hosts that their microphone or camera is off. A tap turns it on again. */
export function DevicesOff({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const { media } = controller;
  const isMuted = useSelect(controller, ({ isSentFromHere }) => isSentFromHere && !media.microphoneEnabled);
  const isUnseen = useSelect(
    controller,
    ({ isSentFromHere, room }) => isSentFromHere && !media.screenSharing && !room?.audioOnly && !media.cameraEnabled,
  );
  return (
    <div className={styles.devices} role="status">
      {isMuted && (
        <button type="button" className={styles.device} onClick={() => media.toggleMicrophone()}>
          <MicOff className={styles.icon} />
          {tr('Microfone desligado')} <strong>{tr('Ligar')}</strong>
        </button>
      )}
      {isUnseen && (
        <button type="button" className={styles.device} onClick={() => media.toggleCamera()}>
          <VideocamOff className={styles.icon} />
          {tr('Câmera desligada')} <strong>{tr('Ligar')}</strong>
        </button>
      )}
    </div>
  );
}
