import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useTr } from '../../i18n/locale.ts';
import { SessionOnly } from '../../session/session_only.tsx';
import { Button } from '../../toolkit/button.tsx';
import type { PageNavigator } from '../../toolkit/navigator.tsx';
import { showOrvikDialog } from '../../widgets/modals.tsx';
import styles from './wallet_details.module.css';
import { unitLabel, type WalletResponse } from './wallet_response.ts';

/** Opens a dialog that explains diamonds and coins. */
export async function showWalletDetails(navigator: PageNavigator, wallet: WalletResponse): Promise<void> {
  await showOrvikDialog(navigator, (route) => (
    <SessionOnly>
      <WalletDetails wallet={wallet} onClose={() => route.close()} />
    </SessionOnly>
  ));
}

function WalletDetails({ wallet: { balances, dollars }, onClose }: { wallet: WalletResponse; onClose: () => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Detalhes da carteira')}</DialogTitle>
      <DialogContent className={styles.details}>
        <h3>{tr('Diamantes')}</h3>
        <p>
          {tr(
            balances.diamonds === '1'
              ? '{0} disponível para enviar presentes.'
              : '{0} disponíveis para enviar presentes.',
            [unitLabel('diamonds', balances.diamonds)],
          )}
        </p>
        <h3>OrvikCoin</h3>
        <p>
          {tr('{0} em ganhos recebidos. Esse saldo fica separado dos seus diamantes.', [
            unitLabel('coins', balances.coins),
          ])}
        </p>
        {dollars !== undefined && (
          <p className={styles.reference}>{tr('Referência: US$ {0}', [unitLabel('coins', dollars)])}</p>
        )}
        <p>
          {tr(
            '100 Orvik equivalem a US$ 1. Abra OrvikCoin para converter e consultar seus saques. Os saques atuais são simulados, sem transferência real.',
          )}
        </p>
        <h3>{tr('Presentes na carteira')}</h3>
        <p>
          {tr(
            'Envie os presentes recebidos sem gastar seu saldo de diamantes. O presente mantém o mesmo valor do comprado. Nas lives, conta também para o ranking e o PK.',
          )}
        </p>
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>{tr('Fechar')}</Button>
      </DialogActions>
    </>
  );
}
