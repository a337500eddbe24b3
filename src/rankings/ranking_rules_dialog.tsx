import { DialogActions, DialogContent, DialogTitle } from '@mui/material';
import { useTr } from '../i18n/locale.ts';
import { SessionOnly } from '../session/session_only.tsx';
import { Button } from '../toolkit/button.tsx';
import type { PageNavigator } from '../toolkit/navigator.tsx';
import { showOrvikDialog } from '../widgets/modals.tsx';
import styles from './ranking_dialogs.module.css';

/** Shows the rules, which are the same for all rankings. */
export async function showRankingRules(navigator: PageNavigator): Promise<void> {
  await showOrvikDialog(
    navigator,
    (route) => (
      <SessionOnly>
        <RulesDialog onClose={() => route.close()} />
      </SessionOnly>
    ),
    { width: 528 },
  );
}

function RulesDialog({ onClose }: { onClose: () => void }) {
  const tr = useTr();
  return (
    <>
      <DialogTitle>{tr('Regras')}</DialogTitle>
      <DialogContent className={styles.rules} data-testid="ranking-rules-dialog">
        <h3>{tr('Doadores')}</h3>
        <p>{tr('Doadores: soma dos diamantes enviados em presentes nas lives.')}</p>
        <h3>{tr('Streamers')}</h3>
        <p>
          {tr(
            'Streamers: soma dos OrvikCoins efetivamente recebidos em presentes nas lives. A pontuação considera o valor recebido pelo streamer.',
          )}
        </p>
        <h3>{tr('Riqueza')}</h3>
        <p>{tr('Riqueza: soma dos diamantes-base de recargas confirmadas. Os bônus não entram na pontuação.')}</p>
        <p>{tr('Você pode consultar as classificações diária, semanal e mensal.')}</p>
        <p className={styles.note}>
          {tr('Os 30 primeiros aparecem em cada classificação. Empates seguem o critério do servidor.')}
        </p>
        <h3>{tr('Integridade do ranking')}</h3>
        <p>
          {tr(
            'A atividade nos rankings está sujeita a análise. Quando forem constatadas fraude ou tentativas de fraude, pontos ou participação poderão ser removidos, e a conta poderá ser suspensa conforme as regras do aplicativo.',
          )}
        </p>
      </DialogContent>
      <DialogActions>
        <Button onClick={onClose}>{tr('Entendi')}</Button>
      </DialogActions>
    </>
  );
}
