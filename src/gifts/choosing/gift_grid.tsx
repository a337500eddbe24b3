import { memo, useEffect, useRef } from 'react';
import type { OrvikApi } from '../../data/api.ts';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { scrollBehavior } from '../../toolkit/media_queries.ts';
import { PaintedCanvas } from '../../toolkit/painting.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { diamondWorth } from '../../widgets/money.ts';
import { closedChest } from '../chests/chest_artwork.ts';
import { DiamondAmount } from '../diamond_amount.tsx';
import { GiftArtwork } from '../gift_artwork.tsx';
import type { LiveGift } from '../live_gift.ts';
import type { GiftChoice } from './gift_choice.ts';
import styles from './gift_grid.module.css';

/** The available gifts, each with its price or the number that the user owns. */
export function GiftGrid({ choice }: { choice: GiftChoice }) {
  const tr = useTr();
  const gifts = useSelect(choice, (choice) => choice.shown, sameShallow);
  const chosenId = useSelect(choice, (choice) => choice.gift?.id);
  const isLocked = useSelect(choice, (choice) => choice.isLocked);
  const isOwned = useSelect(choice, (choice) => choice.source === 'inventory');
  const isLoading = useSelect(choice, (choice) => choice.source === 'inventory' && choice.inventoryState === 'loading');
  // A stable function, so that a tap renders two tiles instead of all.
  const choose = useRef((gift: LiveGift) => choice.chooseGift(gift)).current;
  if (gifts.length === 0) {
    return <p className={styles.nothing}>{isLoading ? tr('Carregando…') : tr('Nenhum presente disponível agora.')}</p>;
  }
  return (
    <ul className={styles.grid} inert={isLocked} data-locked={isLocked || undefined}>
      {gifts.map((gift) => (
        <GiftTile
          key={gift.id}
          gift={gift}
          api={choice.api}
          owned={isOwned ? choice.ownedQuantity(gift.id) : undefined}
          isChosen={gift.id === chosenId}
          onChoose={choose}
        />
      ))}
    </ul>
  );
}

interface GiftTileProps {
  gift: LiveGift;
  api: OrvikApi;
  /** How many the user owns. Undefined for gifts that cost diamonds. */
  owned: number | undefined;
  isChosen: boolean;
  onChoose: (gift: LiveGift) => void;
}

const GiftTile = memo(function GiftTile({ gift, api, owned, isChosen, onChoose }: GiftTileProps) {
  const tr = useTr();
  const tile = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    const { current } = tile;
    const grid = current?.closest('ul');
    if (!isChosen || !current || !grid) return;
    // Scroll the chosen gift back into view when notes about it appear below the grid.
    const observer = new ResizeObserver(() => current.scrollIntoView({ block: 'nearest', behavior: scrollBehavior() }));
    observer.observe(grid);
    // On small screens the parent scrolls instead of the grid.
    if (grid.parentElement) observer.observe(grid.parentElement);
    return () => observer.disconnect();
  }, [isChosen]);
  const worth =
    owned === undefined ? diamondWorth(gift.diamonds) : tr(owned === 1 ? '{0} disponível' : '{0} disponíveis', [owned]);
  return (
    <li>
      <PressArea
        ref={tile}
        className={styles.tile}
        aria-pressed={isChosen}
        aria-label={`${gift.name}, ${worth}`}
        onClick={() => onChoose(gift)}
      >
        <span className={styles.picture}>
          <GiftArtwork gift={gift} api={api} />
          {gift.isSpecial && (
            <span className={styles.chest} title={tr('Baú especial')}>
              <PaintedCanvas painter={closedChest} width={25} height={25} />
            </span>
          )}
        </span>
        <bdi className={styles.name}>{gift.name}</bdi>{' '}
        <span className={styles.worth}>
          {owned === undefined ? <DiamondAmount amount={gift.diamonds} /> : `×${owned}`}
        </span>
      </PressArea>
    </li>
  );
});
