import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { PaintedCanvas } from '../../toolkit/painting.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { closedChest, openChest } from './chest_artwork.ts';
import styles from './chest_button.module.css';
import { chestCountdown, chestPhase, type SpecialChest } from './special_chest.ts';
import type { SpecialGiftController } from './special_gift_controller.ts';

interface ChestButtonProps {
  special: SpecialGiftController;
  onOpen: (chest: SpecialChest) => void;
}

/** The chest of this live with its countdown. Hidden once the user has opened it. */
export function ChestButton({ special, onOpen }: ChestButtonProps) {
  const tr = useTr();
  const chest = useSelect(special, (special) => special.visibleChest, sameShallow);
  const isDone = useSelect(special, (special) => chest && special.claimOf(chest.id)?.state === 'answered');
  const { phase, countdown } = useSelect(
    special,
    ({ now = 0 }) => (chest ? { phase: chestPhase(chest, now), countdown: chestCountdown(chest, now) } : {}),
    sameShallow,
  );
  if (!chest || isDone) return null;
  const isOpen = phase === 'open';
  const label = isOpen ? tr('Abrir') : phase === 'opening' ? '…' : countdown;
  return (
    <PressArea
      className={styles.chest}
      data-open={isOpen || undefined}
      title={tr('Baú especial')}
      aria-label={`${tr('Baú especial')}, ${label}`}
      onClick={() => onOpen(chest)}
    >
      <PaintedCanvas painter={isOpen ? openChest : closedChest} width={30} height={30} />
      <span className={styles.label}>{label}</span>
    </PressArea>
  );
}
