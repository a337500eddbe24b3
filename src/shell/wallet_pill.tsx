/*
 * Shows the diamond balance as a button, or an invitation to sign in for guests. The user's id
 * from the session decides between the two, and the balance comes from the wallet shared by users
 * of the same API object.
 */
import Add from '@mui/icons-material/AddRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import { useTr } from '../i18n/locale.ts';
import { useApi, useSession } from '../scopes.tsx';
import { PressArea } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import styles from './wallet_pill.module.css';

export function WalletPill({ onClick }: { onClick: () => void }) {
  const tr = useTr();
  const userId = useSelect(useSession(), (session) => session.user?.id);
  // The wallet is observed for guests too, since hooks can't be conditional, but it isn't asked
  // for a label without an id.
  const balance = useSelect(SharedWallet.of(useApi()), (wallet) => (userId === undefined ? '' : wallet.label(userId)));
  const hint = userId === undefined ? tr('Entre para acessar sua carteira') : tr('Minha carteira de diamantes');
  // The balance is a text, so the singular is chosen by comparing with '1'. The accessible name
  // then reads 'Carteira: 1 diamante'.
  const unit = tr(balance === '1' ? 'diamante' : 'diamantes');
  const name = userId === undefined ? tr('Carteira') : `${tr('Carteira')}: ${balance} ${unit}`;
  return (
    <PressArea className={styles.pill} title={hint} aria-label={name} onClick={onClick}>
      <Diamond className={styles.diamond} />
      {userId === undefined ? (
        <span className={styles.guest}>{tr('Carteira')}</span>
      ) : (
        <>
          <span className={styles.balance}>{balance}</span> <span className={styles.unit}>{unit}</span>
        </>
      )}
      <Add className={styles.plus} />
    </PressArea>
  );
}
