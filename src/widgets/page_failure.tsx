import Refresh from '@mui/icons-material/RefreshRounded';
import ReportProblem from '@mui/icons-material/ReportProblemOutlined';
import { Button } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { EmptyPanel } from './common.tsx';
import styles from './page_failure.module.css';

/** Stands in the place of a page that broke, so that nobody is left with an empty screen. */
export function PageFailure({ onTryAgain }: { onTryAgain: () => void }) {
  const tr = useTr();
  return (
    <div className={styles.page} role="alert">
      <EmptyPanel
        icon={ReportProblem}
        title="Algo deu errado nesta página"
        body={tr('Tente novamente. Se continuar assim, feche e abra o aplicativo.')}
        action={
          <Button variant="contained" startIcon={<Refresh />} onClick={onTryAgain}>
            {tr('Tentar novamente')}
          </Button>
        }
      />
    </div>
  );
}
