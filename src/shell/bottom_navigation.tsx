import ChatBubble from '@mui/icons-material/ChatBubbleRounded';
import EmojiEvents from '@mui/icons-material/EmojiEventsRounded';
import LiveTv from '@mui/icons-material/LiveTvRounded';
import Person from '@mui/icons-material/PersonRounded';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import styles from './bottom_navigation.module.css';
import { CountBadge, type IconType } from './shell_parts.tsx';
import { useUnreadMessages } from './unread_messages.ts';

const ownPages = new Set([
  '/perfil',
  '/streamer',
  '/saques',
  '/molduras',
  '/denuncias',
  '/carteira',
  '/agencia',
  '/agencia/solicitar',
  '/agencia/jornada',
]);

/** The tab that a page belongs to. */
function tabOf(route: string): string {
  if (route === '/ranking' || route === '/mensagens') return route;
  return ownPages.has(route) ? '/perfil' : '/';
}

export interface ShellNavigationProps {
  route: string;
  onNavigate: (route: string) => void;
}

export function BottomNavigation({ route, onNavigate }: ShellNavigationProps) {
  const tr = useTr();
  const rankings = useSelect(useSession(), (session) => session.rankingAvailable === true);
  const unread = useUnreadMessages();
  const tab = (icon: IconType, label: string, target: string, badge?: number) => (
    <Tab
      icon={icon}
      label={label}
      selected={tabOf(route) === target}
      badge={badge}
      onClick={() => onNavigate(target)}
    />
  );
  return (
    <nav className={styles.bar} data-testid="orvik-mobile-navigation">
      {tab(LiveTv, tr('Ao vivo'), '/')}
      {rankings && tab(EmojiEvents, tr('Ranking'), '/ranking')}
      {tab(ChatBubble, tr('Mensagens'), '/mensagens', unread)}
      {tab(Person, tr('Perfil'), '/perfil')}
    </nav>
  );
}

interface TabProps {
  icon: IconType;
  label: string;
  selected: boolean;
  badge: number | undefined;
  onClick: () => void;
}

function Tab({ icon: Icon, label, selected, badge = 0, onClick }: TabProps) {
  return (
    <button type="button" className={styles.tab} aria-current={selected ? 'page' : undefined} onClick={onClick}>
      <CountBadge count={badge}>
        <Icon className={styles.icon} />
      </CountBadge>
      <span className={styles.label}>{label}</span>
    </button>
  );
}
