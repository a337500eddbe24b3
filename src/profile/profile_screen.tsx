import Language from '@mui/icons-material/LanguageRounded';
import Logout from '@mui/icons-material/LogoutRounded';
import NotificationsNone from '@mui/icons-material/NotificationsNoneRounded';
import Policy from '@mui/icons-material/PolicyOutlined';
import QrCodeScanner from '@mui/icons-material/QrCodeScannerRounded';
import Shield from '@mui/icons-material/ShieldRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { DialogActions, DialogContent, DialogContentText, DialogTitle, Tooltip } from '@mui/material';
import { AppearanceSettings } from '../appearance/appearance_settings.tsx';
import { showOrvikLanguages } from '../i18n/language_picker.tsx';
import { languages } from '../i18n/languages.ts';
import { OrvikLocale, useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { DemoNotice } from '../session/demo_notices.tsx';
import { Button, IconButton } from '../toolkit/button.tsx';
import { lazyComponent } from '../toolkit/lazy_component.tsx';
import { type PageNavigator, useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { AnswerNotice, BusyLabel } from '../widgets/common.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import { ProfileIdentityCard } from './profile_identity_card.tsx';
import { ProfileAction, ProfilePanel } from './profile_panel.tsx';
import styles from './profile_screen.module.css';

const PayAccess = lazyComponent(() =>
  import('../wallet/access/pay_access_screen.tsx').then((file) => file.PayAccessPage),
);

/** The signed-in person's own page: who they are, and the settings of their account. */
export function ProfileScreen() {
  const tr = useTr();
  const session = useSession();
  const navigator = useNavigator();
  const user = useSelect(session, (session) => session.user);
  const message = useSelect(session, (session) => session.message);
  const isDemo = useSelect(session, (session) => session.api.effectiveDemo.enabled);
  if (!user) return null;
  const open = (route: string) => () => void navigator.open(route);
  return (
    <div className={styles.page}>
      <header className={styles.header}>
        <h1 className={styles.title}>{tr('Meu perfil')}</h1>
        <Tooltip title={tr('Notificações')}>
          <IconButton onClick={open('/notificacoes')}>
            <NotificationsNone />
          </IconButton>
        </Tooltip>
      </header>
      {message && <AnswerNotice error text={message} />}
      {isDemo && (
        <DemoNotice message={tr('Demonstração pública: nome, foto, moldura e credenciais não podem ser alterados.')} />
      )}
      <ProfileIdentityCard user={user} />
      <AppearanceSettings />
      <ProfilePanel heading={tr('Conta e preferências')}>
        <ProfileAction
          icon={Policy}
          title={tr('Privacidade e conta')}
          subtitle={tr('Documentos, consentimento e exclusão da conta')}
          onOpen={open('/privacidade')}
        />
        <ProfileAction
          icon={NotificationsNone}
          title={tr('Notificações')}
          subtitle={tr('Atualizações da sua conta')}
          onOpen={open('/notificacoes')}
        />
        <LanguageAction navigator={navigator} />
      </ProfilePanel>
      <ProfilePanel heading={tr('Segurança e suporte')}>
        <ProfileAction
          icon={SupportAgent}
          title={tr('Central de ajuda')}
          subtitle={tr('Encontre ajuda quando precisar')}
          onOpen={open('/suporte')}
        />
        <ProfileAction
          icon={Shield}
          title={tr('Denúncias')}
          subtitle={tr('Acompanhe suas solicitações')}
          onOpen={open('/denuncias')}
        />
      </ProfilePanel>
      {!isDemo && (
        <ProfilePanel>
          <ProfileAction
            icon={QrCodeScanner}
            title={tr('Autorizar acesso')}
            subtitle={tr('Seu ID é público. Sua senha é só sua.')}
            onOpen={() => void navigator.push({ render: () => <PayAccess /> })}
          />
        </ProfilePanel>
      )}
      <SignOutButton />
      <p className={styles.closing}>{tr('Seu ID é público. Sua senha é só sua.')}</p>
    </div>
  );
}

function LanguageAction({ navigator }: { navigator: PageNavigator }) {
  const tr = useTr();
  const code = useSelect(OrvikLocale.instance, (locale) => locale.code);
  return (
    <ProfileAction
      icon={Language}
      title={tr('Idioma')}
      subtitle={languages.find((language) => language.code === code)?.name ?? code}
      onOpen={() => void showOrvikLanguages(navigator)}
    />
  );
}

function SignOutButton() {
  const session = useSession();
  const navigator = useNavigator();
  const busy = useSelect(session, (session) => session.busy);
  const signOut = async () => {
    const confirmed = await showOrvikDialog<boolean>(navigator, (route) => (
      <SignOutQuestion onAnswer={(answer) => route.close(answer)} />
    ));
    if (confirmed) await session.signOut();
  };
  return (
    <Button className={styles.signOut} variant="outlined" disabled={busy} onClick={() => void signOut()}>
      {!busy && <Logout className={styles.signOutIcon} />}
      <BusyLabel label="Sair da conta" busy={busy} />
    </Button>
  );
}

function SignOutQuestion({ onAnswer }: { onAnswer: (confirmed: boolean) => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Sair da sua conta?')}</DialogTitle>
      <DialogContent>
        <DialogContentText>
          {tr('Você poderá entrar novamente usando uma das formas de acesso disponíveis.')}
        </DialogContentText>
      </DialogContent>
      <DialogActions>
        <Button onClick={() => onAnswer(false)}>{tr('Continuar aqui')}</Button>
        <Button variant="contained" onClick={() => onAnswer(true)}>
          {tr('Sair')}
        </Button>
      </DialogActions>
    </>
  );
}
