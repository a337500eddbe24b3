/*
 * Renders one statement entry as a pressable row: icon, label, time with status, and signed
 * amount. The row holds no state; pressing it hands the entry back through `onOpen`. Currency and
 * status also go into data attributes.
 */
import AttachMoney from '@mui/icons-material/AttachMoneyRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import Star from '@mui/icons-material/StarRounded';
import { memo } from 'react';
import { lookUp } from '../../data/look_up.ts';
import { dateAndTime } from '../../i18n/format.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { statementAmount } from '../../widgets/money.ts';
import type { StatementEntry } from './statement.ts';
import styles from './statement_screen.module.css';

const icons: Record<string, typeof Star> = { diamonds: Diamond, orvik: Star };

/** Source texts. */
const statuses: Record<string, string> = {
  completed: 'Concluído',
  credited: 'Creditado',
  pending: 'Pendente',
  reviewing: 'Em análise',
  paid: 'Quitado',
  rejected: 'Recusado',
  declined: 'Recusado',
  expired: 'Expirado',
};

interface StatementRowProps {
  entry: StatementEntry;
  /**
   * Has to be the same function from render to render, or `memo` can't skip unchanged rows.
   */
  onOpen: (entry: StatementEntry) => void;
}

/** Memoized, because a statement can have a thousand rows. */
export const StatementRow = memo(function StatementRow({ entry, onOpen }: StatementRowProps) {
  // The result isn't needed, as the texts come from the plain `tr`. The hook ties the row to the
  // language, which its props don't reveal.
  useTr();
  const Icon = lookUp(icons, entry.currency) ?? AttachMoney;
  return (
    <PressArea className={styles.entry} onClick={() => onOpen(entry)}>
      <span className={styles.icon} data-currency={entry.currency}>
        <Icon />
      </span>
      <span className={styles.texts}>
        <bdi className={styles.label}>{entry.label}</bdi>
        <span className={styles.when}>{whenAndStatus(entry)}</span>
      </span>
      <span className={styles.amount} data-status={entry.status}>
        <bdi>{statementAmount(entry.amount, entry.currency, { signed: true })}</bdi>
      </span>
    </PressArea>
  );
});

/**
 * A status without a source text is shown as it came. "reviewing" gives "07/01/2026 09:05 • Em
 * análise".
 */
export function whenAndStatus({ at, status }: StatementEntry): string {
  return `${dateAndTime(at)} • ${tr(lookUp(statuses, status) ?? status)}`;
}
