/*
 * Draws a short row of gifts whose contents come live from the room's controller, so it redraws
 * when the catalog, the hosting role or the gift count changes. Viewers read an invitation to
 * give, while a host reads how many gifts the live has received. Until the catalog has gifts, a
 * diamond icon fills the place of the row.
 */
import Diamond from '@mui/icons-material/DiamondRounded';
import { DiamondAmount } from '../../gifts/diamond_amount.tsx';
import { GiftArtwork } from '../../gifts/gift_artwork.tsx';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { sameShallow, useSelect } from '../../toolkit/use_select.ts';
import { diamondWorth } from '../../widgets/money.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import styles from './gift_shelf.module.css';

const shownGifts = 4;

/** The first gifts of the catalog, below the picture of the wide layout. A tap opens the picker with that gift. */
export function GiftShelf({ page }: { page: RoomPage }) {
  const tr = useTr();
  const { controller, actions } = page;
  // The slice is a new array on every call, so the selection is compared by its elements. By
  // identity it would look changed each time.
  const gifts = useSelect(controller, ({ giftCatalog }) => giftCatalog.gifts.slice(0, shownGifts), sameShallow);
  const isHost = useSelect(controller, (controller) => controller.isHosting);
  // Before the room is there, the count is 0, which takes the plural text; only exactly 1 takes
  // the singular.
  const received = useSelect(controller, (controller) => controller.room?.giftCount ?? 0);
  const receivedText = received === 1 ? tr('1 presente nesta live') : tr('{0} presentes nesta live', [received]);
  return (
    <section className={styles.shelf}>
      <div className={styles.texts}>
        <h2>{isHost ? tr('Cada apoio faz\no momento brilhar.') : tr('Faça o momento\nvaler mais.')}</h2>
        <p>{isHost ? receivedText : tr('Envie um presente')}</p>
      </div>
      {gifts.length === 0 && <Diamond className={styles.none} />}
      {gifts.map((gift) => (
        <PressArea
          key={gift.id}
          className={styles.gift}
          aria-label={`${gift.name}, ${diamondWorth(gift.diamonds)}`}
          onClick={() => actions.openGifts(gift.id)}
        >
          <span className={styles.picture}>
            <GiftArtwork gift={gift} api={controller.api} />
          </span>
          <bdi>{gift.name}</bdi> <DiamondAmount amount={gift.diamonds} />
        </PressArea>
      ))}
    </section>
  );
}
