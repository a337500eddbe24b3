import ErrorOutline from '@mui/icons-material/ErrorOutlineRounded';
import WifiOff from '@mui/icons-material/WifiOffRounded';
import { useTr } from '../../../i18n/locale.ts';
import { Retranslated } from '../../../i18n/retranslated.tsx';
import { Button } from '../../../toolkit/button.tsx';
import { Spinner } from '../../../toolkit/progress.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import type { LivePhase } from '../../room/live_phase.ts';
import styles from './connection_notice.module.css';

/** Source texts for `tr`. */
const texts: Readonly<Record<LivePhase, string>> = {
  preparing: 'Preparando…',
  connecting: 'Conectando ao encontro…',
  connected: 'Ao vivo',
  interrupted: 'Restabelecendo conexão…',
  ended: 'Encerrada',
  failed: 'Não foi possível conectar à live. Tente novamente.',
};

/** Shows the state of the connection whenever the live isn't simply connected, and errors of camera and microphone. */
export function ConnectionNotice({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const phase = useSelect(controller, (controller) => controller.phase);
  const message = useSelect(controller, (controller) => controller.statusMessage);
  const canReconnect = useSelect(
    controller,
    (controller) => controller.phase === 'failed' && !controller.isHosting && controller.isOpen,
  );
  const inDuo = useSelect(controller, ({ features }) => features.battles.inDuo);
  const isBusy = phase === 'connecting' || phase === 'preparing';
  return (
    <div className={styles.notice} role="status" hidden={phase === 'connected' && message === undefined}>
      {isBusy && <Spinner size={18} color="inherit" />}
      {!isBusy &&
        // The Wi-Fi icon is only for connection problems, not for refusals.
        (phase === 'interrupted' ? <WifiOff className={styles.icon} /> : <ErrorOutline className={styles.icon} />)}
      <span className={styles.text}>
        <Retranslated text={message ?? tr(texts[phase])} />
      </span>
      {canReconnect && (
        <Button size="small" onClick={() => void controller.reconnect()}>
          {inDuo ? tr('Tentar novamente') : tr('Reconectar')}
        </Button>
      )}
    </div>
  );
}
