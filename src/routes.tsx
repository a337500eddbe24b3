import CloudOff from '@mui/icons-material/CloudOffRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { Button, CircularProgress } from '@mui/material';
import { type ReactNode, useEffect } from 'react';
import { useTr } from './i18n/locale.ts';
import styles from './routes.module.css';
import { useSession } from './scopes.tsx';
import { DemoReadOnlyScreen, DemoSessionFrame } from './session/demo_notices.tsx';
import { LegalAcceptanceNotice } from './session/legal/legal_acceptance_notice.tsx';
import type { SessionController } from './session/session_controller.ts';
import { ComingSoonScreen } from './shell/coming_soon.tsx';
import { invitationRoute } from './shell/invitation_links.ts';
import { OrvikShell } from './shell/orvik_shell.tsx';
import { lazyComponent } from './toolkit/lazy_component.tsx';
import type { GeneratedRoute } from './toolkit/navigator.tsx';
import { useSelect } from './toolkit/use_select.ts';
import { EmptyPanel, OrvikBrand } from './widgets/common.tsx';
import { OrvikAppSurface, OrvikDarkSurface } from './widgets/surfaces.tsx';

// Screens that are loaded when they are first opened.
const AuthScreen = lazyComponent(() => import('./session/sign_in/auth_screen.tsx').then((file) => file.AuthScreen));
const LegalDocumentScreen = lazyComponent(() =>
  import('./session/legal/legal_document_screen.tsx').then((file) => file.LegalDocumentScreen),
);
const PrivacyAccountScreen = lazyComponent(() =>
  import('./session/legal/privacy_account_screen.tsx').then((file) => file.PrivacyAccountScreen),
);
const AccountDeletionScreen = lazyComponent(() =>
  import('./session/deletion/account_deletion_screen.tsx').then((file) => file.AccountDeletionScreen),
);
const AccessReviewScreen = lazyComponent(() =>
  import('./session/access_review/access_review_screen.tsx').then((file) => file.AccessReviewScreen),
);
const ProfileSetupScreen = lazyComponent(() =>
  import('./session/first_profile/profile_setup_screen.tsx').then((file) => file.ProfileSetupScreen),
);
const SupportTicketPage = lazyComponent(() =>
  import('./support/support_ticket_page.tsx').then((file) => file.SupportTicketPage),
);
const LiveCreationScreen = lazyComponent(() =>
  import('./live/start/live_creation_screen.tsx').then((file) => file.LiveCreationScreen),
);
const LivePrepareScreen = lazyComponent(() =>
  import('./live/start/live_prepare_screen.tsx').then((file) => file.LivePrepareScreen),
);
const LiveAudioPrepareScreen = lazyComponent(() =>
  import('./live/start/live_audio_prepare_screen.tsx').then((file) => file.LiveAudioPrepareScreen),
);
const LiveGamePrepareScreen = lazyComponent(() =>
  import('./live/start/live_game_prepare_screen.tsx').then((file) => file.LiveGamePrepareScreen),
);
const LiveRoomScreen = lazyComponent(() =>
  import('./live/page/live_room_screen.tsx').then((file) => file.LiveRoomScreen),
);

const shellRoutes = new Set([
  '/',
  '/perfil',
  '/ranking',
  '/mensagens',
  '/carteira',
  '/streamer',
  '/saques',
  '/agencia',
  '/agencia/jornada',
  '/agencia/solicitar',
  '/pk',
  '/buscar',
  '/seguindo',
  '/molduras',
  '/suporte',
  '/notificacoes',
  '/denuncias',
]);

const otherRoutes = new Set([
  '/bloqueados',
  '/privacidade',
  '/excluir-conta',
  '/legal/terms',
  '/legal/privacy',
  '/legal/deletion',
  '/pay-acesso',
  '/transmitir',
  '/transmitir/camera',
  '/transmitir/audio',
  '/transmitir/jogo',
]);

const routeWithId = /^\/(live|pessoa|conversa|suporte)\/[a-zA-Z0-9-]+$/;

/** Makes any pushed name, address or link one of the app's routes; what it does not know is the home page. */
function knownRoute(name: string | undefined): string {
  const route = invitationRoute(name ?? '/');
  return shellRoutes.has(route) || otherRoutes.has(route) || routeWithId.test(route) ? route : '/';
}

function isAccountManagementRoute(route: string): boolean {
  return route === '/privacidade' || route === '/excluir-conta';
}

/** The page of a name. A running live travels in the argument from its preparation to its room. */
export function generateRoute(pushed: string | undefined, argument?: unknown): GeneratedRoute {
  const name = knownRoute(pushed);
  const document = name.startsWith('/legal/') ? name.slice('/legal/'.length) : undefined;
  return {
    name,
    transition: shellRoutes.has(name) ? 'none' : 'slide',
    render: () =>
      document ? <LegalDocumentScreen document={document} /> : <SessionGate route={name} argument={argument} />,
  };
}

interface GateProps {
  route: string;
  argument: unknown;
}

function SessionGate({ route, argument }: GateProps) {
  const session = useSession();
  const phase = useSelect(session, (session) => session.phase);
  switch (phase) {
    case 'checking':
      return <ConnectingPage />;
    case 'anonymous':
      return <AnonymousPage route={route} session={session} />;
    case 'unavailable':
      return <UnavailablePage session={session} />;
    case 'authenticated':
      return <SignedInPage route={route} argument={argument} session={session} />;
  }
}

function ConnectingPage() {
  const tr = useTr();
  return (
    <div className={styles.centred} role="status">
      <CircularProgress size={24} thickness={4} />
      <span className={styles.connecting}>{tr('Conectando ao Orvik…')}</span>
    </div>
  );
}

function AnonymousPage({ route, session }: { route: string; session: SessionController }) {
  const asksForLogin = useSelect(session, (session) => !session.authOptions.guestEnabled || session.loginRequested);
  const needsAccount = isAccountManagementRoute(route) || route.startsWith('/transmitir') || route.startsWith('/live/');
  return asksForLogin || needsAccount ? <AuthScreen /> : <OrvikShell route={route} />;
}

function UnavailablePage({ session }: { session: SessionController }) {
  const tr = useTr();
  const message = useSelect(session, (session) => session.message);
  const accessReview = useSelect(session, (session) => session.accessReview);
  const retry = () => void session.restore();
  useEffect(() => {
    if (accessReview) return;
    // Whoever comes out of a tunnel need not press anything.
    const onOnline = () => void session.restore();
    addEventListener('online', onOnline);
    return () => removeEventListener('online', onOnline);
  }, [session, accessReview]);
  if (accessReview) {
    return <AccessReviewScreen message={message ?? tr('Entre em contato com o suporte.')} onRetry={retry} />;
  }
  return (
    <div className={styles.unavailable}>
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
    </div>
  );
}

function SignedInPage({ route, argument, session }: GateProps & { session: SessionController }) {
  const needsProfile = useSelect(session, (session) => session.needsProfile);
  if (isAccountManagementRoute(route)) return <DemoSessionFrame>{signedInContent(route, argument)}</DemoSessionFrame>;
  if (needsProfile) {
    return (
      <LegalAcceptanceNotice>
        <ProfileSetupScreen />
      </LegalAcceptanceNotice>
    );
  }
  return (
    <DemoSessionFrame>
      <LegalAcceptanceNotice>
        <RouteContent route={route} argument={argument} />
      </LegalAcceptanceNotice>
    </DemoSessionFrame>
  );
}

const identityIsFixed = 'Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados.';
const moneyIsSimulated = 'Demonstração pública: os saldos e presentes são simulados, sem valor monetário.';

function RouteContent({ route, argument }: GateProps) {
  const session = useSession();
  const demo = useSelect(session, (session) => session.api.effectiveDemo.enabled);
  if (demo && route === '/molduras') return <DemoReadOnlyScreen message={identityIsFixed} />;
  if (demo && (route === '/saques' || route === '/pay-acesso' || route.startsWith('/agencia'))) {
    return <DemoReadOnlyScreen message={moneyIsSimulated} />;
  }
  return signedInContent(route, argument);
}

function signedInContent(route: string, argument: unknown): ReactNode {
  const [, area, id] = route.split('/');
  if (route === '/privacidade') return <PrivacyAccountScreen />;
  if (route === '/excluir-conta') return <AccountDeletionScreen />;
  if (area === 'suporte' && id) return <SupportTicketPage ticketId={id} />;
  if (area === 'conversa') return <ComingSoonScreen title="Conversa" />;
  if (area === 'pessoa') return <ComingSoonScreen title="Perfil" />;
  if (route === '/bloqueados') return <ComingSoonScreen title="Pessoas bloqueadas" />;
  if (route === '/transmitir') {
    return (
      <OrvikAppSurface>
        <LiveCreationScreen />
      </OrvikAppSurface>
    );
  }
  if (route === '/transmitir/camera') return <LivePrepareScreen />;
  if (route === '/transmitir/audio') return <LiveAudioPrepareScreen />;
  if (route === '/transmitir/jogo') return <LiveGamePrepareScreen />;
  if (area === 'live' && id) {
    return (
      <OrvikDarkSurface>
        <LiveRoomScreen liveId={id} handedOver={argument} />
      </OrvikDarkSurface>
    );
  }
  return <OrvikShell route={route} />;
}
