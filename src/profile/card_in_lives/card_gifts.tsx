/*
 * Draws the gift collection of the card: the switch between sent and received gifts, the grid of
 * tiles, and what follows the grid. The parts select what they need from the shared controller,
 * which holds the gifts, the direction and the loading state. A tap on the other direction first
 * lets `GiftSpace` hold the height of the list and then asks the controller for the other
 * collection. When loading ends, and on later scrolling, `release` gives back the height that is
 * no longer needed.
 */
import Gift from '@mui/icons-material/CardGiftcardRounded';
import ExpandMore from '@mui/icons-material/ExpandMoreRounded';
import Lock from '@mui/icons-material/LockRounded';
import { memo, type RefObject, useEffect, useRef } from 'react';
import type { OrvikApi } from '../../data/api.ts';
import { localizedInteger } from '../../i18n/format.ts';
import { useTr } from '../../i18n/locale.ts';
import { Retranslated } from '../../i18n/retranslated.tsx';
import { Button, PressArea } from '../../toolkit/button.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './card_gifts.module.css';
import { GiftSpace } from './gift_space.ts';
import type { GiftDirection, LiveProfileCardController } from './live_profile_card_controller.ts';
import type { CollectedGift } from './profile_card.ts';

/**
 * `scroller` belongs to the parent and must be attached to an element by the time the effects of
 * `CardGifts` run.
 */
interface CardGiftsProps {
  controller: LiveProfileCardController;
  scroller: RefObject<HTMLElement | null>;
}

/** All gifts of the catalog. Those that the user has sent or received are in colour, the others are locked. */
export function CardGifts({ controller, scroller }: CardGiftsProps) {
  const tr = useTr();
  const area = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const space = useRef<GiftSpace>(undefined);
  // Refs are filled before effects run, so the three elements exist here. This effect must stay
  // above the one that calls `release`: React runs a component's effects in their order, and that
  // one expects `space.current` to be set. The listener is passive because it never cancels the
  // scrolling.
  useEffect(() => {
    const places = { scroller: scroller.current!, area: area.current!, content: content.current! };
    const kept = new GiftSpace(controller, places);
    space.current = kept;
    const release = () => kept.release();
    places.scroller.addEventListener('scroll', release, { passive: true });
    return () => places.scroller.removeEventListener('scroll', release);
  }, [controller, scroller]);
  // Selected only to run the effect below again when loading starts or ends. While gifts are
  // loading, `release` returns early, so the run at the start changes nothing.
  const loading = useSelect(controller, ({ giftsLoading }) => giftsLoading);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when loading has ended and the gifts are rendered
  useEffect(() => space.current!.release(), [loading]);

  // A tap on the current direction does nothing, so the gifts aren't loaded again. `keep` must
  // come before `selectDirection`, because it measures the list while the old gifts are still
  // rendered. If the list is 900 pixels high, the area keeps at least 900 pixels while the shorter
  // new list arrives.
  const choose = (direction: GiftDirection) => {
    if (direction === controller.direction || !controller.active) return;
    space.current!.keep();
    void controller.selectDirection(direction);
  };
  return (
    <section className={styles.gifts}>
      <h3 className={styles.title}>
        <Gift />
        {tr('Presentes')}
      </h3>
      <Directions controller={controller} onChoose={choose} />
      <div ref={area}>
        <div ref={content}>
          <Collection controller={controller} />
          <Ending controller={controller} />
        </div>
      </div>
    </section>
  );
}

function Directions(props: { controller: LiveProfileCardController; onChoose: (direction: GiftDirection) => void }) {
  const { controller, onChoose } = props;
  const tr = useTr();
  const current = useSelect(controller, ({ direction }) => direction);
  // The order of the keys is the order of the buttons, and the keys are the values that the
  // controller expects as a direction.
  const directions = { sent: tr('Enviados'), received: tr('Recebidos') };
  return (
    <fieldset className={styles.directions} aria-label={tr('Presentes')}>
      {(Object.keys(directions) as GiftDirection[]).map((direction) => (
        <PressArea
          key={direction}
          className={styles.direction}
          data-testid={`profile-card-${direction}`}
          aria-pressed={direction === current}
          onClick={() => onChoose(direction)}
        >
          {directions[direction]}
        </PressArea>
      ))}
    </fieldset>
  );
}

function Collection({ controller }: { controller: LiveProfileCardController }) {
  const tr = useTr();
  // The gift's ID is the key of its tile, so the list must not hold the same ID twice.
  const gifts = useSelect(controller, ({ gifts }) => gifts);
  const direction = useSelect(controller, ({ direction }) => direction);
  return (
    <>
      <p className={styles.hint}>
        {direction === 'sent'
          ? tr('Cada presente enviado ganha cor na sua coleção.')
          : tr('Cada presente recebido ganha cor na sua coleção.')}
      </p>
      <ul className={styles.grid}>
        {gifts.map((gift) => (
          <GiftTile key={gift.id} gift={gift} api={controller.api} />
        ))}
      </ul>
    </>
  );
}

/**
 * `memo` skips tiles whose `gift` object and `api` are the same as before, which matters when a
 * further page makes the list longer.
 */
const GiftTile = memo(function GiftTile({ gift, api }: { gift: CollectedGift; api: OrvikApi }) {
  const tr = useTr();
  const { name, count } = gift;
  // The count is a bigint. Zero and negative counts are both locked, so -1n shows the lock and not
  // "× -1".
  const locked = count <= 0n;
  // The count is formatted from its text, because a conversion to a number would lose digits above
  // 2^53.
  const amount = localizedInteger(String(count));
  const state = locked ? tr('Ainda não desbloqueado') : amount;
  // Screen readers get name and state from one hidden text; the visible parts are `aria-hidden` so
  // that they aren't read twice. `|| undefined` leaves out the attribute of unlocked gifts, where
  // `false` would be written as "false".
  return (
    <li className={styles.gift} data-locked={locked || undefined} title={`${name} · ${state}`}>
      <span className={styles.spoken}>{`${name}, ${state}`}</span>
      <GiftPicture gift={gift} api={api} />
      <span className={styles.name} aria-hidden>
        {tr(name)}
      </span>
      <span className={styles.count} aria-hidden>
        {locked ? <Lock /> : `× ${amount}`}
      </span>
    </li>
  );
});

/**
 * The symbol is used only if the gift has no thumbnail URL. With a URL, the placeholder of
 * `Picture` is the gift icon.
 */
function GiftPicture({ gift: { thumbnailUrl, symbol }, api }: { gift: CollectedGift; api: OrvikApi }) {
  return (
    <span className={styles.picture} aria-hidden>
      {thumbnailUrl === undefined ? (
        symbol
      ) : (
        <Picture src={api.mediaUrl(thumbnailUrl)} width={50} height={50} decoding="async" placeholder={<Gift />} />
      )}
    </span>
  );
}

/** Shown below the gifts: a button for more, the error, or a note that there are none. */
function Ending({ controller }: { controller: LiveProfileCardController }) {
  // The order of the checks matters. Loading hides an earlier error, and an error comes before the
  // note about an empty catalog, so a failed first request doesn't claim that there are no gifts.
  const tr = useTr();
  const loading = useSelect(controller, ({ giftsLoading }) => giftsLoading);
  const error = useSelect(controller, ({ giftsError }) => giftsError);
  const hasMore = useSelect(controller, ({ giftsHasMore }) => giftsHasMore);
  const isEmpty = useSelect(controller, ({ gifts }) => gifts.length === 0);
  // Used by both buttons: a retry after an error is the same call as the one for more gifts.
  const load = () => void controller.loadGifts();
  if (loading) {
    return (
      <div className={styles.loading}>
        <Spinner size={22} aria-label={tr('Presentes')} />
      </div>
    );
  }
  if (error !== undefined) {
    return (
      <div className={styles.trouble}>
        <p role="alert">
          <Retranslated text={error} />
        </p>
        <Button onClick={load}>{tr('Tentar novamente')}</Button>
      </div>
    );
  }
  // An empty list with `giftsHasMore` set isn't the end: it still gets the button for more.
  if (isEmpty && !hasMore) return <p className={styles.nothing}>{tr('Nenhum presente disponível no catálogo.')}</p>;
  if (!hasMore) return null;
  return (
    <div className={styles.more}>
      <Button startIcon={<ExpandMore />} onClick={load}>
        {tr('Ver mais presentes')}
      </Button>
    </div>
  );
}
