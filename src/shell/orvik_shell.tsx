import { useCallback, useEffect, useRef } from 'react';
import type { JsonMap } from '../data/json.ts';
import { useTr } from '../i18n/locale.ts';
import { OutfitCache } from '../people/outfit_cache.ts';
import { useApi, useSession } from '../scopes.tsx';
import { appLifecycle, useInterval } from '../toolkit/app_lifecycle.ts';
import { ErrorBoundary } from '../toolkit/error_boundary.tsx';
import { useKeptScroll } from '../toolkit/kept_scroll.ts';
import { dismissKeyboard } from '../toolkit/keyboard.ts';
import { LoadingPlace } from '../toolkit/lazy_component.tsx';
import { useMediaQuery } from '../toolkit/media_queries.ts';
import { useNavigator, useRoute } from '../toolkit/navigator.tsx';
import { useOnScreen } from '../toolkit/on_screen.ts';
import { LineProgress } from '../toolkit/progress.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { renderFailure } from '../widgets/page_failure.tsx';
import { OrvikContentTransition } from '../widgets/page_parts.tsx';
import { BottomNavigation } from './bottom_navigation.tsx';
import { GuestGate } from './guest_gate.tsx';
import styles from './orvik_shell.module.css';
import { RankingsGate } from './rankings_gate.tsx';
import type { FoundRoute, FullRoute, ShellRoute } from './route_table.tsx';
import { ShellHeader } from './shell_header.tsx';
import { Sidebar, wideScreen } from './wide_screen.ts';

/** The frame of ordinary pages: header and navigation around the content of the route. */
export function OrvikShell({ found }: { found: FoundRoute }) {
  const { name, route } = found;
  const navigator = useNavigator();
  const isMember = useSelect(useSession(), (session) => session.user !== undefined);
  const wide = useMediaQuery(wideScreen);
  useRankingAvailability();
  useCurrentWallet();
  usePreparedLook();
  const navigate = useCallback(
    (target: string) => {
      if (target !== name) void navigator.open(target);
    },
    [navigator, name],
  );
  const header = 'content' in route ? route.header : undefined;
  return (
    <div className={styles.shell} data-wide={wide || undefined}>
      {wide && <Sidebar name={name} onNavigate={navigate} />}
      <div className={styles.page}>
        {(header !== 'own' || !isMember) && (
          <ShellHeader hasBack={header !== 'withoutBack'} wide={wide} onNavigate={navigate} />
        )}
        <ContentArea route={route} wide={wide} isMember={isMember} />
      </div>
      {!wide && <BottomNavigation tab={route.tab} onNavigate={navigate} />}
    </div>
  );
}

interface ContentAreaProps {
  /** For a full page (`FullRoute`), guests get the invitation to sign in inside the shell. */
  route: ShellRoute | FullRoute;
  wide: boolean;
  isMember: boolean;
}

function ContentArea({ route, wide, isMember }: ContentAreaProps) {
  const tr = useTr();
  const api = useApi();
  const area = useRef<HTMLElement>(null);
  useKeptScroll(area);
  const userId = useSelect(useSession(), (session) => session.user?.id);
  const onWallet = useCallback(
    (response: JsonMap) => {
      if (userId !== undefined) SharedWallet.of(api).sync(userId, response);
    },
    [api, userId],
  );
  const framed = 'content' in route ? route : undefined;
  const isOpen = isMember || framed?.guests === 'page';
  const filled = framed?.fills && isMember;
  const content = framed && <framed.content wide={wide} onWallet={onWallet} />;
  return (
    <main ref={area} className={filled ? styles.filled : styles.scrolling} onTouchMove={dismissKeyboard}>
      <div className={styles.content} style={{ maxWidth: filled ? undefined : (framed?.maxWidth ?? 1100) }}>
        <OrvikContentTransition>
          {content && isOpen ? (
            <ErrorBoundary renderFailure={renderFailure}>
              <LoadingPlace value={<LineProgress aria-label={tr('Carregando')} />}>
                {framed?.needsRankings ? <RankingsGate>{content}</RankingsGate> : content}
              </LoadingPlace>
            </ErrorBoundary>
          ) : (
            <GuestGate />
          )}
        </OrvikContentTransition>
      </div>
    </main>
  );
}

/** Keeps the rankings' tab and link up to date while the page is on top. */
function useRankingAvailability(): void {
  const session = useSession();
  const user = useSelect(session, (session) => session.user);
  const { isTop } = useRoute();
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another user signs in
  useEffect(() => {
    if (isTop) void session.refreshRankingAvailability();
  }, [session, user, isTop]);
  useInterval(() => void session.refreshRankingAvailability(true), isTop ? 30_000 : undefined);
  useEffect(
    () =>
      appLifecycle.subscribe(() => {
        if (appLifecycle.state === 'resumed') void session.refreshRankingAvailability(true);
      }),
    [session],
  );
}

/** Preloads the frame that the user wears, because the layout of their profile depends on it. */
function usePreparedLook(): void {
  const api = useApi();
  const userId = useSelect(useSession(), (session) => session.user?.id);
  useEffect(() => {
    if (userId !== undefined) void OutfitCache.load(api, userId);
  }, [api, userId]);
}

/** Refreshes the balance when the page is uncovered, because the page above may have spent some. */
function useCurrentWallet(): void {
  const wallet = SharedWallet.of(useApi());
  const userId = useSelect(useSession(), (session) => session.user?.id);
  const onScreen = useOnScreen();
  useEffect(() => {
    if (onScreen) void wallet.load(userId);
  }, [wallet, userId, onScreen]);
  // The user's frames change after a purchase, so the balance may have changed too. Covered pages refresh it when they
  // are uncovered.
  useEffect(
    () => (onScreen ? OutfitCache.revision.subscribe(() => void wallet.load(userId)) : undefined),
    [wallet, userId, onScreen],
  );
}
