import Close from '@mui/icons-material/CloseRounded';
import ContentCopy from '@mui/icons-material/ContentCopyRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { Tooltip } from '@mui/material';
import { copyText } from '../../device/clipboard.ts';
import { useTr } from '../../i18n/locale.ts';
import { SessionOnly } from '../../session/session_only.tsx';
import { SupportCreatePage } from '../../support/new_ticket_page.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { type PageNavigator, useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { showOrvikModalBottomSheet } from '../../widgets/modals.tsx';
import { statementAmount } from '../../widgets/money.ts';
import type { StatementEntry } from './statement.ts';
import styles from './statement_details.module.css';
import { whenAndStatus } from './statement_row.tsx';

export function showStatementDetails(navigator: PageNavigator, entry: StatementEntry): void {
  void showOrvikModalBottomSheet(
    navigator,
    () => (
      <SessionOnly>
        <StatementDetails entry={entry} />
      </SessionOnly>
    ),
    { safeArea: true, tall: true },
  );
}

function StatementDetails({ entry }: { entry: StatementEntry }) {
  const tr = useTr();
  const route = useRoute();
  const { label, amount, currency, before, after, method, recipient, reference, relatedReference } = entry;
  const balance = (value: unknown) => statementAmount(value, currency);
  return (
    <div className={styles.details}>
      <header className={styles.heading}>
        <h2 dir="auto">{label}</h2>
        <Tooltip title={tr('Fechar detalhes')}>
          <IconButton edge="end" aria-label={tr('Fechar detalhes')} onClick={() => route.close()}>
            <Close />
          </IconButton>
        </Tooltip>
      </header>
      <p className={styles.amount} data-status={entry.status}>
        <bdi>{statementAmount(amount, currency, { signed: true })}</bdi>
      </p>
      <p className={styles.when}>{whenAndStatus(entry)}</p>
      <hr />
      <p>{tr('Saldo anterior: {0}', [balance(before)])}</p>
      <p>{tr('Saldo após: {0}', [balance(after)])}</p>
      {(before ?? undefined) === undefined && (
        <p className={styles.note}>
          {tr(
            'Saldo histórico não registrado nesta operação. Saques reservam USD; recusas devolvem a reserva em um lançamento separado.',
          )}
        </p>
      )}
      {method !== undefined && <p>{tr('Método: {0}', [method])}</p>}
      {recipient !== undefined && <p>{tr('Destino: {0}', [recipient])}</p>}
      <p className={styles.reference}>{tr('Referência: {0}', [reference])}</p>
      {relatedReference !== undefined && (
        <p className={styles.reference}>{tr('Operação relacionada: {0}', [relatedReference])}</p>
      )}
      <Actions entry={entry} />
    </div>
  );
}

function Actions({ entry: { key, reference } }: { entry: StatementEntry }) {
  const tr = useTr();
  const navigator = useNavigator();
  const route = useRoute();
  const copy = async () => {
    const copied = await copyText(reference);
    if (copied && route.isActive) showSnackBar(tr('Referência copiada'));
  };
  const ask = async () => {
    route.close();
    const ticket = await navigator.push<string>({ render: () => <SupportCreatePage statementReference={key} /> });
    // Opens the new ticket, where the answer will appear.
    if (ticket !== undefined) await navigator.open(`/suporte/${ticket}`);
  };
  return (
    <div className={styles.actions}>
      <Button variant="outlined" startIcon={<ContentCopy />} onClick={() => void copy()}>
        {tr('Copiar')}
      </Button>
      <Button variant="contained" startIcon={<SupportAgent />} onClick={() => void ask()}>
        {tr('Pedir ajuda')}
      </Button>
    </div>
  );
}
