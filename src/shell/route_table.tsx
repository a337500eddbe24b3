import type { ComponentType } from 'react';
import type { JsonMap } from '../data/json.ts';
import { lookUp } from '../data/look_up.ts';
import { FollowingScreen } from '../discovery/following_screen.tsx';
import { HomeScreen } from '../discovery/home_screen.tsx';
import { LivesForScreen } from '../discovery/lives_for_screen.tsx';
import { type Translate, tr } from '../i18n/locale.ts';
import { LazyLiveRoom } from '../live/lazy_live_room.tsx';
import { useSession } from '../scopes.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { lazyPage } from '../widgets/lazy_page.tsx';
import { invitationRoute } from './incoming_links.ts';

/** Props that the shell passes to its content. */
interface ContentProps {
  wide: boolean;
  /** Takes a response of GET /wallet, so that header and page show the same balance. */
  onWallet: (response: JsonMap) => void;
}

interface FullPageProps {
  /** The value of "ID" in the route. */
  id: string;
  /** An object from the previous page, such as a running controller. Kept in memory only. */
  argument: unknown;
}

interface AnyRoute {
  /**
   * What guests see. "page": the same as members. "signIn": the sign-in form, and then the page. By default, an
   * invitation to sign in.
   */
  guests?: 'page' | 'signIn';
  /** The reason to sign in, for pages where guests don't expect the form. A source text. */
  signInReason?: string;
  /** The reason why the page is closed in the public demonstration, if it is. A source text. */
  closedInDemo?: string;
  /** Open to everybody, even before the session is restored. */
  isPublic?: true;
  /** Open to members who haven't completed their profile or accepted the legal documents yet. */
  managesAccount?: true;
  /** Available only while the back-end offers rankings. Links to the page are hidden otherwise. */
  needsRankings?: true;

  /** The page below this one when it is opened by its address. Defaults to the home page. */
  parent?: string;
  /** The tab that is highlighted. Defaults to the first one. */
  tab?: string;
  /**
   * The button's text in notifications that lead to this page. Notifications can't open pages without it. A source
   * text.
   */
  notificationLabel?: string;
}

/** A page with the shell's header and navigation. */
export interface ShellRoute extends AnyRoute {
  content: ComponentType<ContentProps>;
  /** "own": the content has its own header for members. */
  header?: 'own' | 'withoutBack';
  /** For members, the content fills the page and scrolls by itself. For guests, the page always scrolls as a whole. */
  fills?: true;
  /** The maximum width of the content in pixels. Defaults to 1100. */
  maxWidth?: number;
  /** By default, shell pages change without an animation, because header and navigation stay the same. */
  transition?: 'slide';
}

/** A page without header and navigation. It slides in. */
export interface FullRoute extends AnyRoute {
  page: ComponentType<FullPageProps>;
  /** The background while the page's code is loading. "dark" for pages that are always dark. */
  surface?: 'app' | 'dark';
}

const identityIsFixed = 'Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados.';
const moneyIsSimulated = 'Demonstração pública: os saldos e presentes são simulados, sem valor monetário.';

const Notifications = screen(() => import('../notifications/notifications_screen.tsx'), 'NotificationsScreen');
const LegalDocument = screen(() => import('../session/legal/legal_document_screen.tsx'), 'LegalDocumentScreen');
const SupportTicket = screen(() => import('../support/ticket_page.tsx'), 'SupportTicketPage');
const Messages = screen(() => import('../chat/inbox/chat_messages_screen.tsx'), 'ChatMessagesScreen');
const Conversation = screen(() => import('../chat/conversation/chat_conversation_page.tsx'), 'ChatConversationPage');
const Wallet = screen(() => import('../wallet/overview/wallet_screen.tsx'), 'WalletScreen');
const Profile = screen(() => import('../profile/profile_screen.tsx'), 'ProfileScreen');
const ChatProfile = screen(() => import('../chat/people/person_page.tsx'), 'ChatProfilePage');

/** All pages of the app. "ID" stands for any id. */
const routes: Record<string, ShellRoute | FullRoute> = {
  '/': {
    content: Home,
    guests: 'page',
    header: 'withoutBack',
    maxWidth: 1710,
  },
  '/streamer': {
    content: screen(() => import('../streamer/streamer_center_screen.tsx'), 'StreamerCenterScreen'),
    parent: '/perfil',
    tab: '/perfil',
  },
  '/seguindo': {
    content: Following,
  },
  '/pk': {
    content: screen(() => import('../live/battles/list/pk_discovery_screen.tsx'), 'PkDiscoveryScreen'),
    guests: 'page',
    maxWidth: 1710,
  },
  '/ranking': {
    content: screen(() => import('../rankings/rankings_screen.tsx'), 'RankingsScreen'),
    needsRankings: true,
    maxWidth: 1710,
    tab: '/ranking',
    notificationLabel: 'Ver ranking',
  },
  '/buscar': {
    content: screen(() => import('../chat/people/people_search_page.tsx'), 'ChatPeopleSearch'),
    guests: 'page',
  },
  '/notificacoes': {
    content: () => <Notifications pageLabel={notificationLabel} />,
  },

  '/mensagens': {
    content: () => <Messages />,
    fills: true,
    tab: '/mensagens',
  },
  '/conversa/ID': {
    page: ({ id }) => <Conversation conversationId={id} />,
    parent: '/mensagens',
  },
  '/pessoa/ID': { page: ({ id }) => <ChatProfile userId={id} /> },
  '/bloqueados': {
    page: screen(() => import('../chat/people/blocked_people_page.tsx'), 'ChatBlockedPage'),
    parent: '/mensagens',
  },

  '/perfil': {
    content: ({ wide }) => <Profile wide={wide} />,
    header: 'own',
    maxWidth: 1400,
    tab: '/perfil',
  },
  '/molduras': {
    content: screen(() => import('../frames/frames_screen.tsx'), 'FramesScreen'),
    closedInDemo: identityIsFixed,
    parent: '/perfil',
    tab: '/perfil',
    notificationLabel: 'Ver molduras',
  },
  '/svip': {
    page: screen(() => import('../svip_page/svip_screen.tsx'), 'SvipScreen'),
    parent: '/perfil',
  },
  '/denuncias': {
    content: screen(() => import('../live/safety/my_live_reports_screen.tsx'), 'MyLiveReportsScreen'),
    parent: '/perfil',
    tab: '/perfil',
    notificationLabel: 'Ver denúncias',
  },
  '/privacidade': {
    page: screen(() => import('../session/legal/privacy_account_screen.tsx'), 'PrivacyAccountScreen'),
    managesAccount: true,
    guests: 'signIn',
    parent: '/perfil',
  },
  '/excluir-conta': {
    page: screen(() => import('../session/deletion/account_deletion_screen.tsx'), 'AccountDeletionScreen'),
    managesAccount: true,
    guests: 'signIn',
    parent: '/privacidade',
  },
  '/legal/terms': { page: () => <LegalDocument document="terms" />, isPublic: true },
  '/legal/privacy': { page: () => <LegalDocument document="privacy" />, isPublic: true },
  '/legal/deletion': { page: () => <LegalDocument document="deletion" />, isPublic: true },
  '/suporte': {
    content: screen(() => import('../support/support_screen.tsx'), 'SupportScreen'),
    parent: '/perfil',
  },
  '/suporte/ID': {
    page: ({ id }) => <SupportTicket ticketId={id} />,
    parent: '/suporte',
  },

  '/carteira': {
    content: ({ onWallet }) => <Wallet onWallet={onWallet} />,
    parent: '/perfil',
    tab: '/perfil',
    notificationLabel: 'Ver minha carteira',
  },
  '/saques': {
    content: screen(() => import('../wallet/withdrawals/withdrawals_screen.tsx'), 'WithdrawalsScreen'),
    closedInDemo: moneyIsSimulated,
    parent: '/carteira',
    tab: '/perfil',
  },
  '/pay-acesso': {
    content: screen(() => import('../wallet/recharge_portal_access/pay_access_screen.tsx'), 'PayAccessScreen'),
    closedInDemo: moneyIsSimulated,
    fills: true,
    transition: 'slide',
    notificationLabel: 'Ver solicitação|access',
  },

  '/agencia': {
    content: screen(() => import('../agency/agency_screen.tsx'), 'AgencyScreen'),
    closedInDemo: moneyIsSimulated,
    parent: '/perfil',
    tab: '/perfil',
  },
  '/agencia/solicitar': {
    content: screen(() => import('../agency/founding/founding_form_screen.tsx'), 'AgencyFormScreen'),
    closedInDemo: moneyIsSimulated,
    header: 'withoutBack',
    parent: '/agencia',
    tab: '/perfil',
  },
  '/agencia/jornada': {
    content: screen(() => import('../agency/journey/agency_workspace.tsx'), 'AgencyWorkspace'),
    closedInDemo: moneyIsSimulated,
    header: 'withoutBack',
    fills: true,
    parent: '/agencia',
    tab: '/perfil',
  },

  '/transmitir': {
    page: screen(() => import('../live/start/live_creation_screen.tsx'), 'LiveCreationScreen'),
    guests: 'signIn',
    signInReason: 'Entre para fazer sua live.',
    surface: 'app',
  },
  '/transmitir/camera': {
    page: screen(() => import('../live/start/prepare_camera_screen.tsx'), 'LivePrepareScreen'),
    guests: 'signIn',
    surface: 'dark',
  },
  '/transmitir/audio': {
    page: screen(() => import('../live/start/prepare_audio_screen.tsx'), 'LiveAudioPrepareScreen'),
    guests: 'signIn',
  },
  '/transmitir/jogo': {
    page: screen(() => import('../live/start/prepare_game_screen.tsx'), 'LiveGamePrepareScreen'),
    guests: 'signIn',
  },
  '/live/ID': {
    page: ({ id, argument }) => <LazyLiveRoom liveId={id} handedOver={argument} />,
    guests: 'signIn',
    signInReason: 'Entre para participar da live.',
    surface: 'dark',
  },
};

export interface FoundRoute {
  name: string;
  id: string;
  route: ShellRoute | FullRoute;
}

/** Finds the route for a name, an address or a link. Defaults to the home page. */
export function findRoute(pushed = '/'): FoundRoute {
  const name = invitationRoute(pushed);
  const [, area = '', id = ''] = /^(\/[a-z]+\/)([a-zA-Z0-9-]+)$/.exec(name) ?? [];
  for (const key of [`${area}ID`, name]) {
    const route = lookUp(routes, key);
    if (route) return { name, id, route };
  }
  return { name: '/', id: '', route: routes['/']! };
}

/** The name of the page that the navigator adds below a page that is opened by its address, so that Back works. */
export function parentOf(name: string): string {
  return findRoute(name).route.parent ?? '/';
}

export function notificationLabel(name: string): string | undefined {
  const { notificationLabel } = findRoute(name).route;
  return notificationLabel && tr(notificationLabel);
}

/** The translated reason to sign in, for the sign-in form. */
export function signInReason(name: string, tr: Translate): string | undefined {
  const { signInReason } = findRoute(name).route;
  return signInReason && tr(signInReason);
}

/** Removes links to pages that aren't available at the moment. */
export function availableLinks<Link extends { target: string }>(links: readonly Link[], hasRankings: boolean): Link[] {
  return links.filter(({ target }) => hasRankings || !routes[target]?.needsRankings);
}

/** A page whose code is loaded when it is first opened. */
function screen<Name extends string, Props extends object>(
  load: () => Promise<{ [name in Name]: ComponentType<Props> }>,
  name: Name,
): ComponentType<Props> {
  return lazyPage(async () => (await load())[name]);
}

function Home({ wide }: ContentProps) {
  return <LivesForScreen screen={HomeScreen} wide={wide} />;
}

function Following({ wide }: ContentProps) {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  // `key` resets the list when another user signs in.
  return <LivesForScreen key={userId} screen={FollowingScreen} wide={wide} following />;
}
