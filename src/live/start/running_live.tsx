import { useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import { EndQuestion } from '../shared/end_question.tsx';
import type { LivePreparation } from './live_preparation.ts';
import styles from './running_live.module.css';

/**
 * Lets the user open or end their own running live, because of which a new one can't start. If the browser that sent it
 * has crashed, it would otherwise stay for more than a minute.
 */
export function RunningLive({ preparation }: { preparation: LivePreparation }) {
  const tr = useTr();
  const navigator = useNavigator();
  const { live } = preparation;
  const id = useSelect(live, ({ publishing }) => publishing.liveElsewhere);
  const ending = useSelect(live, ({ publishing }) => publishing.isEndingElsewhere);
  if (id === undefined) return null;
  const end = async () => {
    const answer = await showOrvikDialog(navigator, (route) => <EndQuestion route={route} runsHere />);
    if (answer === 'end') await live.publishing.endElsewhere();
  };
  return (
    <div className={styles.ways}>
      <Button
        variant="outlined"
        disabled={ending}
        onClick={() => void preparation.changeTo(`/live/${encodeURIComponent(id)}`)}
      >
        {tr('Entrar na live')}
      </Button>
      <Button variant="outlined" busy={ending} onClick={() => void end()}>
        {tr('Encerrar live')}
      </Button>
    </div>
  );
}
