/*
 * Shows one diamond package as a pressable card that keeps no state of its own: the caller decides
 * through `selected` and `onTap` what is marked and whether it can be pressed. The amounts arrive
 * as decimal text and are formatted once, then used twice. A hidden sentence carries them to
 * screen readers, while the visible parts are `aria-hidden`, so nothing is announced twice.
 */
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
  /** For tests. */
  id: string;
  /** Decimal text, as the back-end sends it. */
  baseDiamonds: string;
  /**
   * With "0", the strip above the total stays in the layout but is empty.
   */
  bonusDiamonds: string;
  totalDiamonds: string;
  priceLabel: string;
  selected: boolean;
  /** Undefined while no package can be chosen. */
  onTap?: () => void;
}

/** One package: the number of diamonds, the bonus included in it, and the price. */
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
  // Joined with ". ", a package of 300 + 15 starts as "Diamantes: 300. Total a receber: 315
  // Diamantes. Bônus incluído: 15." The panel's tests find cards by this text, so its order
  // matters.
  const spoken = [
    `${tr('Diamantes')}: ${base}`,
    `${tr('Total a receber')}: ${tr('{0} Diamantes', [total])}`,
    `${tr('Bônus incluído')}: ${bonus}`,
    `${tr('Valor de referência')}: ${priceLabel}`,
  ];
  // Capitalized because JSX would take a lowercase name for an HTML element.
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

/** A single line that shrinks instead of being cut off. */
function Fitted({ className, text }: { className?: string; text: string }) {
  // The stylesheet gets the character count, separators included: "300 + 15" counts as 8.
  // `CSSProperties` has no custom properties, hence the cast.
  return (
    <span className={className} style={{ '--letters': text.length } as CSSProperties}>
      {text}
    </span>
  );
}
