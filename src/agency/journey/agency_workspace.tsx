import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useApi, useSession } from '../../scopes.tsx';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { useKeptScroll } from '../../toolkit/kept_scroll.ts';
import { dismissKeyboard } from '../../toolkit/keyboard.ts';
import { useRoute } from '../../toolkit/navigator.tsx';
import { usePolling } from '../../toolkit/on_screen.ts';
import { smoothScrollTo } from '../../toolkit/scroll_to_end.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { TitleBar } from '../../widgets/bar_page.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import { AgencyWork } from './agency_work.ts';
import styles from './agency_workspace.module.css';
import { FailureCard, WorkCards } from './journey_cards.tsx';

const refreshInterval = 20_000;

/**
 * The page with the user's invitations, goals, appointments and tickets. A notification passes the name of the section
 * to show.
 */
export function AgencyWorkspace() {
  const owner = useSelect(useSession(), (session) => session.owner);
  const { argument } = useRoute();
  return <Workspace key={owner} section={typeof argument === 'string' ? argument : undefined} />;
}

function Workspace({ section }: { section: string | undefined }) {
  const tr = useTr();
  const api = useApi();
  const scroller = useRef<HTMLDivElement>(null);
  const [work] = useState(() => new AgencyWork(api));
  const summary = useSelect(work, (work) => work.summary);
  const error = useSelect(work, (work) => work.error);
  const busy = useSelect(work, (work) => work.busy);
  usePolling(() => {
    if (!work.busy) void work.load({ quiet: true });
  }, refreshInterval);
  useShownOnPage(work);
  useKeptScroll(scroller);
  useScrollToSection(scroller, section, summary);
  useEffect(() => () => work.dispose(), [work]);
  return (
    <section className={styles.page}>
      <TitleBar
        title={tr('Minha jornada na agência')}
        actions={<RefreshButton label={tr('Atualizar')} busy={busy} onRefresh={() => void work.load()} />}
      />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: focusable, so that the arrow keys scroll it */}
      <div ref={scroller} className={styles.scroller} tabIndex={0} onTouchMove={dismissKeyboard}>
        <div className={styles.cards}>
          {error !== undefined ? (
            <FailureCard message={error} onRetry={() => void work.load()} />
          ) : summary ? (
            <WorkCards work={work} summary={summary} />
          ) : (
            <LoadingSpinner />
          )}
        </div>
      </div>
    </section>
  );
}

/** Scrolls to the section once, as soon as its card exists. */
function useScrollToSection(
  scroller: RefObject<HTMLElement | null>,
  section: string | undefined,
  summary: unknown,
): void {
  const isDone = useRef(section === undefined);
  useLayoutEffect(() => {
    const list = scroller.current;
    if (isDone.current || !list || !summary) return;
    const card = list.querySelector(`[data-section="${section === 'agenda' ? 'agenda' : 'progress'}"]`);
    if (!card) return;
    isDone.current = true;
    smoothScrollTo(list, list.scrollTop + card.getBoundingClientRect().top - list.getBoundingClientRect().top, 350);
  }, [scroller, section, summary]);
}
