import Diamond from '@mui/icons-material/DiamondRounded';
import { type CSSProperties, type ReactNode, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useWideEnough } from '../../toolkit/use_wide_enough.ts';
import { OrvikCoinMark } from '../../widgets/coin_mark.tsx';
import styles from './balance_cards.module.css';
import { unitLabel, type WalletResponse } from './wallet_response.ts';

interface BalanceCardsProps {
  balances: WalletResponse['balances'];
  /** In the public demo, earnings can't be paid out. */
  isDemo: boolean;
}

export function BalanceCards({ balances, isDemo }: BalanceCardsProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const place = useRef<HTMLDivElement>(null);
  const hasRoom = useWideEnough(place, 280);
  const diamonds = unitLabel('diamonds', balances.diamonds);
  const coins = unitLabel('coins', balances.coins);
  return (
    <div
      ref={place}
      className={styles.balances}
      data-testid="wallet-balances"
      data-stacked={!hasRoom || hasLargeText() || undefined}
      style={{ '--letters': Math.max(diamonds.length, coins.length) } as CSSProperties}
    >
      <div className={styles.card} data-unit="diamonds" data-testid="wallet-diamonds-card">
        <BalanceText
          testId="wallet-diamonds-balance"
          mark={<Diamond className={styles.diamond} />}
          title={tr('Diamantes')}
          value={diamonds}
          caption={tr('Para presentear')}
        />
      </div>
      <PressArea
        className={styles.card}
        data-unit="coins"
        data-testid="wallet-coins-card"
        disabled={isDemo}
        onClick={() => void navigator.open('/saques')}
      >
        <BalanceText
          testId="wallet-coins-balance"
          mark={<OrvikCoinMark size={19} />}
          title="OrvikCoin"
          value={coins}
          // A no-break space, so that the arrow doesn't wrap alone.
          caption={tr('Abrir ganhos e saques ›').replace(' ›', '\u00a0›')}
        />
      </PressArea>
    </div>
  );
}

interface BalanceTextProps {
  testId: string;
  mark: ReactNode;
  title: string;
  value: string;
  caption: string;
}

function BalanceText({ testId, mark, title, value, caption }: BalanceTextProps) {
  return (
    <>
      <span className={styles.unit}>
        {mark}
        {title}
      </span>
      <span className={styles.value} data-testid={testId}>
        {value}
      </span>
      <span className={styles.caption}>{caption}</span>
    </>
  );
}

/** Large numbers in a large font need the full width. */
function hasLargeText(): boolean {
  return Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16 > 1.3;
}
