import Add from '@mui/icons-material/AddRounded';
import ChevronRight from '@mui/icons-material/ChevronRightRounded';
import Refresh from '@mui/icons-material/RefreshRounded';
import { Tooltip } from '@mui/material';
import { jsonAmount, jsonMap } from '../data/json.ts';
import { useTr } from '../i18n/locale.ts';
import { useApi } from '../scopes.tsx';
import { Button, PressArea } from '../toolkit/button.tsx';
import { LineProgress } from '../toolkit/progress.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { diamondLabel } from '../widgets/money.ts';
import { ProfileArt } from './profile_art.tsx';
import styles from './profile_balances.module.css';
import { ProfilePanel } from './profile_panel.tsx';

interface WalletCardProps {
  userId: string;
  onRefresh: () => void;
  onOpenWallet: () => void;
  /** `undefined` if diamonds can't be bought. */
  onRecharge?: () => void;
}

export function WalletCard({ userId, onRefresh, onOpenWallet, onRecharge }: WalletCardProps) {
  const tr = useTr();
  return (
    <ProfilePanel>
      <div className={styles.room}>
        <div className={styles.content}>
          <div className={styles.wallet}>
            <Tooltip title={tr('Ver carteira')}>
              <PressArea className={styles.open} data-testid="mobile-profile-wallet-open" onClick={onOpenWallet} />
            </Tooltip>
            <ProfileArt name="wallet" size={32} />
            <div className={styles.texts}>
              <span className={styles.caption}>
                {tr('Minha carteira')}
                <ChevronRight className={styles.chevron} />
              </span>
              <Balance userId={userId} onRefresh={onRefresh} />
            </div>
          </div>
          <Button
            className={styles.recharge}
            variant="contained"
            startIcon={<Add />}
            data-testid="mobile-profile-recharge"
            disabled={!onRecharge}
            onClick={onRecharge}
          >
            {tr('Recarregar')}
          </Button>
        </div>
      </div>
    </ProfilePanel>
  );
}

function Balance({ userId, onRefresh }: Pick<WalletCardProps, 'userId' | 'onRefresh'>) {
  const tr = useTr();
  const response = useSelect(SharedWallet.of(useApi()), (wallet) => wallet.known(userId));
  if (!response) return <LineProgress className={styles.waiting} aria-label={tr('Carregando')} />;
  const balance = jsonMap(response.wallet).balance ?? undefined;
  if (balance === undefined) {
    return (
      <Button className={styles.retry} size="small" startIcon={<Refresh />} onClick={onRefresh}>
        {tr('Saldo indisponível')}
      </Button>
    );
  }
  return (
    <>
      <span className={styles.balance} data-testid="profile-wallet-balance">
        {diamondLabel(jsonAmount(balance))}
      </span>
      <span className={styles.unit}>{tr('Diamantes disponíveis')}</span>
    </>
  );
}
