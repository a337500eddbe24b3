import { type ReactNode, useEffect, useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { ErrorBoundary } from '../toolkit/error_boundary.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { renderPageFailure } from '../widgets/page_failure.tsx';
import type { ChatCallController } from './call_controller.ts';
import styles from './chat_call_host.module.css';

interface CallBoundaryProps {
  calls: ChatCallController;
  children: ReactNode;
}

/** Shows an error if the call screen crashes or can't be loaded. The rest of the app keeps working. */
export function CallBoundary({ calls, children }: CallBoundaryProps) {
  return (
    <ErrorBoundary
      renderFailure={(tryAgain, error) => <CallFailure calls={calls} error={error} onTryAgain={tryAgain} />}
    >
      {children}
    </ErrorBoundary>
  );
}

interface CallFailureProps {
  calls: ChatCallController;
  error: unknown;
  onTryAgain: () => void;
}

/**
 * Invisible while there is no call. When a call comes in, it loads the screen again, and offers to end the call if that
 * fails.
 */
function CallFailure({ calls, error, onTryAgain }: CallFailureProps) {
  const tr = useTr();
  const hasCall = useSelect(calls, (calls) => calls.call !== undefined);
  const wasTried = useRef(hasCall);
  useEffect(() => {
    if (hasCall && !wasTried.current) onTryAgain();
    wasTried.current = hasCall;
  }, [hasCall, onTryAgain]);
  if (!hasCall) return null;
  const end = () => {
    void calls.end();
    calls.dismiss();
  };
  return (
    <div className={`${styles.call} ${styles.failed}`}>
      {renderPageFailure(onTryAgain, error)}
      <Button color="error" className={styles.end} onClick={end}>
        {tr('Encerrar')}
      </Button>
    </div>
  );
}
