/*
 * Shows one shop item as a card and starts its purchase or its wearing. The shop object holds the
 * state shared by the cards: what is under way, and which item failed last. Each card picks out
 * the part that concerns its own item. Buying goes through a confirmation that checks the funds
 * first, and only then to `shop.purchase`; wearing goes straight to `shop.equip`. Results aren't
 * returned to the card but arrive through the shop's state.
 */
import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import CardGiftcard from '@mui/icons-material/CardGiftcardRounded';
import Diamond from '@mui/icons-material/DiamondRounded';
import PersonOutline from '@mui/icons-material/PersonOutlineRounded';
import { useRef } from 'react';
import { localizedInteger, mediumDate } from '../i18n/format.ts';
import { tr, useTr } from '../i18n/locale.ts';
import { useApi, useSession } from '../scopes.tsx';
import { ShopChatBubble } from '../svip/chat_bubble.tsx';
import { Button } from '../toolkit/button.tsx';
import { type PageNavigator, useNavigator } from '../toolkit/navigator.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { useWideEnough } from '../toolkit/use_wide_enough.ts';
import { OutcomeNotice } from '../widgets/cards_and_notices.tsx';
import { diamondCount } from '../widgets/money.ts';
import styles from './bubble_or_entrance_card.module.css';
import { confirmPurchase } from './confirm_purchase.tsx';
import type { CosmeticItem, CosmeticKind, CosmeticShop } from './cosmetic_shop.ts';
import { cosmeticName } from './entrance_names.ts';
import { Funds } from './funds.ts';

interface CosmeticCardProps {
  shop: CosmeticShop;
  kind: CosmeticKind;
  item: CosmeticItem;
  /** Whether there is a button to buy it. */
  isSold: boolean;
}

/** Source texts. */
const words = {
  bubbles: { buy: 'Comprar balão', wear: 'Usar balão', takeOff: 'Remover balão' },
  entries: { buy: 'Comprar entrada', wear: 'Usar entrada', takeOff: 'Remover entrada' },
} as const;

/** Previews a bubble or entrance, with its price and the buttons to buy and wear it. */
export function CosmeticCard({ shop, kind, item, isSold }: CosmeticCardProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const session = useSession();
  // True for the whole shop, so an action on one item disables the buttons on the other cards as
  // well.
  const busy = useSelect(shop, ({ busy }) => busy);
  // Undefined unless the action concerns this item, so only its own card shows progress, and only
  // on the button that was pressed.
  const underWay = useSelect(shop, ({ underWay }) => (underWay?.id === item.id ? underWay.action : undefined));
  // Compared by id, so that a failure appears on the card it belongs to.
  const failure = useSelect(shop, ({ failure, failedId }) => (failedId === item.id ? failure : undefined));
  const { id, owned, equipped, expiresAt, price, permanent } = item;
  const isFree = price === 0n;
  // Nothing is left to buy: the item is owned and either never ends or costs nothing. The button
  // then reads 'Resgatado' and is disabled. An owned item for 4800 diamonds and 30 days isn't
  // settled, so it offers 'Renovar'.
  const isSettled = owned && (permanent || isFree);
  // The funds are created on each click with this item's price. A cancelled dialog or a detour to
  // the recharge panel gives false, and nothing is bought.
  const buy = async () => {
    if (await confirmCosmetic(navigator, new Funds(session, price), kind, item)) void shop.purchase(item);
  };
  return (
    <article className={styles.card} aria-label={cosmeticName(item)}>
      <div className={styles.parts}>
        <div className={styles.preview} data-testid={`bubble-preview-${id}`}>
          {kind === 'bubbles' ? <BubblePreview id={id} /> : <EntrancePreview key={item.imageUrl} url={item.imageUrl} />}
        </div>
        <div className={styles.details} data-testid={`bubble-details-${id}`}>
          <h3>{cosmeticName(item)}</h3>
          <p className={styles.price}>{priceOf(item)}</p>
          <p className={styles.duration}>{durationOf(item)}</p>
          {owned && expiresAt !== undefined && (
            <p className={styles.end}>{tr('Disponível até {0}', [mediumDate(new Date(expiresAt))])}</p>
          )}
          <div className={styles.actions}>
            {isSold && (
              <Button
                variant="contained"
                startIcon={isFree ? <CardGiftcard /> : <Diamond />}
                busy={underWay === 'purchase'}
                disabled={busy || isSettled}
                onClick={() => void buy()}
              >
                {tr(isSettled ? 'Resgatado' : isFree ? 'Resgatar' : owned ? 'Renovar' : 'Comprar')}
              </Button>
            )}
            {owned && (
              <Button
                variant="outlined"
                busy={underWay === 'equip'}
                disabled={busy}
                onClick={() => void shop.equip(item)}
              >
                {tr(equipped ? words[kind].takeOff : words[kind].wear)}
              </Button>
            )}
          </div>
          {failure && (
            <div className={styles.failure}>
              <OutcomeNotice text={failure.message} error />
            </div>
          )}
        </div>
      </div>
    </article>
  );
}

function BubblePreview({ id }: { id: string }) {
  const tr = useTr();
  const room = useRef<HTMLDivElement>(null);
  // Depends on the room inside the card rather than on the window, because cards can be narrow on
  // a wide screen. The bubble and the avatar both get the result, so they shrink together.
  const compact = !useWideEnough(room, 350);
  return (
    <div ref={room} className={styles.message}>
      <ShopChatBubble
        decoration={{}}
        bubbleId={id}
        name={tr('Você')}
        text={tr('Olá! Que bom estar aqui.')}
        avatar={
          <span className={styles.avatar} data-compact={compact || undefined}>
            <PersonOutline />
          </span>
        }
        compact={compact}
        animate
      />
    </div>
  );
}

/**
 * CosmeticCard uses the image URL as the key, so a changed URL mounts a new preview instead of
 * reusing the state of the old picture. Without a URL, the placeholder is shown.
 */
function EntrancePreview({ url }: { url: string | undefined }) {
  const api = useApi();
  return (
    <Picture
      className={styles.entrance}
      src={url && api.mediaUrl(url)}
      placeholder={<AutoAwesome className={styles.noPicture} />}
    />
  );
}

/**
 * The text is built in a callback that the dialog calls whenever it renders, so it follows a
 * change of language while open. The callback runs outside a component of its own, hence the plain
 * `tr` instead of the hook.
 */
function confirmCosmetic(navigator: PageNavigator, funds: Funds, kind: CosmeticKind, item: CosmeticItem) {
  const { price, owned, durationDays } = item;
  const isFree = price === 0n;
  return confirmPurchase(navigator, funds, () => {
    const lines = [`${cosmeticName(item)}\n\n${priceOf(item)}\n${durationOf(item)}`];
    // Only renewing a paid item with a limited duration adds days to what is left. With a
    // `durationDays` of 30, the text says that 30 days will be added.
    if (owned && !isFree && durationDays !== undefined) {
      const days = localizedInteger(String(durationDays));
      lines.push(tr('Os {0} dias serão somados à validade atual. Não há renovação automática.', [days]));
    }
    return { title: tr(isFree ? 'Resgatar' : words[kind].buy), text: lines.join('\n\n') };
  });
}

/**
 * Prices are bigints: `price === 0` would be false even for a free item, so the comparison needs
 * `0n`.
 */
const priceOf = ({ price }: CosmeticItem) => (price === 0n ? tr('Grátis') : diamondCount(price));

/**
 * A missing duration means that the item doesn't expire. Otherwise 1 gives '1 dia de uso' and 30
 * gives '30 dias de uso'.
 */
const durationOf = ({ durationDays }: CosmeticItem) =>
  durationDays === undefined
    ? tr('Permanente')
    : tr(durationDays === 1 ? '{0} dia de uso' : '{0} dias de uso', [localizedInteger(String(durationDays))]);
