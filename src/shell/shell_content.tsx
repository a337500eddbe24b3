import { Button } from '@mui/material';
import type { ComponentType } from 'react';
import type { JsonMap } from '../data/json.ts';
import { FollowingScreen } from '../discovery/following_screen.tsx';
import { HomeScreen } from '../discovery/home_screen.tsx';
import { LiveFeed } from '../discovery/live_feed.tsx';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { lazyComponent } from '../toolkit/lazy_component.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { ComingSoonScreen } from './coming_soon.tsx';
import styles from './shell_content.module.css';

/** What the shell hands to every content; most need nothing of it. */
interface ShellContentProps {
  wide: boolean;
  /** Takes an answer of GET /wallet, so that the header shows the same balance as the page. */
  onWallet: (answer: JsonMap) => void;
}

interface ShellContent {
  content: ComponentType<ShellContentProps>;
  /** The content fills the page and scrolls by itself (for members; a guest's page always scrolls as a whole). */
  fills?: true;
  /** The widest that the content gets, if not 1100. */
  maxWidth?: number;
  guests?: true;
}

/** The content of every ordinary page. */
const contents: Record<string, ShellContent> = {
  '/': { content: Home, maxWidth: 1710, guests: true },
  '/seguindo': { content: Following },
  '/pk': { content: () => <ComingSoonScreen title="Batalhas PK" />, maxWidth: 1710, guests: true },
  '/ranking': { content: withRankings(() => <ComingSoonScreen title="Rankings" />), maxWidth: 1710 },
  '/molduras': { content: () => <ComingSoonScreen title="Molduras" /> },
  '/mensagens': { content: () => <ComingSoonScreen title="Mensagens" />, fills: true },
  '/buscar': { content: () => <ComingSoonScreen title="Buscar" />, guests: true },
  '/agencia': { content: () => <ComingSoonScreen title="Agência" /> },
  '/agencia/solicitar': { content: () => <ComingSoonScreen title="Solicitação de agência" /> },
  '/agencia/jornada': { content: () => <ComingSoonScreen title="Jornada da agência" />, fills: true },
  '/perfil': { content: screen(() => import('../profile/profile_screen.tsx'), 'ProfileScreen') },
  '/streamer': { content: () => <ComingSoonScreen title="Central do streamer" /> },
  '/saques': { content: () => <ComingSoonScreen title="Saques" /> },
  '/suporte': { content: screen(() => import('../support/support_screen.tsx'), 'SupportScreen') },
  '/carteira': { content: () => <ComingSoonScreen title="Carteira" /> },
  '/pay-acesso': { content: () => <ComingSoonScreen title="Aprovar recarga" />, fills: true },
  '/notificacoes': {
    content: screen(() => import('../notifications/notifications_screen.tsx'), 'NotificationsScreen'),
  },
  '/denuncias': { content: () => <ComingSoonScreen title="Minhas denúncias" /> },
};

export function shellContentOf(route: string): ShellContent {
  // A guest can be on a page that only members' screens know by name; they are offered the sign-in there.
  return contents[route] ?? { content: Home };
}

/** A screen that is loaded when it is first opened. */
function screen<Name extends string>(
  load: () => Promise<Record<Name, ComponentType<ShellContentProps>>>,
  name: Name,
): ComponentType<ShellContentProps> {
  return lazyComponent(async () => (await load())[name]);
}

function Home({ wide }: ShellContentProps) {
  return <LiveFeed screen={HomeScreen} wide={wide} />;
}

function Following({ wide }: ShellContentProps) {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  // Another person follows other people: nothing of the old list may stay.
  return <LiveFeed key={userId} screen={FollowingScreen} wide={wide} following />;
}

function withRankings(Rankings: ComponentType<ShellContentProps>): ComponentType<ShellContentProps> {
  return function RankingsWhileAvailable(props) {
    const tr = useTr();
    const session = useSession();
    const available = useSelect(session, (session) => session.rankingAvailable === true);
    if (available) return <Rankings {...props} />;
    return (
      <div className={styles.unavailable}>
        <p className={styles.unavailableText}>{tr('Ranking temporariamente indisponível.')}</p>
        <Button onClick={() => void session.refreshRankingAvailability(true)}>{tr('Verificar novamente')}</Button>
      </div>
    );
  };
}
