import CloudOff from '@mui/icons-material/CloudOffRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import ReportProblem from '@mui/icons-material/ReportProblemOutlined';
import { Button } from '@mui/material';
import { useEffect } from 'react';
import { useTr } from '../i18n/locale.ts';
import type { RenderFailure } from '../toolkit/error_boundary.tsx';
import { LoadFailure } from '../toolkit/lazy_component.tsx';
import { EmptyPanel } from './common.tsx';
import styles from './page_failure.module.css';

interface FailureProps {
  onTryAgain: () => void;
  error: unknown;
}

/** Stands in the place of what broke, so that nobody is left with an empty screen. */
function Failure({ onTryAgain, error }: FailureProps) {
  const tr = useTr();
  const isOffline = error instanceof LoadFailure;
  useEffect(() => {
    if (!isOffline) return;
    addEventListener('online', onTryAgain);
    return () => removeEventListener('online', onTryAgain);
  }, [isOffline, onTryAgain]);
  const advice = tr('Tente novamente. Se continuar assim, feche e abra o aplicativo.');
  return (
    <div role="alert">
      <EmptyPanel
        icon={isOffline ? CloudOff : ReportProblem}
        title={isOffline ? 'Não foi possível conectar ao Orvik.' : 'Algo deu errado nesta página'}
        body={advice}
        action={
          <Button variant="contained" startIcon={<Refresh />} onClick={onTryAgain}>
            {tr('Tentar novamente')}
          </Button>
        }
      />
    </div>
  );
}

export const renderFailure: RenderFailure = (tryAgain, error) => <Failure onTryAgain={tryAgain} error={error} />;

/** For a whole page that broke. */
export const renderPageFailure: RenderFailure = (tryAgain, error) => (
  <div className={styles.page}>{renderFailure(tryAgain, error)}</div>
);
