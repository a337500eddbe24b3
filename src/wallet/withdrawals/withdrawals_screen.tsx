import ReceiptLong from '@mui/icons-material/ReceiptLongRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { type CSSProperties, useEffect, useState } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { useShownOnPage } from '../../session/outcome_snack_bar.ts';
import { Button } from '../../toolkit/button.tsx';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { useKeepMounted, useNavigator } from '../../toolkit/navigator.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice, OutcomeNotice } from '../../widgets/cards_and_notices.tsx';
import { Segments } from '../../widgets/choice.tsx';
import { OrvikCoinMark } from '../../widgets/coin_mark.tsx';
import { orvikCoinLabel } from '../../widgets/money.ts';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import { HeadingButton, WalletHeading } from '../../widgets/wallet_heading.tsx';
import { openStatement } from '../statement/statement_screen.tsx';
import { ConvertCard } from './convert_card.tsx';
import { PayoutHistory } from './payout_history.tsx';
import type { PayoutSnapshot } from './payout_response.ts';
import { Payouts, type PayoutTab } from './payouts.ts';
import { WithdrawCard } from './withdraw_card.tsx';
import styles from './withdrawals_screen.module.css';

/** Shows the user's earnings, and lets them convert and withdraw these. */
export function WithdrawalsScreen() {
  const tr = useTr();
  const session = useSession();
  const [tab, keepTab] = useKeptState<PayoutTab>('tab', 'convert');
  const [payouts] = useState(() => Object.assign(new Payouts(session), { tab }));
  const snapshot = useSelect(payouts, (payouts) => payouts.snapshot);
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  const error = useSelect(payouts, (payouts) => payouts.error);
  useShownOnPage(payouts);
  useKeepMounted(useSelect(payouts, ({ fields }) => Object.values(fields).some((text) => text !== '')));
  useEffect(() => {
    payouts.subscribe(() => keepTab(payouts.tab));
    payouts.start();
    return () => payouts.dispose();
  }, [payouts, keepTab]);
  return (
    <div className={styles.page}>
      <Heading payouts={payouts} />
      <div className={styles.progress}>{busy && <LineProgress aria-label={tr('Carregando')} />}</div>
      {error !== undefined && <OutcomeNotice text={error} error />}
      {!snapshot && !busy && (
        <Button className={styles.retry} onClick={() => void payouts.load()}>
          {tr('Tentar novamente')}
        </Button>
      )}
      {snapshot?.canWithdraw === false && (
        <InfoNotice
          text={tr(
            'Para solicitar saque, entre em uma agência e aguarde a aprovação da administração. Seu saldo permanece disponível para consulta.',
          )}
        />
      )}
      {snapshot && <Earnings payouts={payouts} snapshot={snapshot} />}
    </div>
  );
}

function Heading({ payouts }: { payouts: Payouts }) {
  const tr = useTr();
  const navigator = useNavigator();
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  return (
    <WalletHeading
      mark={<OrvikCoinMark size={28} />}
      title={tr('Carteira Orvik')}
      subtitle={tr('Seus ganhos nas lives, em um só lugar.')}
    >
      <HeadingButton label={tr('Ajuda com minha carteira')} onClick={() => void navigator.open('/suporte')}>
        <SupportAgent />
      </HeadingButton>
      <HeadingButton label={tr('Extrato completo')} onClick={() => openStatement(navigator, 'orvik')}>
        <ReceiptLong />
      </HeadingButton>
      <RefreshButton label={tr('Atualizar saques')} busy={busy} onRefresh={() => void payouts.load()} />
    </WalletHeading>
  );
}

function Earnings({ payouts, snapshot }: { payouts: Payouts; snapshot: PayoutSnapshot }) {
  const tr = useTr();
  const tab = useSelect(payouts, (payouts) => payouts.tab);
  const busy = useSelect(payouts, (payouts) => payouts.busy);
  return (
    <>
      <Balances snapshot={snapshot} />
      <Segments
        label={tr('Carteira Orvik')}
        options={[
          ['convert', tr('Converter')],
          ['withdraw', tr('Sacar')],
          ['history', tr('Histórico')],
        ]}
        current={tab}
        disabled={busy}
        onChoose={(tab) => payouts.show(tab)}
      />
      {!snapshot.isOpen && <InfoNotice text={tr('Conversão e saques temporariamente indisponíveis.')} />}
      <section className={styles.card}>
        {tab === 'convert' && <ConvertCard payouts={payouts} snapshot={snapshot} />}
        {tab === 'withdraw' && <WithdrawCard payouts={payouts} snapshot={snapshot} />}
        {tab === 'history' && <PayoutHistory snapshot={snapshot} />}
      </section>
      <p className={styles.note}>{tr('Simulação · nenhum dinheiro real será enviado.')}</p>
    </>
  );
}

function Balances({ snapshot: { coins, available, held } }: { snapshot: PayoutSnapshot }) {
  const tr = useTr();
  return (
    <section className={styles.balances}>
      <div className={styles.amounts}>
        <div className={styles.coins}>
          <p className={styles.label}>{tr('ORVIK DISPONÍVEL')}</p>
          <Amount text={orvikCoinLabel(coins)} />
        </div>
        <div className={styles.dollars}>
          <p className={styles.label}>{tr('SALDO PARA SAQUE')}</p>
          <Amount text={tr('US$ {0}', [orvikCoinLabel(available)])} />
        </div>
      </div>
      <p className={styles.rate}>{tr('100 Orvik = US$ 1   ·   Reservado: US$ {0}', [orvikCoinLabel(held)])}</p>
    </section>
  );
}

function Amount({ text }: { text: string }) {
  return (
    <p className={styles.value} style={{ '--letters': text.length } as CSSProperties}>
      {text}
    </p>
  );
}
