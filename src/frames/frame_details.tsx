/*
 * Shows one frame in a bottom sheet and offers the actions that its state allows. The sheet
 * follows the FrameCollection it is given: buttons call its act method, and the changed frame,
 * busy state and error come back through useSelect. Paid and free shop frames go through a
 * confirmation first, while wearing a frame or claiming an achievement starts at once.
 */
import CheckCircle from '@mui/icons-material/CheckCircleRounded';
import Close from '@mui/icons-material/CloseRounded';
import { lookUp } from '../data/look_up.ts';
import { localizedInteger, shortDate } from '../i18n/format.ts';
import { tr, useTr } from '../i18n/locale.ts';
import type { AvatarFrame } from '../people/avatar_frame.ts';
import { FramedAvatar } from '../people/framed_avatar.tsx';
import { RankingGem } from '../rankings/medals_and_crowns.tsx';
import { useApi, useSession } from '../scopes.tsx';
import { SessionOnly } from '../session/session_only.tsx';
import { Funds } from '../shop/funds.ts';
import { Button } from '../toolkit/button.tsx';
import { type PageNavigator, useNavigator } from '../toolkit/navigator.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { InfoNotice } from '../widgets/cards_and_notices.tsx';
import { showOrvikModalBottomSheet } from '../widgets/modals.tsx';
import { diamondLabel } from '../widgets/money.ts';
import { HeadingButton } from '../widgets/wallet_heading.tsx';
import { confirmFramePurchase } from './confirm_frame_purchase.tsx';
import type { FrameAction, FrameCollection } from './frame_collection.ts';
import styles from './frame_details.module.css';

/** Shows a large preview of a frame, with its price or conditions and all actions. */
export async function showFrameDetails(
  navigator: PageNavigator,
  collection: FrameCollection,
  frame: AvatarFrame,
): Promise<void> {
  // Resolves when the sheet is closed, not when an action has finished.
  await showOrvikModalBottomSheet(
    navigator,
    (route) => (
      <SessionOnly>
        <FrameDetails collection={collection} opened={frame} onClose={() => route.close()} />
      </SessionOnly>
    ),
    { maxWidth: 530, safeArea: true, tall: true },
  );
}

interface FrameDetailsProps {
  collection: FrameCollection;
  /**
   * The frame as it was when the sheet opened. It supplies the id to look for and serves as a
   * fallback.
   */
  opened: AvatarFrame;
  onClose: () => void;
}

function FrameDetails({ collection, opened, onClose }: FrameDetailsProps) {
  const tr = useTr();
  const api = useApi();
  const user = useSelect(useSession(), (session) => session.user);
  // The collection clears its error when an action starts, so an old message disappears on the
  // next attempt. A failed load of the catalog appears here too.
  const error = useSelect(collection, ({ error }) => error);
  // A frame that disappears from the catalog keeps its last state while the sheet is open.
  const frame = useSelect(collection, ({ frames }) => frames?.find(({ id }) => id === opened.id)) ?? opened;
  if (!user) return null;
  const { owned, expiresAt, requirement } = frame;
  return (
    <div className={styles.sheet}>
      <span className={styles.close}>
        <HeadingButton label={tr('Fechar')} onClick={onClose}>
          <Close />
        </HeadingButton>
      </span>
      <span className={styles.stage}>
        <FramedAvatar api={api} name={user.displayName} avatarUrl={user.avatarUrl} frame={frame} size={218} animate />
      </span>
      <h2 dir="auto">{frame.name}</h2>
      <p className={styles.origin}>
        {frame.sourceLabel} · {frame.durationLabel}
      </p>
      {requirement && <p className={styles.muted}>{requirement}</p>}
      {owned && (
        <p>
          {expiresAt === undefined
            ? tr('Esta moldura é sua para sempre.')
            : tr('Disponível até {0}.', [shortDate(new Date(expiresAt))])}
        </p>
      )}
      {error && <InfoNotice error text={error.message} />}
      <Actions collection={collection} frame={frame} />
    </div>
  );
}

function Actions({ collection, frame }: { collection: FrameCollection; frame: AvatarFrame }) {
  const tr = useTr();
  const navigator = useNavigator();
  const session = useSession();
  // True while an action runs for any frame, not just this one, because the collection runs one at
  // a time and ignores further calls.
  const busy = useSelect(collection, ({ busyFrameId }) => busyFrameId !== undefined);
  const { owned, equipped, eligible, price } = frame;
  // The promise can be dropped, because act never rejects and reports a failure through the error
  // of the collection.
  const act = (action: FrameAction) => void collection.act(frame, action);
  const buy = async () => {
    // The balance is read when the button is pressed, so it includes a recharge made while the
    // sheet was open. Without a confirmation, nothing is sent.
    if (await confirmFramePurchase(navigator, new Funds(session, price, collection.balance), frame)) act('purchase');
  };
  const isSold = frame.source === 'shop';
  // Owned without an end, so a renewal would have nothing to extend.
  const isForEver = owned && frame.expiresAt === undefined;
  // A paid frame with an end can be renewed, but a free one can't be taken again while it is
  // owned. For example, an owned frame with an end that costs 1,200 shows the buttons to wear and
  // to renew; at a price of 0 only the first remains.
  const isOffered = isSold && frame.enabled && !isForEver && (price !== 0n || !owned);
  return (
    <div className={styles.actions}>
      {owned && (
        <Button
          fullWidth
          variant="contained"
          startIcon={<CheckCircle />}
          busy={busy && !equipped}
          busyLabel={tr('Aplicando…')}
          disabled={equipped}
          onClick={() => act('equip')}
        >
          {equipped ? tr('Moldura em uso') : tr('Usar no perfil')}
        </Button>
      )}
      {isOffered && (
        <Button
          fullWidth
          variant={owned ? 'outlined' : 'contained'}
          startIcon={<RankingGem size={20} />}
          busy={busy}
          busyLabel={tr('Aguarde…')}
          onClick={() => void buy()}
        >
          {offerOf(frame)}
        </Button>
      )}
      {!owned && eligible && !isSold && (
        <Button fullWidth variant="contained" busy={busy} busyLabel={tr('Resgatando…')} onClick={() => act('claim')}>
          {tr('Resgatar conquista')}
        </Button>
      )}
      {!owned && !eligible && !isSold && (
        <>
          <Reached collection={collection} frame={frame} />
          <p className={styles.muted}>{tr('Continue a sua jornada para conquistar esta moldura.')}</p>
        </>
      )}
    </div>
  );
}

/** The progress towards a frame that must be earned. The page shows it too, but this sheet covers it. */
function Reached({ collection, frame }: { collection: FrameCollection; frame: AvatarFrame }) {
  useTr();
  const progress = useSelect(collection, ({ progress }) => progress);
  // The criterion names a field of the progress, such as liveDays. The empty default matches none
  // of them.
  const { criterion = '', amount } = frame.goal;
  const reached = lookUp<number | bigint>({ ...progress }, criterion);
  // Shows nothing without a target or a known criterion. This also keeps a target of 0 from
  // becoming the maximum of the bar.
  if (!amount || reached === undefined) return null;
  // The bar needs plain numbers, but gift diamonds are a bigint. The text below it is made from
  // the original values, so large amounts stay exact there.
  return (
    <div className={styles.reached}>
      <progress aria-label={frame.requirement} value={Number(reached)} max={Number(amount)} />
      <span dir="ltr">
        {localizedInteger(String(reached))} / {localizedInteger(String(amount))}
      </span>
    </div>
  );
}

/**
 * The button exists only for offered frames, and a free one is offered only while it isn't owned.
 * A price of 0 therefore needs no wording for a renewal.
 */
function offerOf({ price, owned }: AvatarFrame): string {
  if (price === 0n) return tr('Resgatar');
  return tr(owned ? 'Renovar · {0}' : 'Adquirir · {0}', [diamondLabel(price)]);
}
