/*
 * Shows a signed-in user's balances, gifts and movements and keeps them up to date. WalletScreen
 * mounts one Wallet per user id, and that creates the WalletOverview whose state the heading and
 * the content depend on. The refresh button, the poll, a retry and a credited recharge all run
 * through one function, which also reloads the recharge catalog. Depending on the room, diamonds
 * are sold in a panel beside the content or from a button that opens the same panel in a sheet.
 */
import Add from '@mui/icons-material/AddRounded';
import CloudOff from '@mui/icons-material/CloudOffRounded';
import InfoOutlined from '@mui/icons-material/InfoOutlineRounded';
import ReceiptLong from '@mui/icons-material/ReceiptLongRounded';
import { useEffect, useRef, useState } from 'react';
import type { JsonMap } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi, useSession } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { lazyComponent } from '../../toolkit/lazy_component.tsx';
import { useMediaQuery } from '../../toolkit/media_queries.ts';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { usePolling } from '../../toolkit/on_screen.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { useWideEnough } from '../../toolkit/use_wide_enough.ts';
import { EmptyPanel } from '../../widgets/cards_and_notices.tsx';
import { Segments } from '../../widgets/choice.tsx';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { RefreshButton } from '../../widgets/refresh_button.tsx';
import { HeadingButton, WalletHeading } from '../../widgets/wallet_heading.tsx';
import { openRecharge } from '../recharge/open_recharge.tsx';
import type { RechargeController } from '../recharge/recharge_controller.ts';
import { useRechargePolling } from '../recharge/recharge_polling.ts';
import { useRecharge } from '../recharge/use_recharge.ts';
import { SharedWallet } from '../shared_wallet.ts';
import { openStatement } from '../statement/statement_screen.tsx';
import { BalanceCards } from './balance_cards.tsx';
import { showWalletDetails } from './wallet_details.tsx';
import { OwnedGifts } from './wallet_gifts.tsx';
import { WalletHistory } from './wallet_history.tsx';
import { WalletOverview } from './wallet_overview.ts';
import type { WalletResponse } from './wallet_response.ts';
import styles from './wallet_screen.module.css';

/**
 * Imported dynamically, so the panel's code is only requested once there is a place for it, and
 * the balance doesn't have to wait for it.
 */
const RechargePanel = lazyComponent(() => import('../recharge/recharge_panel.tsx').then((file) => file.RechargePanel));

/**
 * On such low screens the panel beside the page would show no packages. They open in a sheet instead, which has the
 * full height.
 */
const lowScreen = matchMedia('(height < 480px)');

interface WalletScreenProps {
  /** Called with every wallet response that the page shows. */
  onWallet: (response: JsonMap) => void;
}

/** Shows the user's diamonds, earnings and gifts, with links to recharging, withdrawals and the statement. */
export function WalletScreen({ onWallet }: WalletScreenProps) {
  const userId = useSelect(useSession(), (session) => session.user?.id);
  // Without a user nothing is shown. The key remounts Wallet when the user id changes, because the
  // overview is created once per mount and would otherwise stay with the previous user.
  return userId === undefined ? null : <Wallet key={userId} userId={userId} onWallet={onWallet} />;
}

function Wallet({ userId, onWallet }: WalletScreenProps & { userId: string }) {
  const api = useApi();
  // The initializer runs once per mount, so the same overview serves all later renders and keeps
  // the onWallet of the first one. It is given the wallet that SharedWallet already knows for this
  // user.
  const [overview] = useState(() => new WalletOverview(api, onWallet, SharedWallet.of(api).known(userId)));
  const wallet = useSelect(overview, (overview) => overview.wallet);
  const waiting = useSelect(overview, (overview) => overview.waiting);
  const error = useSelect(overview, (overview) => overview.error);
  const page = useRef<HTMLDivElement>(null);
  const wide = useWideEnough(page, 860);
  const isLow = useMediaQuery(lowScreen);
  const recharge = useRecharge();
  // A window of 1000 by 400 pixels matches lowScreen, so the panel is left out however wide the
  // page is, and Content shows the recharge button instead. The check for undefined also ensures
  // that RechargeBeside gets a controller.
  const sellsBeside = wide && !isLow && recharge !== undefined;
  const refresh = () => {
    void overview.refresh();
    // The catalog is reloaded only after the controller has been initialized, and not while a load
    // is still running, so frequent refreshes don't pile up catalog requests.
    if (recharge?.initialized && !recharge.loading) void recharge.loadCatalog({ preserveError: true });
  };
  // The poll uses the same function as the refresh button, so prices are renewed along with the
  // balance.
  usePolling(refresh, 30_000);
  // Does nothing on mount; the returned function disposes the overview when the component
  // unmounts.
  useEffect(() => () => overview.dispose(), [overview]);
  const shared = SharedWallet.of(api);
  // Whenever the shared wallet reports a change, the overview is offered what is now known for
  // this user. The result of subscribe becomes the effect's cleanup, so it has to be the function
  // that ends the subscription.
  useEffect(() => shared.subscribe(() => overview.acceptNewer(shared.known(userId))), [shared, overview, userId]);
  return (
    <div ref={page} className={styles.page}>
      <Heading overview={overview} onRefresh={refresh} />
      {waiting && <LoadingSpinner />}
      {error !== undefined && <Failure error={error} onRetry={refresh} />}
      {wallet && (
        <div className={styles.columns}>
          <Content overview={overview} wallet={wallet} sellsBeside={sellsBeside} onRefresh={refresh} />
          {sellsBeside && <RechargeBeside controller={recharge} onCredited={refresh} />}
        </div>
      )}
    </div>
  );
}

/**
 * Rendered whether or not there is a wallet, so refreshing and the statement stay reachable after
 * a failed load. Only the details need a wallet, and their button is disabled until there is one.
 */
function Heading({ overview, onRefresh }: { overview: WalletOverview; onRefresh: () => void }) {
  const tr = useTr();
  const navigator = useNavigator();
  const wallet = useSelect(overview, (overview) => overview.wallet);
  const loading = useSelect(overview, (overview) => overview.loading);
  return (
    <WalletHeading title={tr('Minha carteira')} subtitle={tr('Saldos e presentes.')}>
      <HeadingButton
        label={tr('Detalhes da carteira')}
        disabled={!wallet}
        onClick={() => wallet && void showWalletDetails(navigator, wallet)}
      >
        <InfoOutlined />
      </HeadingButton>
      <RefreshButton label={tr('Atualizar carteira')} busy={loading} onRefresh={onRefresh} />
      <HeadingButton label={tr('Extrato completo')} onClick={() => openStatement(navigator, 'all')}>
        <ReceiptLong />
      </HeadingButton>
    </WalletHeading>
  );
}

/**
 * Depends on the error alone, so it can stand above a wallet that was loaded earlier and remains
 * visible.
 */
function Failure({ error, onRetry }: { error: string; onRetry: () => void }) {
  const tr = useTr();
  return (
    <EmptyPanel
      icon={CloudOff}
      title="Não foi possível carregar sua carteira."
      body={error}
      action={
        <Button variant="contained" onClick={onRetry}>
          {tr('Tentar novamente')}
        </Button>
      }
    />
  );
}

interface ContentProps {
  overview: WalletOverview;
  wallet: WalletResponse;
  /** Diamonds are sold in the panel beside it, so the recharge button is left out. */
  sellsBeside: boolean;
  onRefresh: () => void;
}

/**
 * Rendered only with a wallet, which is why the balances and movements can be read without checks.
 * The gifts tab gets the overview itself, while the history gets just the movements of this
 * response.
 */
function Content({ overview, wallet, sellsBeside, onRefresh }: ContentProps) {
  const tr = useTr();
  const navigator = useNavigator();
  // In demo mode the recharge button stays visible but can't be pressed.
  const isDemo = useSelect(useSession(), (session) => session.api.effectiveDemo.enabled);
  const [tab, setTab] = useKeptState<'gifts' | 'history'>('tab', 'gifts');
  return (
    <div className={styles.content}>
      <BalanceCards balances={wallet.balances} isDemo={isDemo} />
      {!sellsBeside && (
        <Button
          variant="contained"
          fullWidth
          startIcon={<Add />}
          data-testid="wallet-recharge-action"
          disabled={isDemo}
          onClick={() => void openRecharge(navigator, { onCredited: onRefresh })}
        >
          {tr('Recarregar')}
        </Button>
      )}
      <Segments
        label={tr('Minha carteira')}
        options={[
          ['gifts', tr('Presentes')],
          ['history', tr('Histórico')],
        ]}
        current={tab}
        testId="wallet-tabs"
        onChoose={setTab}
      />
      {tab === 'gifts' ? (
        <OwnedGifts overview={overview} onRefresh={onRefresh} />
      ) : (
        <WalletHistory movements={wallet.movements} />
      )}
    </div>
  );
}

/** The recharge panel beside the balance, on wide screens. */
function RechargeBeside({ controller, onCredited }: { controller: RechargeController; onCredited: () => void }) {
  // Runs the recharge polling only while the panel is on the page. The sheet calls the same hook
  // for itself, so both places follow an open order.
  useRechargePolling();
  return (
    <aside className={styles.beside}>
      <RechargePanel controller={controller} onCredited={onCredited} />
    </aside>
  );
}
