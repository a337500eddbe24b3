/*
 * Renders the navigation column of the shell: brand, page links, a shortcut to the followed
 * streamers, the agency banner and the account row. The links come from a constant list that
 * `availableLinks` narrows down with a flag from the session. Clicks end in `onNavigate` with a
 * route, and the current route comes back in as `name`, which marks the matching link. The sidebar
 * therefore keeps no selection of its own.
 */
import ArrowForward from '@mui/icons-material/ArrowForwardRounded';
import ArrowOutward from '@mui/icons-material/ArrowOutwardRounded';
import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import EmojiEvents from '@mui/icons-material/EmojiEventsRounded';
import ExpandMore from '@mui/icons-material/ExpandMoreRounded';
import FavoriteBorder from '@mui/icons-material/FavoriteBorderRounded';
import LiveTv from '@mui/icons-material/LiveTvRounded';
import SportsMma from '@mui/icons-material/SportsMmaRounded';
import TrendingUp from '@mui/icons-material/TrendingUpRounded';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { OrvikBrand } from '../widgets/cards_and_notices.tsx';
import { availableLinks } from './route_table.tsx';
import { type IconType, UserAvatar } from './shell_parts.tsx';
import styles from './sidebar.module.css';

/**
 * The list of these is built once, when the module loads, so it can't hold translated labels.
 * Sidebar translates them on each render instead.
 */
interface PageLink {
  /**
   * Serves as the route to open, as the React key and as the value compared with the current route
   * name. It must therefore be unique in the list and spelled exactly like the route.
   */
  target: string;
  icon: IconType;
  /** A source text. */
  label: string;
  /**
   * Shown as it is, without translation.
   */
  badge?: string;
}

/** In the order of the sidebar. */
const links: readonly PageLink[] = [
  { target: '/', icon: LiveTv, label: 'Ao vivo' },
  { target: '/streamer', icon: TrendingUp, label: 'Central do streamer' },
  { target: '/seguindo', icon: FavoriteBorder, label: 'Seguindo' },
  { target: '/pk', icon: SportsMma, label: 'Batalhas PK', badge: 'PK' },
  { target: '/ranking', icon: EmojiEvents, label: 'Rankings' },
];

interface SidebarProps {
  /** The name of the current route. */
  name: string;
  onNavigate: (route: string) => void;
}

export function Sidebar({ name, onNavigate }: SidebarProps) {
  const tr = useTr();
  // The strict comparison turns a missing or undecided value into false, so rankings count as
  // available only once the session says so.
  const hasRankings = useSelect(useSession(), (session) => session.rankingAvailable === true);
  return (
    <nav className={styles.sidebar}>
      <div className={styles.brand}>
        <OrvikBrand size={34} wordMark />
      </div>
      <div className={styles.links}>
        <p className={styles.label}>{tr('DESCUBRA')}</p>
        <div className={styles.group}>
          {availableLinks(links, hasRankings).map(({ target, icon, label, badge }) => (
            <SideLink
              key={target}
              icon={icon}
              label={tr(label)}
              selected={name === target}
              badge={badge}
              onClick={() => onNavigate(target)}
            />
          ))}
        </div>
        <hr className={styles.divider} />
        <p className={styles.label}>{tr('QUEM VOCÊ ACOMPANHA')}</p>
        <p className={styles.note}>{tr('Veja em Seguindo as lives de quem você acompanha.')}</p>
        <Button className={styles.all} endIcon={<ArrowForward />} onClick={() => onNavigate('/seguindo')}>
          {tr('Ver todos')}
        </Button>
      </div>
      <button type="button" className={styles.agency} onClick={() => onNavigate('/agencia')}>
        <AutoAwesome className={styles.agencyIcon} />
        <span className={styles.words}>
          <span className={styles.strong}>{tr('Cresça com a Orvik')}</span>
          <span className={styles.small}>{tr('Conheça as agências')}</span>
        </span>
        <ArrowOutward className={styles.arrow} />
      </button>
      <AccountRow onClick={() => onNavigate('/perfil')} />
    </nav>
  );
}

interface SideLinkProps {
  icon: IconType;
  label: string;
  selected: boolean;
  /**
   * Not optional, so the caller has to pass it on even if the entry has none.
   */
  badge: string | undefined;
  onClick: () => void;
}

/**
 * The selection is expressed by `aria-current` alone, and undefined removes the attribute. This is
 * a button without an address, so a click does nothing beyond calling `onClick`.
 */
function SideLink({ icon: Icon, label, selected, badge, onClick }: SideLinkProps) {
  return (
    <button type="button" className={styles.link} aria-current={selected ? 'page' : undefined} onClick={onClick}>
      <Icon className={styles.linkIcon} />
      <span className={styles.linkLabel}>{label}</span>
      {badge && <span className={styles.badge}>{badge}</span>}
    </button>
  );
}

/**
 * Guests see 'Minha conta' with an invitation to sign in, and the row stays clickable for them.
 * `||` also replaces an empty display name, which `??` would let through. `bdi` isolates the name,
 * so that one written from right to left doesn't disturb the text around it.
 */
function AccountRow({ onClick }: { onClick: () => void }) {
  const tr = useTr();
  const user = useSelect(useSession(), (session) => session.user);
  return (
    <button type="button" className={styles.account} onClick={onClick}>
      <UserAvatar radius={18} />
      <span className={styles.words}>
        <bdi className={styles.strong}>{user?.displayName || tr('Minha conta')}</bdi>
        <span className={styles.small}>{user ? tr('ID {0}', [user.publicId]) : tr('Entre no Orvik')}</span>
      </span>
      <ExpandMore className={styles.arrow} />
    </button>
  );
}
