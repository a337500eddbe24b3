import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import { GiftIcon } from '../../gifts/gift_icon.tsx';
import type { GiftInventoryItem } from '../../gifts/owned_gifts.ts';
import { useTr } from '../../i18n/locale.ts';
import { useApi } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { LineProgress } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './wallet_list.module.css';
import type { WalletOverview } from './wallet_overview.ts';

/** The gifts that the user owns and can send for free. */
export function OwnedGifts({ overview, onRefresh }: { overview: WalletOverview; onRefresh: () => void }) {
  const tr = useTr();
  const gifts = useSelect(overview, (overview) => overview.gifts);
  const failed = useSelect(overview, (overview) => overview.giftsFailed);
  return (
    <div className={styles.surface}>
      {failed ? (
        <div className={styles.failure}>
          <p>{tr('Não foi possível consultar seus presentes.')}</p>
          <Button onClick={onRefresh}>{tr('Tentar consultar presentes novamente')}</Button>
        </div>
      ) : gifts === undefined ? (
        <LineProgress aria-label={tr('Carregando')} />
      ) : gifts.length === 0 ? (
        <p className={styles.empty}>
          <CardGiftcard />
          {tr('Nenhum presente disponível na carteira.')}
        </p>
      ) : (
        <ul className={styles.list}>
          {gifts.map((item) => (
            <li key={item.gift.id} className={styles.row}>
              <OwnedGift item={item} pictureSize={36} />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

interface OwnedGiftProps {
  item: GiftInventoryItem;
  /** Width and height in pixels. */
  pictureSize: number;
}

export function OwnedGift({ item: { gift, quantity, enabled }, pictureSize }: OwnedGiftProps) {
  const tr = useTr();
  const api = useApi();
  return (
    <div className={styles.gift}>
      <GiftIcon gift={gift} api={api} size={pictureSize} />
      <div className={styles.giftText}>
        <div className={styles.giftName} dir="auto">
          {gift.name}
        </div>
        {!enabled && <div className={styles.detail}>{tr('Temporariamente indisponível')}</div>}
      </div>
      <span className={styles.quantity}>{tr('× {0}', [quantity])}</span>
    </div>
  );
}
