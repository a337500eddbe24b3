import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import type { LivePhase } from '../../room/live_phase.ts';
import styles from './live_tag.module.css';

/** Source texts for `tr`. */
const words: Readonly<Record<LivePhase, string>> = {
  preparing: 'Preparando',
  connecting: 'Conectando…',
  connected: 'AO VIVO',
  interrupted: 'Aguardando conexão',
  ended: 'Encerrada',
  failed: 'Indisponível',
};

/** Shows the phase of the live in a word or two. Screen readers announce each change. */
export function LiveTag({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const phase = useSelect(controller, (controller) => controller.phase);
  return (
    <span className={styles.tag} data-live={phase === 'connected'} role="status">
      {tr(words[phase])}
    </span>
  );
}
