import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import Diamond from '@mui/icons-material/DiamondOutlined';
import type { CSSProperties } from 'react';
import { jsonAmount } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { VisuallyHidden } from '../../toolkit/visually_hidden.tsx';
import { diamondLabel } from '../../widgets/money.ts';
import styles from './recharge_package_card.module.css';

interface RechargePackageCardProps {
  /** By which tests find the card. */
  id: string;
  /** Amounts as the back-end sends them: decimal text. */
  baseDiamonds: string;
  bonusDiamonds: string;
  totalDiamonds: string;
  priceLabel: string;
  selected: boolean;
  /** Absent while nothing can be chosen. */
  onTap?: () => void;
}

/** One package of diamonds: how many one gets, how many of them are a present, and what they cost. */
export function RechargePackageCard({
  id,
  baseDiamonds,
  bonusDiamonds,
  totalDiamonds,
  priceLabel,
  selected,
  onTap,
}: RechargePackageCardProps) {
  const tr = useTr();
  const [base, bonus, total] = [baseDiamonds, bonusDiamonds, totalDiamonds].map((amount) =>
    diamondLabel(jsonAmount(amount)),
  ) as [string, string, string];
  const spoken = [
    `${tr('Diamantes')}: ${base}`,
    `${tr('Total a receber')}: ${total} ${tr('Diamantes')}`,
    `${tr('Bônus incluído')}: ${bonus}`,
    `${tr('Valor de referência')}: ${priceLabel}`,
  ];
  const Mark = selected ? CheckCircle : Diamond;
  return (
    <PressArea
      className={styles.card}
      aria-pressed={selected}
      disabled={!onTap}
      data-testid={`recharge-package-${id}`}
      onClick={onTap}
    >
      <VisuallyHidden>{spoken.join('. ')}.</VisuallyHidden>
      <span className={styles.strip} aria-hidden>
        {jsonAmount(bonusDiamonds) > 0n && <Fitted className={styles.bonus} text={`${base} + ${bonus}`} />}
      </span>
      <span className={styles.total} aria-hidden>
        <Mark />
        <Fitted className={styles.number} text={total} />
      </span>
      <span className={styles.price} aria-hidden>
        <bdi>{priceLabel}</bdi>
      </span>
    </PressArea>
  );
}

/** One line that gets smaller before it would be cut off. */
function Fitted({ className, text }: { className?: string; text: string }) {
  return (
    <span className={className} style={{ '--letters': text.length } as CSSProperties}>
      {text}
    </span>
  );
}
