import CloudOff from '@mui/icons-material/CloudOffRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import ReportProblem from '@mui/icons-material/ReportProblemOutlined';
import { type ReactNode, useEffect, useRef } from 'react';
import { tr, useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import type { RenderFailure } from '../toolkit/error_boundary.tsx';
import { LoadFailure } from '../toolkit/lazy_component.tsx';
import { useRoute } from '../toolkit/navigator.tsx';
import { useOnScreen } from '../toolkit/on_screen.ts';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { EmptyPanel } from './cards_and_notices.tsx';
import { hasNewRelease } from './new_release.ts';
import styles from './page_failure.module.css';

interface FailureProps {
  onTryAgain: () => void;
  error: unknown;
}

/** Replaces a page or component that threw an error. */
function Failure({ onTryAgain, error }: FailureProps) {
  const tr = useTr();
  const isOffline = error instanceof LoadFailure;
  useRecovery(isOffline, onTryAgain);
  const tryAgain = async () => {
    if (isOffline && (await needsReload())) location.reload();
    else onTryAgain();
  };
  const advice = tr('Tente novamente. Se o problema continuar, feche e abra o aplicativo.');
  return (
    <div role="alert">
      <EmptyPanel
        icon={isOffline ? CloudOff : ReportProblem}
        title={isOffline ? 'Não foi possível conectar ao Orvik.' : 'Algo deu errado nesta página'}
        body={advice}
        action={
          <Button variant="contained" startIcon={<Refresh />} onClick={() => void tryAgain()}>
            {tr('Tentar novamente')}
          </Button>
        }
      />
    </div>
  );
}

const isFirefox = CSS.supports('-moz-appearance', 'none');

/**
 * After a new release, only reloading the app finds the code of its pages. The same is true in Firefox after any
 * failure, because it never requests a module again that has failed. Only reload when the user asks for it: that ends
 * the live of a host.
 */
async function needsReload(): Promise<boolean> {
  try {
    return (await hasNewRelease()) || isFirefox;
  } catch {
    return false;
  }
}

/** Retries when the network is back, and when the user returns to the page. */
function useRecovery(isOffline: boolean, onTryAgain: () => void): void {
  const onScreen = useOnScreen();
  const wasAway = useRef(false);
  useEffect(() => {
    if (!onScreen) wasAway.current = true;
    if (!onScreen || !isOffline) return;
    if (wasAway.current) onTryAgain();
    addEventListener('online', onTryAgain);
    return () => removeEventListener('online', onTryAgain);
  }, [isOffline, onScreen, onTryAgain]);
}

export const renderFailure: RenderFailure = (tryAgain, error) => <Failure onTryAgain={tryAgain} error={error} />;

/** Replaces a whole page that threw an error. */
export const renderPageFailure: RenderFailure = (tryAgain, error) => (
  <div className={styles.page}>{renderFailure(tryAgain, error)}</div>
);

/** Replaces a page that threw an error. A popup is closed instead, so that the page below it can still be used. */
export const renderRouteFailure: RenderFailure = (tryAgain, error) => (
  <RouteFailure error={error}>{renderPageFailure(tryAgain, error)}</RouteFailure>
);

function RouteFailure({ error, children }: { error: unknown; children: ReactNode }) {
  const route = useRoute();
  const isPage = route.kind === 'page';
  useEffect(() => {
    if (isPage) return;
    route.close();
    void announceFailure(error);
  }, [route, isPage, error]);
  return isPage && children;
}

async function announceFailure(error: unknown): Promise<void> {
  const offersReload = error instanceof LoadFailure && (await needsReload());
  const action = offersReload ? { label: tr('Atualizar'), onPress: () => location.reload() } : undefined;
  showSnackBar(tr('Não foi possível concluir. Tente novamente.'), { action });
}
