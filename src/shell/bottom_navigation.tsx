/*
 * Renders the tab bar at the bottom of narrow screens. The session decides through
 * `availableLinks` which tabs appear, the unread count goes to the messages tab alone, and the bar
 * disappears while the on-screen keyboard is open. It keeps no selection of its own: the shell
 * passes the current tab in and gets taps back through `onNavigate`.
 */
import ChatBubble from '@mui/icons-material/ChatBubbleRounded';
import EmojiEvents from '@mui/icons-material/EmojiEventsRounded';
import LiveTv from '@mui/icons-material/LiveTvRounded';
import Person from '@mui/icons-material/PersonRounded';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { keyboardInset } from '../toolkit/keyboard.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { CountBadge } from '../widgets/count_badge.tsx';
import styles from './bottom_navigation.module.css';
import { availableLinks } from './route_table.tsx';
import type { IconType } from './shell_parts.tsx';
import { useUnreadMessages } from './unread_messages.ts';

/** In the order of the tabs. `label` is a source text. */
const tabs = [
  { target: '/', icon: LiveTv, label: 'Ao vivo' },
  { target: '/ranking', icon: EmojiEvents, label: 'Ranking' },
  { target: '/mensagens', icon: ChatBubble, label: 'Mensagens' },
  { target: '/perfil', icon: Person, label: 'Perfil|own' },
];

interface BottomNavigationProps {
  /** The route of the current tab. */
  tab: string | undefined;
  /**
   * Called for the selected tab too. The shell ignores it only if the target is the current page
   * itself, so from a subpage the tab still leads to its main page.
   */
  onNavigate: (route: string) => void;
}

export function BottomNavigation({ tab = '/', onNavigate }: BottomNavigationProps) {
  const tr = useTr();
  const hasRankings = useSelect(useSession(), (session) => session.rankingAvailable === true);
  const unread = useUnreadMessages();
  // Reduced to a boolean, so heights of 200 and 300 give the same result. The early return below
  // must stay after all hooks, because React needs them in the same order on each render.
  const isTyping = useSelect(keyboardInset, ({ value }) => value > 0);
  // Leaves the little space above the keyboard to the page.
  if (isTyping) return null;
  return (
    <nav className={styles.bar} data-testid="orvik-mobile-navigation">
      {availableLinks(tabs, hasRankings).map(({ target, icon, label }) => (
        <Tab
          key={target}
          icon={icon}
          label={tr(label)}
          selected={tab === target}
          badge={target === '/mensagens' ? unread : 0}
          onClick={() => onNavigate(target)}
        />
      ))}
    </nav>
  );
}

interface TabProps {
  icon: IconType;
  /**
   * Already translated, unlike `label` in `tabs`.
   */
  label: string;
  selected: boolean;
  badge: number;
  onClick: () => void;
}

/**
 * The icon is renamed to `Icon` because JSX takes lower-case names for HTML elements.
 */
function Tab({ icon: Icon, label, selected, badge, onClick }: TabProps) {
  return (
    <button type="button" className={styles.tab} aria-current={selected ? 'page' : undefined} onClick={onClick}>
      <CountBadge count={badge}>
        <Icon className={styles.icon} />
      </CountBadge>
      <span className={styles.label}>{label}</span>
    </button>
  );
}
