import type { GiftInventoryItem } from '../gifts/owned_gifts.ts';
import { useTr } from '../i18n/locale.ts';
import { Button } from '../toolkit/button.tsx';
import { OwnedGift } from '../wallet/overview/wallet_gifts.tsx';
import { LoadingSpinner } from '../widgets/list_parts.tsx';
import styles from './profile_gift_inventory.module.css';

interface ProfileGiftInventoryProps {
  /** `undefined` while loading. */
  gifts: readonly GiftInventoryItem[] | 'failed' | undefined;
  onOpenWallet: () => void;
}

/** The gifts that the user owns and can send without paying. */
export function ProfileGiftInventory({ gifts, onOpenWallet }: ProfileGiftInventoryProps) {
  const tr = useTr();
  if (gifts === undefined) {
    return (
      <div className={styles.middle}>
        <LoadingSpinner />
      </div>
    );
  }
  if (gifts === 'failed') {
    return (
      <div className={styles.middle}>
        <Button onClick={onOpenWallet}>{tr('Não foi possível consultar seus presentes.')}</Button>
      </div>
    );
  }
  return (
    <div className={styles.gifts}>
      <p>
        {tr(
          'Envie os presentes recebidos sem gastar seu saldo de diamantes. O presente mantém o mesmo valor do comprado. Nas lives, conta também para o ranking e o PK.',
        )}
      </p>
      {gifts.length === 0 && <p className={styles.none}>{tr('Nenhum presente disponível na carteira.')}</p>}
      <ul>
        {gifts.map((item) => (
          <li key={item.gift.id}>
            <OwnedGift item={item} pictureSize={42} />
          </li>
        ))}
      </ul>
      <Button onClick={onOpenWallet}>{tr('Ver carteira')}</Button>
    </div>
  );
}
