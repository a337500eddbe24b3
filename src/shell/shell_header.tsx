/*
 * Renders the bar at the top of the shell in one of two layouts, chosen by `wide`. ShellHeader
 * builds the notification bell once and hands it to the chosen layout together with `onNavigate`,
 * so both layouts report their page changes to the same callback. Starting a broadcast is the
 * exception: both open '/transmitir' through the navigator themselves. The unread message count
 * and the wallet belong to the wide layout only, so their hooks don't run while the narrow one is
 * mounted.
 */
import Add from '@mui/icons-material/AddRounded';
import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import ArrowOutward from '@mui/icons-material/ArrowOutwardRounded';
import ChatBubbleOutline from '@mui/icons-material/ChatBubbleOutlineRounded';
import NotificationsNone from '@mui/icons-material/NotificationsNoneRounded';
import Search from '@mui/icons-material/SearchRounded';
import Videocam from '@mui/icons-material/VideocamRounded';
import { useTr } from '../i18n/locale.ts';
import { Button, PressArea } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { siteBrand } from '../widgets/cards_and_notices.tsx';
import { useOrvikBack } from '../widgets/page_parts.tsx';
import styles from './shell_header.module.css';
import { IconAction, UserAvatar } from './shell_parts.tsx';
import { useUnreadMessages } from './unread_messages.ts';
import { WalletPill } from './wallet_pill.tsx';

interface ShellHeaderProps {
  hasBack: boolean;
  wide: boolean;
  onNavigate: (route: string) => void;
}

/**
 * The attribute gets `wide || undefined` because React leaves out an undefined attribute, whereas
 * `false` would be written as data-wide="false" and still match a `[data-wide]` selector.
 */
export function ShellHeader({ hasBack, wide, onNavigate }: ShellHeaderProps) {
  const tr = useTr();
  const back = useOrvikBack();
  const bell = (
    <IconAction icon={NotificationsNone} label={tr('Notificações')} onClick={() => onNavigate('/notificacoes')} />
  );
  return (
    <header className={styles.header} data-wide={wide || undefined}>
      {hasBack && <IconAction icon={ArrowBack} label={tr('Voltar')} onClick={back} />}
      {wide ? <WideItems onNavigate={onNavigate} bell={bell} /> : <NarrowItems onNavigate={onNavigate} bell={bell} />}
    </header>
  );
}

interface ItemsProps {
  onNavigate: (route: string) => void;
  /**
   * A finished element rather than a flag, so that each layout decides on its place: last in the
   * narrow one, before the profile picture in the wide one.
   */
  bell: React.ReactNode;
}

/**
 * The start button shows nothing but an icon, so its accessible name comes from `aria-label`.
 * `void` drops the promise of `navigator.open`, as nothing here waits for the opened page.
 */
function NarrowItems({ onNavigate, bell }: ItemsProps) {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <>
      <span className={styles.brand}>
        <Picture
          src="/assets/orvik/icon-100.png"
          alt={siteBrand.title}
          width={33}
          height={33}
          className={styles.mark}
          placeholder={<span style={{ width: 33, height: 33 }} />}
        />
        <span className={styles.word}>{tr('Orvik')}</span>
        <span className={styles.live}>live</span>
      </span>
      <PressArea
        className={styles.start}
        title={tr('Iniciar uma live')}
        aria-label={tr('Iniciar uma live')}
        onClick={() => void navigator.open('/transmitir')}
      >
        <Add className={styles.startIcon} />
      </PressArea>
      <IconAction icon={Search} label={tr('Buscar')} onClick={() => onNavigate('/buscar')} />
      {bell}
    </>
  );
}

/**
 * What looks like a search field is a button that leads to '/buscar'; no text is typed here. Its
 * visible text also names it, so it needs no `aria-label`, unlike the profile picture.
 */
function WideItems({ onNavigate, bell }: ItemsProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const unread = useUnreadMessages();
  return (
    <>
      <div className={styles.searchPlace}>
        <PressArea className={styles.search} onClick={() => onNavigate('/buscar')}>
          <Search className={styles.searchIcon} />
          <span className={styles.searchText}>{tr('Encontre uma live ou uma pessoa')}</span>
          <ArrowOutward className={styles.searchArrow} />
        </PressArea>
      </div>
      <Button
        variant="contained"
        className={styles.broadcast}
        startIcon={<Videocam />}
        onClick={() => void navigator.open('/transmitir')}
      >
        {tr('Transmitir')}
      </Button>
      <WalletPill onClick={() => onNavigate('/carteira')} />
      <IconAction
        icon={ChatBubbleOutline}
        label={tr('Mensagens')}
        badge={unread}
        className={styles.messages}
        onClick={() => onNavigate('/mensagens')}
      />
      {bell}
      <PressArea
        className={styles.profile}
        title={tr('Meu perfil')}
        aria-label={tr('Meu perfil')}
        onClick={() => onNavigate('/perfil')}
      >
        <UserAvatar radius={17} />
      </PressArea>
    </>
  );
}
