import Badge from '@mui/icons-material/BadgeOutlined';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { useTr } from '../i18n/locale.ts';
import type { OrvikUser } from '../people/orvik_user.ts';
import { useApi, useSession } from '../scopes.tsx';
import { DemoNotice } from '../session/demo_notices.tsx';
import { membershipOf, useSvipDecoration } from '../svip/decoration.ts';
import { Button } from '../toolkit/button.tsx';
import { useKeptState } from '../toolkit/kept_state.ts';
import { useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { OutcomeNotice } from '../widgets/cards_and_notices.tsx';
import { showProfileCardEditor, showProfileEditor } from './editing/open_editors.tsx';
import { ProfileContentView } from './profile_content_view.tsx';
import { ProfileHeader } from './profile_header.tsx';
import { IdentityCard } from './profile_identity.tsx';
import { ProfileOverview } from './profile_overview.tsx';
import styles from './profile_screen.module.css';
import { ProfileSettings } from './profile_settings.tsx';
import { type ProfileTab, ProfileTabs } from './profile_tabs.tsx';
import { SignOutButton } from './sign_out_button.tsx';
import { useProfileRefresh } from './use_profile_refresh.ts';

interface ProfileScreenProps {
  /** Wide layouts have no bottom tabs, so the header needs a button for the messages. */
  wide: boolean;
}

/** The signed-in user's own page: identity, wallet, appearance and settings. */
export function ProfileScreen({ wide }: ProfileScreenProps) {
  const user = useSelect(useSession(), (session) => session.user);
  return user ? <OwnProfile key={user.id} user={user} wide={wide} /> : null;
}

function OwnProfile({ user, wide }: ProfileScreenProps & { user: OrvikUser }) {
  const tr = useTr();
  const session = useSession();
  const navigator = useNavigator();
  const isDemo = useSelect(session, (session) => session.api.effectiveDemo.enabled);
  const refresh = useProfileRefresh();
  const [tab, setTab] = useKeptState<ProfileTab>(`tab ${user.id}`, 'overview');
  const tabs = useRef<HTMLDivElement>(null);
  /** Refreshes the profile when the opened page closes, because the user may have changed something there. */
  const open = (route: string) => void navigator.open(route).then(refresh);
  const refreshIf = (saved: boolean) => saved && refresh();
  /** Selects a tab and focuses it, which also scrolls to it. */
  const openTab = (tab: ProfileTab) => {
    flushSync(() => setTab(tab));
    tabs.current!.querySelector<HTMLElement>('[aria-selected=true]')!.focus();
  };
  return (
    <div className={styles.page} data-testid="native-profile">
      <ProfileHeader
        onNotifications={() => open('/notificacoes')}
        onSettings={() => openTab('settings')}
        onMessages={wide ? () => open('/mensagens') : undefined}
      />
      {isDemo && (
        <DemoNotice message={tr('Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados.')} />
      )}
      <SessionError />
      {isDemo ? (
        <IdentityCard user={user} />
      ) : (
        <>
          <IdentityCard
            user={user}
            onEdit={() => void showProfileEditor(navigator, session).then(refreshIf)}
            onPhoto={() => void showProfileEditor(navigator, session, { photo: true }).then(refreshIf)}
            onFrames={() => open('/molduras')}
          />
          <CardEntry user={user} onEdit={() => void showProfileCardEditor(navigator, session).then(refreshIf)} />
        </>
      )}
      <ProfileTabs selected={tab} onSelect={setTab} ref={tabs} />
      <div role="tabpanel" aria-labelledby={`profile-tab-${tab}`}>
        {tab === 'overview' && (
          <ProfileOverview
            userId={user.id}
            onOpen={open}
            onOpenContent={() => openTab('content')}
            onRefresh={refresh}
          />
        )}
        {tab === 'content' && (
          <ProfileContentView
            user={user}
            isDemo={isDemo}
            onOpenSvip={() => open('/svip')}
            onOpenFrames={() => open('/molduras')}
            onOpenWallet={() => open('/carteira')}
            onChanged={refresh}
          />
        )}
        {tab === 'settings' && <ProfileSettings isDemo={isDemo} onOpen={open} />}
      </div>
      {!isDemo && <p className={styles.closing}>{tr('Seu ID é público. Sua senha é só sua.')}</p>}
    </div>
  );
}

/** The button for editing the card. Only SVIP members have one. */
function CardEntry({ user, onEdit }: { user: OrvikUser; onEdit: () => void }) {
  const tr = useTr();
  const { level } = membershipOf(useSvipDecoration(useApi(), user.id));
  if (level === 0) return null;
  return (
    <Button className={styles.cardEntry} size="small" startIcon={<Badge />} onClick={onEdit}>
      {tr('Editar meu card')}
    </Button>
  );
}

/** The session's error, for example after a failed sign-out, with a button to retry. */
function SessionError() {
  const message = useSelect(useSession(), (session) => session.message);
  if (!message) return null;
  return (
    <div className={styles.trouble}>
      <OutcomeNotice error text={message} />
      <SignOutButton />
    </div>
  );
}
