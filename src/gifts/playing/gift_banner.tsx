import { useTr } from '../../i18n/locale.ts';
import { LiveAvatar } from '../../people/live_avatar.tsx';
import { diamondLabel } from '../../widgets/money.ts';
import { GiftIcon } from '../gift_icon.tsx';
import styles from './gift_banner.module.css';
import type { GiftShow, ShownGift } from './gift_show.ts';
import { compactGiftQuantity, giftQuantity } from './shown_quantity.ts';

/** Names the sender, the gift and its quantity. */
export function GiftBanner({ show, shown: { message, gift } }: { show: GiftShow; shown: ShownGift }) {
  const tr = useTr();
  const { api } = show.place;
  const { user } = message;
  const quantity = giftQuantity(message);
  return (
    <div
      className={styles.banner}
      role="img"
      aria-label={tr('{0} enviou {1} ×{2}', [user.name, gift.name, diamondLabel(quantity)])}
    >
      <LiveAvatar api={api} person={user} size={38} animate />
      <span className={styles.texts}>
        <bdi className={styles.name}>{user.name}</bdi>
        <span>{tr('enviou {0}', [gift.name])}</span>
      </span>
      <GiftIcon gift={gift} api={api} size={36} />
      <span className={styles.quantity}>×{compactGiftQuantity(quantity)}</span>
    </div>
  );
}
