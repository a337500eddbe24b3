import { useTr } from '../../../i18n/locale.ts';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import { livePhaseTexts } from '../../room/live_phase.ts';
import styles from './live_tag.module.css';

/** The room's state in a word. Screen readers hear each change. */
export function LiveTag({ controller }: { controller: LiveController }) {
  const tr = useTr();
  const phase = useSelect(controller, (controller) => controller.phase);
  return (
    <span className={styles.tag} data-live={phase === 'connected'} role="status">
      {tr(livePhaseTexts[phase].label)}
    </span>
  );
}
