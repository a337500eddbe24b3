import Shield from '@mui/icons-material/ShieldOutlined';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { useTr } from '../i18n/locale.ts';
import { useSession } from '../scopes.tsx';
import { Button } from '../toolkit/button.tsx';
import { useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { openRecharge } from '../wallet/recharge/open_recharge.tsx';
import { canRecharge } from '../wallet/recharge/use_recharge.ts';
import { WalletCard } from './profile_balances.tsx';
import styles from './profile_overview.module.css';
import { ProfileArtAction, ProfilePanel } from './profile_panel.tsx';
import { SvipBanner } from './svip_banner.tsx';

interface ProfileOverviewProps {
  userId: string;
  /** Opens a page by its name. */
  onOpen: (route: string) => void;
  onOpenContent: () => void;
  onRefresh: () => void;
}

/** The first tab of the profile: SVIP banner, wallet, and links to other pages. */
export function ProfileOverview({ userId, onOpen, onOpenContent, onRefresh }: ProfileOverviewProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const session = useSession();
  const sells = useSelect(session, canRecharge);
  const hasRankings = useSelect(session, (session) => session.rankingAvailable === true);
  const recharge = () =>
    void openRecharge(navigator, {
      height: 'tall',
      closeButton: true,
      testId: 'profile-recharge-sheet',
      onCredited: onRefresh,
    });
  return (
    <div className={styles.overview}>
      <div className={styles.universe}>
        <SvipBanner onExplore={() => onOpen('/svip')} />
      </div>
      <div className={styles.wallet}>
        <WalletCard
          userId={userId}
          onRefresh={onRefresh}
          onOpenWallet={() => onOpen('/carteira')}
          onRecharge={sells ? recharge : undefined}
        />
      </div>
      <h2 className={styles.caption}>{tr('Sua presença ao vivo')}</h2>
      <div className={styles.presence}>
        <ProfilePanel>
          <ProfileArtAction
            art="streamer"
            title={tr('Central do streamer')}
            subtitle={tr('Seu caminho ao vivo')}
            onOpen={() => onOpen('/streamer')}
          />
          <ProfileArtAction
            art="agency"
            title={tr('Minha agência')}
            subtitle={tr('Entrar ou criar sua equipe')}
            onOpen={() => onOpen('/agencia')}
          />
          {hasRankings && (
            <ProfileArtAction
              art="ranking"
              title={tr('Ranking')}
              subtitle={tr('Confira os destaques')}
              onOpen={() => onOpen('/ranking')}
            />
          )}
        </ProfilePanel>
      </div>
      <div className={styles.content}>
        <ProfilePanel>
          <ProfileArtAction
            art="content"
            title={tr('Meu conteúdo')}
            subtitle={tr('Seu visual, do seu jeito.')}
            onOpen={onOpenContent}
          />
        </ProfilePanel>
      </div>
      <div className={styles.links}>
        <Button size="small" startIcon={<Shield />} onClick={() => onOpen('/privacidade')}>
          {tr('Privacidade e conta')}
        </Button>
        <Button size="small" startIcon={<SupportAgent />} onClick={() => onOpen('/suporte')}>
          {tr('Preciso de ajuda')}
        </Button>
      </div>
    </div>
  );
}
