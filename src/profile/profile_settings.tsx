import Block from '@mui/icons-material/BlockRounded';
import Language from '@mui/icons-material/LanguageRounded';
import NotificationsNone from '@mui/icons-material/NotificationsNoneRounded';
import Policy from '@mui/icons-material/PolicyOutlined';
import QrCodeScanner from '@mui/icons-material/QrCodeScannerRounded';
import Shield from '@mui/icons-material/ShieldOutlined';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { AppearanceSettings } from '../appearance/appearance_settings.tsx';
import { showOrvikLanguages } from '../i18n/language_picker.tsx';
import { languages } from '../i18n/languages.ts';
import { OrvikLocale, useTr } from '../i18n/locale.ts';
import { lazyComponent } from '../toolkit/lazy_component.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { ProfileAction, ProfilePanel } from './profile_panel.tsx';
import styles from './profile_settings.module.css';
import { SignOutButton } from './sign_out_button.tsx';

const PayAccess = lazyComponent(() =>
  import('../wallet/recharge_portal_access/pay_access_screen.tsx').then((file) => file.PayAccessPage),
);

interface ProfileSettingsProps {
  isDemo: boolean;
  /** Opens a page by its name. */
  onOpen: (route: string) => void;
}

export function ProfileSettings({ isDemo, onOpen }: ProfileSettingsProps) {
  const tr = useTr();
  return (
    <div className={styles.settings}>
      <div className={styles.column}>
        <AppearanceSettings />
        <ProfilePanel heading={tr('Conta e preferências')}>
          <ProfileAction
            icon={Policy}
            title={tr('Privacidade e conta')}
            subtitle={tr('Documentos, consentimento e exclusão da conta')}
            onOpen={() => onOpen('/privacidade')}
          />
          <ProfileAction
            icon={NotificationsNone}
            title={tr('Notificações')}
            subtitle={tr('Atualizações da sua conta')}
            onOpen={() => onOpen('/notificacoes')}
          />
          <LanguageAction />
        </ProfilePanel>
      </div>
      <div className={styles.column}>
        <ProfilePanel heading={tr('Segurança e suporte')}>
          <ProfileAction
            icon={Block}
            title={tr('Pessoas bloqueadas')}
            subtitle={tr('Controle suas conexões e sua privacidade')}
            onOpen={() => onOpen('/bloqueados')}
          />
          <ProfileAction
            icon={Shield}
            title={tr('Denúncias')}
            subtitle={tr('Acompanhe suas solicitações')}
            onOpen={() => onOpen('/denuncias')}
          />
          <ProfileAction
            icon={SupportAgent}
            title={tr('Central de ajuda')}
            subtitle={tr('Encontre ajuda quando precisar')}
            onOpen={() => onOpen('/suporte')}
          />
        </ProfilePanel>
        {!isDemo && <PayAccessPanel />}
        <SignOutButton className={styles.signOut} />
      </div>
    </div>
  );
}

function LanguageAction() {
  const tr = useTr();
  const navigator = useNavigator();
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

/** The link for approving a recharge in a browser. */
function PayAccessPanel() {
  const tr = useTr();
  const navigator = useNavigator();
  return (
    <ProfilePanel>
      <ProfileAction
        icon={QrCodeScanner}
        title={tr('Autorizar acesso')}
        subtitle={tr('Seu ID é público. Sua senha é só sua.')}
        onOpen={() => void navigator.push({ render: () => <PayAccess /> })}
      />
    </ProfilePanel>
  );
}
