import { useRoute } from './navigator.tsx';
import { useSelect } from './use_select.ts';
import { appLifecycle } from './visibility.ts';

/** Whether the caller's page is in front and the app in view: only then does it poll. */
export function useOnScreen(): boolean {
  const { isTop } = useRoute();
  const isResumed = useSelect(appLifecycle, (app) => app.state === 'resumed');
  return isTop && isResumed;
}
