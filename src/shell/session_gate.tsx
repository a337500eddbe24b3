/*
 * Turns a route name into a page for the navigator and decides on each render whether the user
 * sees that page or something that comes first. generateRoute looks up the route, and public pages
 * go straight to RouteContent. The others pass through SessionGate, which follows the session's
 * phase: a spinner, the guest view, the retry page or the member view. Because the phase is
 * observed, an open page changes by itself after a sign-in or a lost session, without navigation.
 * Members finally reach RouteContent too, which picks between the shell and a full page.
 */
import CloudOff from '@mui/icons-material/CloudOffRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { type ReactNode, useEffect } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useMemberIfAny, useSession } from '../scopes.tsx';
import { DemoReadOnlyScreen, DemoSessionFrame } from '../session/demo_notices.tsx';
import { LegalAcceptanceNotice } from '../session/legal/legal_acceptance_notice.tsx';
import type { SessionController } from '../session/session_controller.ts';
import { useRestoreRetries } from '../session/use_restore_retries.ts';
import { Button } from '../toolkit/button.tsx';
import { LoadingPlace } from '../toolkit/lazy_component.tsx';
import { type GeneratedRoute, useRoute } from '../toolkit/navigator.tsx';
import { Spinner } from '../toolkit/progress.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { OrvikAppSurface, OrvikDarkSurface } from '../widgets/always_dark.tsx';
import { EmptyPanel, OrvikBrand } from '../widgets/cards_and_notices.tsx';
import { lazyPage } from '../widgets/lazy_page.tsx';
import { OrvikShell } from './orvik_shell.tsx';
import { type FoundRoute, type FullRoute, findRoute, signInReason } from './route_table.tsx';
import styles from './session_gate.module.css';

/**
 * The preload isn't awaited and its failure is ignored, so it can neither delay nor break the
 * sign-in page.
 */
const AuthScreen = lazyPage(() => {
  // Preloads the code that is needed right after the sign-in.
  import('../member_controllers.ts').catch(() => {});
  return import('../session/sign_in/auth_screen.tsx').then((file) => file.AuthScreen);
});
const AccessReviewScreen = lazyPage(() =>
  import('../session/access_review/access_review_screen.tsx').then((file) => file.AccessReviewScreen),
);
const ProfileSetupScreen = lazyPage(() =>
  import('../session/first_profile/profile_setup_screen.tsx').then((file) => file.ProfileSetupScreen),
);

/** Creates the page for a name. `argument` can pass an object to it, such as the controller of a running live. */
export function generateRoute(pushed: string, argument?: unknown): GeneratedRoute {
  // An unknown name yields the home route, and the returned name is then "/" instead of the pushed
  // one.
  const found = findRoute(pushed);
  const { name, route } = found;
  // Public pages skip the gate, so /legal/terms opens even while the phase is still "checking".
  const Shown = route.isPublic ? RouteContent : SessionGate;
  return {
    name,
    transition: 'page' in route ? 'slide' : (route.transition ?? 'none'),
    render: () => <Shown found={found} argument={argument} />,
  };
}

interface GateProps {
  found: FoundRoute;
  argument: unknown;
}

/**
 * Decides what to show for a page: the page itself, the sign-in form, or a step that the user must complete first. The
 * conditions of each page are in route_table.tsx.
 */
function SessionGate({ found, argument }: GateProps) {
  const session = useSession();
  const phase = useSelect(session, (session) => session.phase);
  const member = useMemberIfAny();
  switch (phase) {
    case 'checking':
      return <ConnectingPage />;
    case 'anonymous':
      return <GuestPage found={found} session={session} />;
    case 'unavailable':
      return <UnavailablePage session={session} />;
    case 'authenticated':
      // The phase can be "authenticated" while there is no member scope yet. The member page waits
      // for it behind the spinner.
      if (!member) return <ConnectingPage />;
      return <MemberPage found={found} argument={argument} session={session} />;
  }
}

function ConnectingPage() {
  const tr = useTr();
  return (
    <div className={styles.centred} role="status">
      <Spinner size={24} />
      <span className={styles.connecting}>{tr('Conectando ao Orvik…')}</span>
    </div>
  );
}

function GuestPage({ found, session }: { found: FoundRoute; session: SessionController }) {
  const tr = useTr();
  const asksForLogin = useSelect(session, (session) => !session.authOptions.guestEnabled || session.loginRequested);
  // With guests enabled and no login requested, /perfil stays in the shell, while /live/ID leads
  // to the form because its route says "signIn".
  const mayLookAround = !asksForLogin && found.route.guests !== 'signIn';
  const { isTop } = useRoute();
  const message = useSelect(session, (session) => session.message);
  // Pages below the top one stay silent, so one message isn't announced by several pages. Clearing
  // it makes the effect run again with undefined, which ends at the first check.
  useEffect(() => {
    // The sign-in page shows this message itself. On pages that guests can use, a snack bar does.
    if (!mayLookAround || !isTop || message === undefined) return;
    showSnackBar(message);
    session.clearMessage();
  }, [session, mayLookAround, isTop, message]);
  // Guests get the shell even for routes with a full page, such as /conversa/ID, so that page's
  // component is never rendered for them.
  if (mayLookAround) return <OrvikShell found={found} />;
  return <AuthScreen reason={signInReason(found.name, tr)} />;
}

function UnavailablePage({ session }: { session: SessionController }) {
  const tr = useTr();
  const message = useSelect(session, (session) => session.message);
  const accessReview = useSelect(session, (session) => session.accessReview);
  const retry = () => void session.restore();
  // Stands before the early return because hooks must run in the same order on every render. The
  // flag is false during an access review.
  useRestoreRetries(session, !accessReview);
  if (accessReview) {
    return <AccessReviewScreen message={message ?? tr('Entre em contato com o suporte.')} onRetry={retry} />;
  }
  return (
    <main className={styles.unavailable}>
      <div className={styles.unavailablePanel}>
        <OrvikBrand size={52} wordMark />
        <EmptyPanel
          icon={CloudOff}
          title="Vamos tentar de novo?"
          body={message ?? tr('Não foi possível conectar ao Orvik.')}
          action={
            <Button variant="contained" startIcon={<Refresh />} onClick={retry}>
              {tr('Tentar novamente')}
            </Button>
          }
        />
      </div>
    </main>
  );
}

function MemberPage({ found, argument, session }: GateProps & { session: SessionController }) {
  const needsProfile = useSelect(session, (session) => session.needsProfile);
  const isDemo = useSelect(session, (session) => session.api.effectiveDemo.enabled);
  const { managesAccount, closedInDemo } = found.route;
  // This only creates the element. The page mounts, and its code loads, only in a branch that
  // returns it.
  const content = <RouteContent found={found} argument={argument} />;
  // Must come before the profile check. Otherwise a newcomer at /privacidade or /excluir-conta
  // would get the profile form and couldn't manage or delete the account.
  if (managesAccount) return <DemoSessionFrame>{content}</DemoSessionFrame>;
  // The form takes the place of the requested page without changing the route, so that page
  // appears once the profile is complete.
  if (needsProfile) {
    return (
      <LegalAcceptanceNotice>
        <ProfileSetupScreen />
      </LegalAcceptanceNotice>
    );
  }
  // The demonstration replaces only pages that give a reason: /agencia/jornada shows its notice,
  // while /carteira opens as usual.
  return (
    <DemoSessionFrame>
      <LegalAcceptanceNotice>
        {isDemo && closedInDemo ? <DemoReadOnlyScreen message={closedInDemo} /> : content}
      </LegalAcceptanceNotice>
    </DemoSessionFrame>
  );
}

function RouteContent({ found, argument }: GateProps) {
  const { id, route } = found;
  // Shell pages don't receive the argument. Only full pages do.
  if (!('page' in route)) return <OrvikShell found={found} />;
  const { page: Page, surface } = route;
  return (
    <Surface kind={surface}>
      <Page id={id} argument={argument} />
    </Surface>
  );
}

/**
 * The background of a full page. Rendered before the page's code is loaded, so that a dark page doesn't start with a
 * white flash.
 */
function Surface({ kind, children }: { kind: FullRoute['surface']; children: ReactNode }) {
  // Without a surface, as at /transmitir/audio, the page gets neither a background nor a loading
  // place from here.
  if (!kind) return children;
  const Kind = kind === 'dark' ? OrvikDarkSurface : OrvikAppSurface;
  return (
    <Kind>
      <LoadingPlace value={<LoadingPage />}>{children}</LoadingPlace>
    </Kind>
  );
}

/**
 * The spinner has no visible text here, so the label tells screen readers what is going on.
 */
function LoadingPage() {
  const tr = useTr();
  return (
    <div className={`${styles.centred} ${styles.loading}`} role="status" aria-label={tr('Carregando')}>
      <Spinner size={24} />
    </div>
  );
}
